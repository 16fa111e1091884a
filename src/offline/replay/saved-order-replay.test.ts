/*
 * Runs syncOfflineOrders against an imitation of the device and of the service, and checks what
 * leaves the device, in which order, and what stays. A test puts work into the device's queues
 * with saveOrder and saveChange, and starts a run. The replaced fetch notes the request in sent,
 * asks refuse whether it fails, and otherwise lets replyTo answer. The assertions then read sent,
 * the queues and state.offlineMode. These are shared by the tests, so the setup before a test must
 * put back what an earlier one left.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { toasts } from '../../../tools/testing/main-page';
import { DEVICE_ID, useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';
import { requireNoRefusedMoney } from '../status/refused-money';
import { syncOfflineOrders } from './saved-order-replay';

/**
 * Method and address are joined into one string, such as "POST /api/orders", so that a whole run
 * can be compared as a list of strings. A request without a body has {} here.
 */
interface Request {
  request: string;
  body: Record<string, unknown>;
  headers: Headers;
}

/**
 * The digits stand at the end, because replyTo makes the service's id from the last three:
 * position 3 gives order 803. Positions must therefore stay below 1000.
 */
const clientId = (position: number): string => `00000000-0000-4000-8000-${String(position).padStart(12, '0')}`;
/**
 * The group 9000 in place of 8000 keeps the id of a change apart from that of an order with the
 * same position.
 */
const changeId = (position: number): string => `00000000-0000-4000-9000-${String(position).padEnd(12, '0')}`;

