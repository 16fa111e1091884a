/*
 * Runs the service in memory and reads its event stream as two devices, till and tablet, signed in
 * as the same user. listen opens a stream and cuts it into events, ask sends requests as either
 * device, and the tests compare what is told with what was done. Service and records are shared,
 * so stock and requests of one test are still there in the next.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { errorReply, serviceRoutes } from '../../create-service';
import { demoBusiness } from '../../demo/demo-business';
import { type GuestRequest, sendGuestRequest } from '../../live/guest-requests';
import { openService } from '../../open-service';
import { newRoutes, type Routes, type Service } from '../../service';
import { bookStock } from '../../stock-book';

interface Told {
  id: string | undefined;
  event: string;
  data: Record<string, unknown>;
}

describe("an outlet's stream", () => {
  let service: Service;
  let routes: Routes;
  let close: () => void;
  const cookies: string[] = [];

  before(async () => {
    const business = demoBusiness();
    const opened = await openService(':memory:', business);
    ({ service, close } = opened);
    routes = newRoutes().route('/', serviceRoutes(service));
    routes.onError(errorReply);
    const owner = business.users[0]!;
    for (const device of ['till', 'tablet']) {
      // The sign-in is read, ended and begun again with the same data and a device id added.
      // cookies[0] is then the till and cookies[1] the tablet, which is what the argument by of
      // ask chooses between.
      const token = service.accounts.signIn(service.accounts.find(owner.email)!, null);
      const signIn = service.accounts.signIns.find(token)!;
      service.accounts.signIns.end(token);
      cookies.push(`kuvo_session=${service.accounts.signIns.begin({ ...signIn, device_id: device })}`);
    }
  });
  after(() => close());

  const ask = (method: string, path: string, body?: object, by = 0) =>
    routes.request(path, { method, headers: { Cookie: cookies[by]! }, ...(body && { body: JSON.stringify(body) }) });

  // Each call of next takes the asked number of events and keeps the rest for the following call.
  // It waits until they have come, so asking for more than the service has to tell waits on for
  // heartbeats.
  async function listen(
    seen?: string,
  ): Promise<{ next: (count: number) => Promise<Told[]>; end: () => Promise<void> }> {
    const { body } = await ask('GET', `/api/order-events?store_id=1${seen ? `&last_event_id=${seen}` : ''}`);
    const reader = body!.getReader();
    const decoder = new TextDecoder();
    let text = '';
    const next = async (count: number) => {
      // An event ends with an empty line, so two whole events split into three parts; with 2 asked
      // for, the loop reads on while there are at most two parts.
      while (text.split('\n\n').length <= count) text += decoder.decode((await reader.read()).value, { stream: true });
      const parts = text.split('\n\n');
      text = parts.slice(count).join('\n\n');
      return parts.slice(0, count).map(part => {
        // Only the first colon with a blank parts the name from the value: the pattern swallows
        // the rest, so colons inside the JSON stay in it.
        const fields = Object.fromEntries(part.split('\n').map(line => line.split(/: (.*)/s)));
        return { id: fields.id, event: fields.event, data: JSON.parse(fields.data) };
      });
    };
    return { next, end: () => reader.cancel() };
  }

  test('tells of orders and guests as it happens, and later what was missed, once', async () => {
    const stream = await listen();
    assert.equal((await stream.next(1))[0]!.event, 'connected');

    const request = sendGuestRequest(service, {
      table_name: '',
      channel: 'pickup',
      guest_name: 'Rani',
      create_time: 5,
    });
    const [asked] = await stream.next(1);
    assert.equal(asked!.event, 'qr.requested');
    const { request_id, customer_name, create_time, item_count } = asked!.data;
    assert.deepEqual([request_id, customer_name, create_time, item_count], [request.id, 'Rani', 5, 2]);

    const reply = await ask('PATCH', `/api/qr-approvals/${request.id}`, { status: 'approved' });
    assert.equal(reply.status, 200);
    // Who asks again didn't hear the reply; anybody else comes too late.
    const again = await ask('PATCH', `/api/qr-approvals/${request.id}`, { status: 'approved' });
    assert.deepEqual(await again.json(), await reply.json());
    assert.equal((await ask('PATCH', `/api/qr-approvals/${request.id}`, { status: 'approved' }, 1)).status, 409);
    const told = await stream.next(3);
    const names = (events: Told[]) => events.map(({ event, data }) => `${event} ${data.entity_type ?? ''}`);
    const approved = ['order.created ', 'outlet.changed order', 'outlet.changed qr_customer_request'];
    assert.deepEqual(names(told), approved);
    assert.equal(told[0]!.data.qr_request_id, request.id);
    assert.ok(told.every(({ data }) => data.origin_device_id === 'till'));
    await stream.end();

    const { order_id } = told[1]!.data;
    const lines = [{ item_id: service.records.list('items', { store: 1 })[0]!.id, quantity: 3 }];
    assert.equal((await ask('POST', `/api/orders/${order_id}/lines`, { lines }, 1)).status, 200);
    // The connection broke after the first event of the new order: its other one must not get lost.
    const late = await listen(told[0]!.id);
    // Six events: the connected one, the approval's three, with order.created told again, and two
    // for the lines that the tablet added.
    const missed = await late.next(6);
    assert.deepEqual(names(missed), ['connected ', ...approved, 'order.updated ', 'outlet.changed order']);
    assert.equal(missed[4]!.data.added_item_count, 3);
    await late.end();

    // With the past changes forgotten, the old id can't be followed up, and the client is told to
    // load afresh.
    service.changes.forget(Number.MAX_SAFE_INTEGER);
    const behind = await listen(told[0]!.id);
    assert.equal((await behind.next(1))[0]!.data.resync_required, true);
    await behind.end();
  });

  test('tells of a stock when there is something new to sell, or nothing any more', async () => {
    const { id, stock_quantity } = service.records.list('items', { store: 1 })[0]!;
    const book = (quantity: number) => bookStock(service, 'count', [{ type: 'items', id, quantity }]);
    // Quantities are differences: from a stock of 8, this books -3 to reach 5. The next -3 leaves
    // 2, which is told as a revision; the last -2 leaves none, and that is told as a change of the
    // outlet.
    book(5 - Number(stock_quantity ?? 0));
    const stream = await listen();
    await stream.next(1);
    book(-3);
    assert.equal((await stream.next(1))[0]!.event, 'revision');
    book(-2);
    assert.equal((await stream.next(1))[0]!.event, 'outlet.changed');
    await stream.end();
  });

  test("gives an accepted request's bill to the register that approved it", async () => {
    const { id } = sendGuestRequest(service, { table_name: 'A4' });
    // Approved by the till, so the bill is offered to the till and not to the tablet.
    await ask('PATCH', `/api/qr-approvals/${id}`, { status: 'approved' });
    const isOffered = async (by: number) => {
      const reply = await ask('GET', '/api/qr-approvals/approved-prints?store_id=1', undefined, by);
      return ((await reply.json()) as { data: number[] }).data.includes(id);
    };
    assert.deepEqual([await isOffered(0), await isOffered(1)], [true, false]);
    const printed = async (by: number) => {
      const reply = await ask('POST', `/api/qr-approvals/${id}/cashier-print`, { store_id: 1 }, by);
      return ((await reply.json()) as { data: { document: { type: string } }[] }).data.map(
        ({ document }) => document.type,
      );
    };
    // The same register may not have got it: it is given it again.
    assert.deepEqual([await printed(1), await printed(0), await printed(0)], [[], ['bill'], ['bill']]);

    const request = service.records.get<GuestRequest>('qr-requests', id)!;
    const order = service.records.get('orders', request.order_id!)!;
    // The order is paid while the request notes no payment, which stands for money taken at the
    // register.
    service.records.change('orders', order, { outstanding: 0, paid_total: order.grand_total, status: 'paid' });
    assert.deepEqual(await printed(0), [], 'the cashier who took the money has printed its receipt');
    const payment = { method: 'points', max_total: 0, member_card_account_id: 0 } as const;
    // A payment on the request itself marks that the guest has paid, so the same paid order now
    // gives a receipt.
    service.records.change('qr-requests', request, { payment });
    assert.deepEqual(await printed(0), ['receipt'], 'its guest has paid it by phone');
  });
});