describe('sending saved work', () => {
  usePage('<div id="toast-stack"></div>');
  const device = useOfflineDevice();
  // Taken while the suite is being set up, before a test replaces it, so that afterEach can put
  // the real one back.
  const { fetch } = globalThis;
  // Holds requests in the order they were made, including those that are refused or cut off.
  let sent: Request[];
  /** The bill that the service made of a split. */
  let separated: number;
  /** What the service answers instead of taking the work; 0 cuts the connection. */
  let refuse: (request: Request) => [status: number, code?: string] | undefined;

  // Answers of a single test, by method and path without the query. They go before the standard
  // ones in replyTo. They are functions, so a test can change what they return between two runs.
  let replies: Record<string, () => object>;

  beforeEach(() => {
    replies = {};
    connectDoubles({ offline, registerCatalog: { posData: async () => ({}) as never } });
    sent = [];
    separated = 0;
    refuse = () => undefined;
    device.snapshot = { storeId: 7, boot: sessionOf(), posData: { cashierProfile: state.cashierProfile } } as never;
    // A test starts with the register offline; a false at its end therefore shows that the run
    // itself went back to live data.
    state.offlineMode.active = true;
    globalThis.fetch = async (url, options) => {
      const request: Request = {
        request: `${options!.method ?? 'GET'} ${url}`,
        body: JSON.parse(String(options!.body ?? '{}')),
        headers: options!.headers as Headers,
      };
      // Noted before refuse is asked: a refuse that looks at sent.length counts the present
      // request too, and a cut connection still leaves its trace.
      sent.push(request);
      const [status, code] = refuse(request) ?? [200];
      // A TypeError is what fetch rejects with when no connection comes about, so the code under
      // test takes this for a network failure and not for a refusal.
      if (!status) throw new TypeError('Failed to fetch');
      // The message repeats the code, as in "No: SOLD_OUT", so that a test can find the service's
      // own words again in what the device keeps as refused.
      return Response.json(code ? { error: { code, message: `No: ${code}` } } : replyTo(request), { status });
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
  });

  // Looks for the test's own answer first, then for the session requests, and treats the rest as
  // work that was taken. Only a new order gets a full reply, because isOrderOf compares its id,
  // store, client and device with the saved bill; the stamps are echoed from the body to pass that
  // check.
  function replyTo({ request, body }: Request): object {
    const own = replies[request.split('?')[0]!];
    if (own) return own();
    if (request.startsWith('GET /api/bootstrap')) return sessionOf();
    if (request.startsWith('GET /api/pos-access')) return { bootstrap: sessionOf() };
    if (request !== 'POST /api/orders') return { data: separated ? { separated: { id: separated } } : {} };
    const { client_id, device_id } = body['_offline'] as Record<string, string>;
    const id = 800 + Number(client_id!.slice(-3));
    return {
      data: {
        id,
        order_number: `N-${id}`,
        store_id: 7,
        offline_client_id: client_id,
        offline_device_id: device_id,
        grand_total: 100.01,
      },
    };
  }

  // The negative id marks a bill that the device made: order 2 is -2 here and 802 at the service.
  // The total equals the one in replyTo, so noteNewTotal records no adjustment unless a test
  // changes it.
  function saveOrder(position: number, more: object = {}): void {
    const id = clientId(position);
    const payload = { store_id: 7, _offline: { client_id: id, device_id: DEVICE_ID, captured_at: position } };
    const localOrder = { id: -position, store_id: 7, grand_total: 100.01, ...more };
    device.orders.push({ clientId: id, storeId: 7, userId: 3, deviceId: DEVICE_ID, payload, localOrder } as never);
  }

  // The position also serves as sequence and, added to 1000, as time of capture. Which change goes
  // first can thus be set apart from the order in which they were pushed. The default path names a
  // bill with the same number.
  function saveChange(position: number, path = `/api/orders/${position}/lines`, method = 'POST'): void {
    const request = { method, path, body: { position } };
    const marks = { deviceId: DEVICE_ID, storeId: 7, userId: 3, sequence: position, capturedAt: 1000 + position };
    device.mutations.push({ mutationId: changeId(position), request, ...marks } as never);
  }

  function usePlace(): void {
    document.body.insertAdjacentHTML('beforeend', '<div data-offline-status></div>');
  }

  // Reads sent at the moment of the call, since tests and the setup put a new array in its place.
  const sentRequests = () => sent.map(({ request }) => request);

  // Change 12 is saved before 11, and the changes before the orders, so the expected sequence
  // can't come from the order of saving. Order 2 is refused and stays, yet the register goes live
  // again: refused work doesn't hold it offline.
  test('takes the orders first, then the changes by their number, and goes back to live data', async () => {
    saveChange(12);
    saveChange(11);
    for (const position of [1, 2, 3]) saveOrder(position);
    // The service answers 100.01 for this order. The difference of 10.01 is above the 0.009 that
    // noteNewTotal lets pass, so order 3 alone leaves an adjustment.
    device.orders[2]!.localOrder.grand_total = 90;
    refuse = ({ body }) =>
      (body['_offline'] as { captured_at?: number })?.captured_at === 2 ? [422, 'SOLD_OUT'] : undefined;
    const result = await syncOfflineOrders();
    assert.deepEqual([result.syncedOrders, result.syncedMutations, result.failed, result.pending], [2, 2, 1, 1]);
    assert.deepEqual(sentRequests(), [
      ...Array(3).fill('POST /api/orders'),
      'POST /api/orders/11/lines',
      'POST /api/orders/12/lines',
    ]);
    assert.deepEqual(
      device.orders.map(({ clientId, refused }) => [clientId, refused]),
      [[clientId(2), 'No: SOLD_OUT']],
    );
    // An order carries its identity in the body and has none of these headers. A change has them
    // instead; sent[3] is the first change after three orders.
    const stamps = (headers: Headers) => [...headers].filter(([name]) => name.startsWith('x-nalvo-offline-'));
    assert.deepEqual(stamps(sent[0]!.headers), []);
    assert.deepEqual(Object.fromEntries(stamps(sent[3]!.headers)), {
      'x-nalvo-offline-captured-at': '1011',
      'x-nalvo-offline-device-id': DEVICE_ID,
      'x-nalvo-offline-operation-id': changeId(11),
      'x-nalvo-offline-sequence': '11',
      'x-nalvo-offline-store-id': '7',
    });
    // The refused order -2 has no entry, because an id is learned only from an accepted reply.
    assert.deepEqual(state.offlineMode.mappings?.orders, { '-1': 801, '-3': 803 });
    assert.deepEqual(state.offlineMode.adjustments, [
      { clientId: clientId(3), orderNumber: 'N-803', localTotal: 90, serverTotal: 100.01 },
    ]);
    assert.equal(state.offlineMode.active, false);
  });

  // The first try of order 1 loses its connection, and later ones get a 403 with HTML instead of
  // the service's JSON. After two forced runs it must be marked as refused, and order 2 must be
  // gone.
  test('an order that a firewall turns away holds up no other, also when it got no answer before', async () => {
    saveOrder(1);
    saveOrder(2);
    const { fetch: send } = globalThis;
    let tries = 0;
    globalThis.fetch = async (url, options) => {
      if (!String(options?.body).includes(clientId(1))) return send(url, options);
      if (!tries++) throw new TypeError('Failed to fetch');
      return new Response('<html>', { status: 403 });
    };
    for (let run = 0; run < 2; run++) await syncOfflineOrders({ force: true });
    const left = device.orders.map(({ clientId, refused }) => [clientId, !!refused]);
    assert.deepEqual(left, [[clientId(1), true]]);
  });

  test('says in one language why somebody may not send it, and who can help', async () => {
    // Puts brackets around what it translates. Two bracketed parts in the stored reason then prove
    // that the service's message and the advice both went through the translation.
    globalThis.VezERIR18a = { lang: 'id', t: (text: string) => `(${text})` } as never;
    saveOrder(1);
    refuse = () => [403, 'OUTLET_FORBIDDEN'];
    await syncOfflineOrders();
    globalThis.VezERIR18a = undefined as never;
    assert.match(String(device.orders[0]!.refused), /^\(No: OUTLET_FORBIDDEN\) \(Ask an admin/);
  });

  // A merge of three versions. The cashier turned quick_order from false to true, and that is
  // kept. Others turned auto_lock to false and replaced the printer bar by grill; the cashier had
  // left both as they were, so the newest values are sent.
  test('settings keep what others have changed since', async () => {
    state.boot!.permissions = { settings: { update: true } };
    saveChange(1, '/api/cashier-profile', 'PUT');
    const plan = (id: string) => ({ id, name: id });
    const before = { behavior: { quick_order: false, auto_lock: true }, printers: { kitchen: [plan('bar')] } };
    const body = { ...before, store_id: 7, behavior: { quick_order: true, auto_lock: true } };
    const [change] = device.mutations;
    Object.assign(change!, { optimistic: { data: {}, before }, request: { ...change!.request, body } });
    const newest = { behavior: { quick_order: false, auto_lock: false }, printers: { kitchen: [plan('grill')] } };
    replies['GET /api/cashier-profile'] = () => ({ data: newest });
    assert.equal((await syncOfflineOrders()).syncedMutations, 1);
    const put = sent.find(({ request }) => request === 'PUT /api/cashier-profile');
    const behavior = { quick_order: true, auto_lock: false };
    assert.deepEqual(put!.body, { store_id: 7, behavior, printers: newest.printers });
  });

  // Change 1 is refused and change 2 to the same lines waits behind it, while the payments of
  // bills 11 and 12 go through: two synced, one failed, two pending.
  test('holds back only later changes of the same bill, and tries the refused one again after ever longer pauses', async t => {
    t.mock.timers.enable({ apis: ['Date', 'setTimeout'], now: 1_000_000 });
    saveChange(1, '/api/orders/11/lines', 'PATCH');
    saveChange(2, '/api/orders/11/lines', 'PATCH');
    saveChange(3, '/api/orders/11/payments');
    saveChange(4, '/api/orders/12/payments');
    const taken: number[] = [];
    let isWelcome = false;
    // Imitates a service that takes no number below the highest it has taken. After 5 was taken,
    // changes 1 and 2 can succeed only under a number of at least 5, so the refusal goes by the
    // position in the body to recognize change 1.
    refuse = ({ body, headers }) => {
      const sequence = Number(headers.get('X-Nalvo-Offline-Sequence'));
      if (sequence < Math.max(0, ...taken) || (body['position'] === 1 && !isWelcome)) return [409, 'NO'];
      taken.push(sequence);
      return undefined;
    };
    const pauses: number[] = [];
    for (let attempt = 0; attempt < 6; attempt++) {
      const result = await syncOfflineOrders({ notify: true });
      assert.deepEqual([result.synced, result.failed, result.pending], [attempt ? 0 : 2, 1, 2]);
      assert.match(toasts().join(), /One change needs attention\.|The service refused a saved change\./);
      // A run inside the pause leaves the refused change alone, so nothing fails. Without this the
      // pauses would mean nothing.
      assert.equal((await syncOfflineOrders()).failed, 0);
      pauses.push(state.offlineMode.syncRetry!.delay / 1000);
      t.mock.timers.tick(state.offlineMode.syncRetry!.delay);
    }
    // The pause doubles from 30 seconds and stops at 300, where the fifth doubling step would have
    // given 480.
    assert.deepEqual(pauses, [30, 60, 120, 240, 300, 300]);
    assert.deepEqual(sentRequests().slice(0, 4), [
      'PATCH /api/orders/11/lines',
      'POST /api/orders/11/payments',
      'POST /api/orders/12/payments',
      'PATCH /api/orders/11/lines',
    ]);
    // The bill shows as the service has it. What is taken after that goes out at once.
    assert.equal(state.offlineMode.active, false);
    saveChange(5, '/api/orders/13/payments');
    assert.equal((await syncOfflineOrders()).synced, 1);
    isWelcome = true;
    assert.equal((await syncOfflineOrders({ force: true })).pending, 0);
    const late = sent.slice(-2).map(({ request, body }) => [request, body['position']]);
    assert.deepEqual(late, [
      ['PATCH /api/orders/11/lines', 1],
      ['PATCH /api/orders/11/lines', 2],
    ]);
  });

  test('lays a change over a bill that others have changed, unless they have changed the same', async () => {
    const wanted = [
      { id: 5, quantity: 0 },
      { id: 6, quantity: 2 },
    ];
    // Works on the first entry of the queue, so the change before it must have been taken off
    // already.
    const change = (quantities: number[]) => {
      saveChange(1, '/api/orders/11/lines', 'PATCH');
      const body = { expected_update_time: 7, lines: wanted };
      const request = { ...device.mutations[0]!.request, body };
      Object.assign(device.mutations[0]!, { request, optimistic: { was: { fields: {}, quantities } } });
    };
    const lines = [
      { id: 5, quantity: 1 },
      { id: 6, quantity: 3 },
      { id: 7, quantity: 1 },
    ];
    replies['GET /api/orders/11'] = () => ({ data: { id: 11, status: 'open', update_time: 9, lines } });
    // Refuses the outdated time 7 alone; the second attempt passes because it carries the 9 of the
    // bill just read.
    refuse = ({ body }) => (body['expected_update_time'] === 7 ? [409, 'NO'] : undefined);
    change([1, 2]);
    assert.equal((await syncOfflineOrders()).pending, 0);
    const { lines: sentLines, expected_update_time } = sent.at(-1)!.body;
    // Somebody else ordered one more of the other dish.
    assert.deepEqual([sentLines, expected_update_time], [[wanted[0], { id: 6, quantity: 3 }], 9]);
    change([2, 2]);
    assert.equal((await syncOfflineOrders()).failed, 1);
  });

  // Moving the table is refused twice, but the lines and the payment of the same bill don't wait
  // for it. Once the bill is completed, a refused move has no use any more and is dropped,
  // although the service never took it.
  test('brings what guests ordered and paid though their new table was taken', async () => {
    const path = '/api/orders/11';
    refuse = ({ request }) => (request === `PATCH ${path}` ? [409, 'TABLE_OCCUPIED'] : undefined);
    saveChange(1, path, 'PATCH');
    saveChange(2, `${path}/lines`);
    saveChange(3, path, 'PATCH');
    saveChange(4, `${path}/payments`);
    for (const { request } of device.mutations) if (request.path === path) request.body = { table_id: 4 };
    await syncOfflineOrders();
    const waiting = device.mutations.map(({ mutationId }) => mutationId);
    assert.deepEqual(waiting, [changeId(1), changeId(3)]);

    // The guests have gone meanwhile.
    refuse = ({ request }) => (request === `PATCH ${path}` ? [409, 'NO'] : undefined);
    replies[`GET ${path}`] = () => ({ data: { id: 11, status: 'completed', lines: [] } });
    await syncOfflineOrders({ force: true });
    assert.equal(device.mutations.length, 0);
  });

  // While the bill is open, the refused card payment stays in the queue. Once it is completed, the
  // card payment goes and the refused cash remains, since cash was really taken. Neither keeps the
  // register offline.
  test('drops a refused card payment once the bill is paid, and never cash', async () => {
    const pay = (position: number, payment_method_type: string) => {
      saveChange(position, '/api/orders/11/payments');
      device.mutations.at(-1)!.optimistic = { data: { payments: [{ payment_method_type }] } };
    };
    let status = 'open';
    replies['GET /api/orders/11'] = () => ({ data: { id: 11, status, lines: [] } });
    refuse = ({ request }) => (request.startsWith('POST') ? [409, 'NO'] : undefined);
    pay(1, 'member_card');
    await syncOfflineOrders();
    assert.deepEqual([device.mutations.length, state.offlineMode.active], [1, false]);
    status = 'completed';
    pay(2, 'cash');
    await syncOfflineOrders({ force: true });
    assert.deepEqual(
      [device.mutations.map(({ mutationId }) => mutationId), state.offlineMode.active],
      [[changeId(2)], false],
    );
  });

  // The saved opening is refused because shift 90 is open. The close of -5 finds nothing under
  // that id and is sent again for 90. Shift 77 isn't among the open ones, so its close is dropped,
  // and the later change 4 still goes out.
  test('goes on after a shift that the cashier had open already, or that has ended meanwhile', async () => {
    let open: object[] = [{ id: 90, start_time: 500 }];
    replies['GET /api/register-shifts'] = () => ({ data: open });
    refuse = ({ request }) => {
      if (request === 'POST /api/register-shifts') return [409, 'REGISTER_SHIFT_ALREADY_OPEN'];
      if (request.includes('/-5/close')) return [404, 'NOT_FOUND'];
      return request.includes('/77/close') ? [409, 'ENDED'] : undefined;
    };
    const path = '/api/register-shifts';
    saveChange(1, path);
    saveChange(2, `${path}/-5/close`, 'PATCH');
    saveChange(3, `${path}/77/close`, 'PATCH');
    saveChange(4);
    await syncOfflineOrders();
    assert.deepEqual(
      sentRequests().filter(request => !request.startsWith('GET')),
      [
        `POST ${path}`,
        `PATCH ${path}/-5/close`,
        `PATCH ${path}/90/close`,
        `PATCH ${path}/77/close`,
        'POST /api/orders/4/lines',
      ],
    );
    assert.equal(device.mutations.length, 0);
    assert.match(toasts().join(), /opening cash .* does not count.*cash counted .* does not count/);

    // It is still open: something else is wrong with its close.
    open = [{ id: 77, start_time: 500 }];
    saveChange(5, `${path}/77/close`, 'PATCH');
    await syncOfflineOrders();
    assert.equal(device.mutations.length, 1);
  });

  // None of these answers is a verdict on the work, so nothing is marked as failed and both
  // entries stay. The pause doubles from 15 seconds up to 300. The mocked clock stands still,
  // hence the force in each run.
  test('keeps everything, and the register offline, while the service or the session is away', async t => {
    t.mock.timers.enable({ apis: ['Date'], now: 1_000_000 });
    saveOrder(1);
    saveChange(2);
    const delays: number[] = [];
    for (const status of [0, 503, 429, 0, 502, 504, 0]) {
      refuse = () => [status, 'BUSY'];
      const result = await syncOfflineOrders({ force: true });
      assert.deepEqual([result.networkFailed, result.failed, result.pending], [true, 0, 2], String(status));
      delays.push(state.offlineMode.syncRetry!.delay / 1000);
    }
    assert.deepEqual(delays, [15, 30, 60, 120, 240, 300, 300]);
    refuse = () => [401, 'AUTH_REQUIRED'];
    const { authFailed, failed } = await syncOfflineOrders({ force: true });
    assert.deepEqual([authFailed, failed, state.offlineMode.active], [true, 0, true]);

    sent = [];
    // Turns away the very first request alone. The expected trace is the order, a fresh session,
    // and the same order again within one run.
    refuse = ({ request }) => (sent.length === 1 && request.startsWith('POST') ? [401, 'AUTH_REQUIRED'] : undefined);
    assert.equal((await syncOfflineOrders({ force: true })).pending, 0);
    assert.deepEqual(sentRequests().slice(0, 3), ['POST /api/orders', 'GET /api/bootstrap', 'POST /api/orders']);
    assert.deepEqual([state.offlineMode.active, state.offlineMode.syncRetry], [false, null]);
  });

  // The stamp of order 1 is no valid device id, so it fails before anything is sent. Order 2 is
  // sent, but the reply names another device. Both must stay, each with its own reason.
  test('keeps an order whose reply is about another bill, and one that cannot say which it is', async () => {
    saveOrder(1);
    saveOrder(2);
    device.orders[0]!.payload._offline!.device_id = 'tablet';
    const { fetch } = globalThis;
    globalThis.fetch = async (url, options) => {
      const { data } = await (await fetch(url, options)).json();
      return Response.json({ data: { ...data, offline_device_id: clientId(9) } });
    };
    assert.equal((await syncOfflineOrders()).failed, 2);
    assert.deepEqual(
      device.orders.map(({ refused }) => refused),
      [
        'The saved bill identity is unavailable. It remains on this POS.',
        'The server returned a different saved bill. The saved copy remains on this POS.',
      ],
    );
  });

  // The accepted order leaves the queue, then the change loses its connection. The snapshot had no
  // orders before; it must now hold the bill, or a register that stays offline would no longer
  // have it.
  test('leaves in the saved copy what the service has, for a register that must stay offline', async () => {
    saveOrder(1);
    saveChange(2);
    const { localOrder } = device.orders[0]!;
    state.posData = { cashierProfile: state.cashierProfile, orders: [localOrder] } as never;
    refuse = ({ request }) => (request === 'POST /api/orders' ? undefined : [0]);
    await syncOfflineOrders();
    assert.deepEqual([device.orders, device.snapshot!.posData.orders], [[], [localOrder]]);
  });

  test('also sends what the cashier does meanwhile, before live data is shown again', async () => {
    saveOrder(1);
    // Runs when the device is told to let go of order 1, which is in the middle of the run. The
    // hook clears itself first, so the extra work is saved once.
    device.before['resolveOfflineOrder'] = () => {
      device.before = {};
      saveOrder(2);
      saveChange(3);
    };
    assert.deepEqual([(await syncOfflineOrders()).pending, sent.length], [0, 3]);
  });

  // Order 2 appears while the run asks for the device's status, and is still pending at the end.
  // Going live then would hide it, so the register stays offline.
  test('shows no live data without an order that came last', async () => {
    device.before['getOfflineModeStatus'] = () => {
      device.before = {};
      saveOrder(2);
    };
    saveOrder(1);
    assert.deepEqual([(await syncOfflineOrders()).pending, state.offlineMode.active], [1, true]);
  });

  // The saved change knows the new bill as -5 and the reply calls it 201, which gives the mapping.
  // The payment form appears during the request; as long as it is on the page the mode must not
  // change under it, and the next run after its removal ends it.
  test('learns the id of a bill that was split off, and lets its payment end on the device', async () => {
    saveChange(11, '/api/orders/11/split');
    Object.assign(device.mutations[0]!, { optimistic: { data: { separated: { id: -5 } } } });
    separated = 201;
    refuse = () => {
      document.body.insertAdjacentHTML('beforeend', '<form id="payment-form"></form>');
      return undefined;
    };
    await syncOfflineOrders();
    assert.deepEqual([state.offlineMode.mappings?.orders?.[-5], state.offlineMode.active], [201, true]);
    document.querySelector('#payment-form')!.remove();
    refuse = () => undefined;
    saveOrder(1);
    await syncOfflineOrders();
    assert.equal(state.offlineMode.active, false);
  });

  // The refused amount is a part payment of 36,000 on a bill of 98,200, and it is the payment that
  // must be shown. The block on paying again goes by bill: 11 is rejected and 12 passes.
  test('names the money that was refused, with a way to its bill, which nobody pays again meanwhile', async () => {
    usePlace();
    const request = { method: 'POST', path: '/api/orders/11/payments', body: { amount: 36_000 } };
    const bill = savedOrder({ id: 11, grand_total: 98_200 });
    saveChange(11);
    Object.assign(device.mutations[0]!, { request, optimistic: { data: bill } });
    refuse = () => [409, 'ALREADY_PAID'];
    await syncOfflineOrders();
    const shown = document.querySelector('.offline-refusal')!;
    assert.match(
      shown.textContent!.replace(/\s+/g, ' '),
      /M-101 · Rp\s?36\.000 ?No: ALREADY_PAID ?Press “Try sync now” first.*Open bill/,
    );
    assert.equal(shown.querySelector('button')!.dataset['refusedBill'], '11');
    await assert.rejects(requireNoRefusedMoney({ id: 11 }), /^Error: Rp\s?36\.000 was taken here/);
    await requireNoRefusedMoney({ id: 12 });
  });

  // Had the change been sent, it would have met a 404. One failure, and SOLD_OUT as the reason
  // shown, prove that it waited behind its order.
  test('sends no change of an order that was refused', async () => {
    saveOrder(2);
    saveChange(3, '/api/orders/-2/lines');
    refuse = ({ request }) => (request === 'POST /api/orders' ? [422, 'SOLD_OUT'] : [404, 'NOT_FOUND']);
    assert.equal((await syncOfflineOrders()).failed, 1);
    assert.match(state.offlineMode.refusal!.message, /SOLD_OUT/);
  });

  // The service has taken the order, but the device couldn't record that. This is no refusal, so
  // the run rejects and the order stays unmarked. The second body must equal the first, with the
  // same client and device ids, so that it names the same bill.
  test('stops when the device fails, and sends the same order again', async () => {
    saveOrder(1);
    device.before['resolveOfflineOrder'] = () => {
      throw new globalThis.POSBridge!.Error('BRIDGE_TIMEOUT', 'Android did not finish in time.');
    };
    await assert.rejects(syncOfflineOrders(), { code: 'BRIDGE_TIMEOUT' });
    assert.deepEqual([state.offlineMode.syncing, device.orders[0]!.refused], [false, undefined]);
    device.before = {};
    assert.equal((await syncOfflineOrders()).synced, 1);
    assert.deepEqual(sent[0]!.body, sent[1]!.body);
  });

  // Not even force starts a run during a payment's own delivery. Two calls at once share one
  // result. When the outlet changes during the first request, its reply is not acted on: both
  // orders stay and the second is not sent.
  test('runs once at a time, and not while a payment sends its own bill or after a change of the outlet', async () => {
    saveOrder(1);
    saveOrder(2);
    state.offlineMode.checkoutReplay = true;
    assert.deepEqual(await syncOfflineOrders({ force: true }), { synced: 0, pending: 0, deferred: true });
    state.offlineMode.checkoutReplay = false;
    refuse = () => {
      state.storeId = 8;
      return undefined;
    };
    const [first, second] = await Promise.all([syncOfflineOrders(), syncOfflineOrders()]);
    assert.equal(first, second);
    assert.deepEqual([first.deferred, sent.length, device.orders.length], [true, 1, 2]);
  });

  // Of five orders and three changes one entry stays behind. With ten more orders waiting, a run
  // before preparation takes eight. An order being submitted defers such a run altogether.
  test('ahead of a register database only a little is sent, and nothing that the database knows better', async () => {
    const header = { storeId: 7, boot: sessionOf(), localPricingProtocol: 0 };
    Object.assign(globalThis.POSBridge!, { localPosData: async () => ({ available: true, header }) });
    device.status.localDatabase = 1;
    // Lets state.offlineMode learn of the register database that was just switched on at the
    // device.
    await offline.refreshOfflineModeStatus(true);
    for (let position = 1; position <= 5; position++) saveOrder(position);
    for (const position of [6, 7]) saveChange(position);
    saveChange(8, '/api/orders/-1/lines');
    state.submittingOrder = true;
    assert.equal((await syncOfflineOrders({ beforePreparation: true })).deferred, true);
    state.submittingOrder = false;
    assert.equal((await syncOfflineOrders({ beforePreparation: true })).pending, 1);
    for (let position = 11; position <= 20; position++) saveOrder(position);
    assert.equal((await syncOfflineOrders({ beforePreparation: true })).synced, 8);

    // Changes the object that localPosData hands out, so the next read sees it. From then on even
    // a forced run is deferred.
    header.localPricingProtocol = 1;
    assert.equal((await syncOfflineOrders({ force: true })).deferred, true);
  });
});
