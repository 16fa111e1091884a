/*
 * Checks, through requests to the service's own routes, what the platform's staff may do: clean up
 * sales data, manage staff accounts, suspend a company and work in a client's outlet. All tests
 * share one in-memory service filled with demo data, so each one finds what those before it left
 * behind, and their order matters. Helpers sign a person in, send a request and boil the answer
 * down to status, data and error code. The clean-up tests then compare snapshots of the records
 * from before and after.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { wallClock } from '../../../../../src/shared/time/wall-clock';
import type { OrderRow } from '../../../bills';
import { errorReply, serviceRoutes } from '../../../create-service';
import { demoBusiness } from '../../../demo/demo-business';
import type { MemberRow } from '../../../member-book';
import { openService } from '../../../open-service';
import { newRoutes, type Routes, type Service } from '../../../service';
import type { Fields } from '../../../store/records';

/**
 * Ratna belongs to a client company, while the other two are platform staff: Putri may do
 * everything, Bagas lacks the requests kept for system owners.
 */
const [RATNA, PUTRI, BAGAS] = ['ratna@kopinusantara.example', 'putri@kuvo.example', 'bagas@kuvo.example'];
const CLEANUP = '/api/provider/sales-data-cleanup';

describe("what the platform's staff may do", () => {
  let service: Service;
  let routes: Routes;
  let close: () => void;

  before(async () => {
    ({ service, close } = await openService(':memory:', demoBusiness()));
    routes = newRoutes().route('/', serviceRoutes(service));
    // Without this handler a thrown ServiceError would not come back with the status and code that
    // the tests compare.
    routes.onError(errorReply);
  });
  after(() => close());

  interface Reply {
    status: number;
    // biome-ignore lint/suspicious/noExplicitAny: what each request answers is what the tests are about
    data: any;
    code?: string;
  }
  // Signs in without going through the login route, so no password is needed. Each call makes a
  // new sign-in, even for the same person.
  const cookieOf = (email: string) => `kuvo_session=${service.accounts.signIn(service.accounts.find(email)!, null)}`;
  async function ask(Cookie: string, request: string, body?: object): Promise<Reply> {
    // The request is written as "METHOD /path" with a single space between the two.
    const [method, path] = request.split(' ') as [string, string];
    const reply = await routes.request(path, {
      method,
      headers: { Cookie },
      ...(body && { body: JSON.stringify(body) }),
    });
    const text = await reply.text();
    // An answer without a body, such as a 204, gives neither data nor error instead of failing in
    // JSON.parse.
    const { data, error } = text ? JSON.parse(text) : {};
    return { status: reply.status, data, ...(error && { code: error.code }) };
  }
  async function preview(Cookie: string, begin: number): Promise<Reply['data']> {
    // The clean-up takes its range as local time, so the millisecond values are turned into the
    // wall clock of Jakarta.
    const local = (time: number) => wallClock(time, 'Asia/Jakarta');
    const scope = { company_id: '1', store_id: '1', from_local: local(begin), to_local: local(service.now()) };
    const { status, data } = await ask(Cookie, `POST ${CLEANUP}/preview`, scope);
    assert.equal(status, 200);
    return data;
  }
  // Sends back the phrase that the preview asked for. A test overrides confirmation_phrase to send
  // a wrong one.
  const purge = (Cookie: string, { preview_token, confirmation_phrase: confirmation }: Fields) =>
    ask(Cookie, `POST ${CLEANUP}/purge`, { preview_token, confirmation });

  /** All that sales move beside the orders, and the other outlet's orders. */
  function standing(): object {
    const { records } = service;
    // Reduces the rows of one type to their id and the named fields, so that snapshots differ only
    // where one of these values or the set of rows does.
    const of = (type: string, ...fields: string[]) =>
      records.list(type).map(row => [row.id, ...fields.map(field => row[field])]);
    return {
      stocks: ['ingredients', 'items', 'options', 'variants'].map(type => of(type, 'stock_quantity')),
      members: records
        .list<MemberRow>('members')
        .map(({ id, member_cards, points_balance }) => [
          id,
          member_cards?.map(({ balance }) => balance),
          points_balance,
        ]),
      books: ['wallet-transactions', 'point-transactions'].map(type => of(type, 'balance_after')),
      offers: [of('vouchers', 'used_count'), of('coupons', 'taken_count'), of('coupon-claims', 'status')],
      receivables: of('receivables', 'balance'),
      others: of('orders', 'update_time'),
    };
  }

  test('a clean-up takes back all that the orders have moved, and nothing else', async () => {
    const [ratna, putri] = [RATNA, PUTRI].map(cookieOf) as [string, string];
    const { records } = service;
    // The sales below need a member with enough on a card to pay and with some points already, so
    // the demo data is searched for one.
    const member = records.list<MemberRow>('members').find(({ member_cards = [], points_balance = 0 }) => {
      return member_cards.some(({ balance }) => balance > 100_000) && points_balance > 20;
    })!;
    const latte = records.first('items', { store: 1, where: { name: 'Caffè Latte' } })!;
    // Stock has to be tracked, or the sales would leave no quantity for the clean-up to put back.
    records.change('items', latte, { stock_tracking_enabled: true, stock_quantity: 50 });
    // An earlier sale has written down what was there at first.
    const sell = async (more: object) => {
      const lines = [{ item_id: latte.id, quantity: 4, variant_ids: [], toppings: [] }];
      const order = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines, ...more };
      return (await ask(ratna, 'POST /api/orders', order)).data as OrderRow;
    };
    const pay = async ({ id }: OrderRow, payment: object) => {
      // Read again from the records because a coupon or voucher may have changed the amount since
      // the order was created.
      const { outstanding } = records.get<OrderRow>('orders', id)!;
      const paid = await ask(ratna, `POST /api/orders/${id}/payments`, { amount: outstanding, ...payment });
      assert.equal(paid.status, 200, paid.code);
    };
    await pay(await sell({}), { method_key: 'cash' });
    // The clean-up counts whole seconds.
    const second = () => Math.floor(service.now() / 1000);
    // Waits for the next whole second. If the earlier sale shared its second with begin, the
    // clean-up could take that sale along and the count of 3 below would be wrong.
    for (const sold = second(); second() === sold; ) await new Promise(done => setTimeout(done, 10));
    const begin = service.now();
    // Taken after the first sale, so that sale's effects must survive the clean-up.
    const earlier = standing();

    const card = member.member_cards!.find(({ balance }) => balance > 100_000)!;
    const redeem = async (order: OrderRow, action: string, code: string) => {
      const adjusted = await ask(ratna, `PATCH /api/orders/${order.id}/checkout-adjustments`, { action, code });
      assert.equal(adjusted.status, 200, adjusted.code);
      return order;
    };
    const own = { member_id: member.id };
    const byCard = { method_key: 'member_card', ...own, member_card_account_id: card.id };
    // The arguments run from the inside out: the order is created, the coupon redeemed, and then
    // the reduced amount is paid by member card.
    await pay(await redeem(await sell(own), 'coupon', 'HALO15'), byCard);
    await pay(await redeem(await sell(own), 'voucher', 'HADIAH50'), { method_key: 'cash' });
    await sell({});
    // Proves that the sales moved something; without it the final comparison would also pass if
    // nothing had ever changed.
    assert.notDeepEqual(standing(), earlier);
    const shown = await preview(putri, begin);
    // Two paid orders and the one left open. The first sale lies before the range and is not
    // counted.
    assert.equal(shown.related.orders, 3);
    assert.equal((await purge(putri, shown)).status, 200);
    assert.deepEqual(standing(), earlier);
  });

  test('a preview deletes what it has shown, once, for the one who asked for it', async () => {
    const [ratna, putri, bagas] = [RATNA, PUTRI, BAGAS].map(cookieOf) as [string, string, string];
    const begin = service.now() - 3 * 24 * 3_600_000;
    const old = await preview(putri, begin);
    // A wrong phrase does not use up the preview: further down the same one is still known and
    // fails for being outdated.
    assert.equal((await purge(cookieOf(PUTRI), { ...old, confirmation_phrase: 'delete' })).code, 'CONFIRMATION');
    const open = service.records.first<OrderRow>('orders', { store: 1, where: { closed_time: null } })!;
    // A payment on an order in the range changes what the preview showed, so the old one may no
    // longer be used.
    await ask(ratna, `POST /api/orders/${open.id}/payments`, { method_key: 'cash', amount: 1000 });
    assert.equal((await purge(putri, old)).code, 'PREVIEW_OUTDATED');

    const fresh = await preview(putri, begin);
    // Another system owner, so that the refusal below is about whose preview it is and not about
    // the role.
    const other = await ask(putri, 'POST /api/provider-users', {
      name: 'Raka',
      email: 'raka@kuvo.example',
      role: 'admin_it_provider',
      password: 'sementara-1',
    });
    // New staff accounts start out having to change their password. That is lifted here so that it
    // cannot be what stops the request.
    service.records.change('users', service.records.get('users', other.data.id)!, { password_change_required: false });
    assert.equal((await purge(cookieOf('raka@kuvo.example'), fresh)).code, 'PREVIEW_UNKNOWN');
    const now = service.now;
    // Moves the clock on by ten minutes and one second, past the life of the preview. It has to be
    // put back before the purge that should succeed.
    service.now = () => now() + 601_000;
    assert.equal((await purge(putri, fresh)).code, 'PREVIEW_EXPIRED');
    service.now = now;
    // The preview covers store 1, so the number of orders in store 2 must be the same afterwards.
    const kemang = service.records.count('orders', { store: 2 });
    const first = await purge(putri, fresh);
    assert.equal(first.data.deleted_orders, fresh.related.orders);
    // The first purge used the preview up. The expired attempt before it had not, or that purge
    // would have failed.
    assert.equal((await purge(putri, fresh)).code, 'PREVIEW_UNKNOWN');
    assert.equal(service.records.count('orders', { store: 2 }), kemang);
    const { data: audit } = await ask(bagas, 'GET /api/provider/audit');
    // One deletion comes from the test before and one from this test; refused attempts leave no
    // such entry.
    assert.equal(audit.filter(({ action }: Fields) => action === 'sales_data_deleted').length, 2);
  });

  test('each request asks for the role that it needs', async () => {
    const [ratna, bagas] = [RATNA, BAGAS].map(cookieOf) as [string, string];
    const owners = [`POST ${CLEANUP}/preview`, `POST ${CLEANUP}/purge`, 'POST /api/provider-users'];
    const everybody = [
      'GET /api/provider/companies',
      'GET /api/provider-users',
      'PATCH /api/provider/companies/1/status',
    ];
    const refusals = async (Cookie: string, requests: string[]) =>
      Promise.all(
        requests.map(async request => (await ask(Cookie, request, request[0] === 'G' ? undefined : {})).status),
      );
    assert.deepEqual(await refusals(ratna, [...owners, ...everybody]), [403, 403, 403, 403, 403, 403]);
    assert.deepEqual(await refusals(bagas, [...owners, 'GET /api/provider/usage-heatmap']), [403, 403, 403, 403]);
    // The 422 shows that Bagas got past the role check: the empty body merely lacks a valid
    // status.
    assert.deepEqual(await refusals(bagas, everybody), [200, 200, 422]);
    const own = { name: 'Ratna', role: 'admin_it_provider' };
    // The owner of a company cannot move up to the platform's staff by way of the ordinary user
    // route.
    assert.equal((await ask(ratna, 'PATCH /api/users/1', own)).status, 422);
    assert.equal((await ask(ratna, 'PATCH /api/users/90', { password: 'stolen-password' })).status, 404);
  });

  test('a suspended company is out at once, its guests too, and comes back with all it had', async () => {
    const [ratna, bagas] = [RATNA, BAGAS].map(cookieOf) as [string, string];
    const menu = 'GET /api/public/store/kopi-nusantara-menteng/menu';
    const setStatus = (status: string, reason = '') =>
      ask(bagas, 'PATCH /api/provider/companies/1/status', { status, reason });
    // No reason was given, so the company is not suspended yet.
    assert.equal((await setStatus('suspended')).status, 422);
    assert.equal((await setStatus('suspended', 'Unpaid invoice')).status, 200);
    // Ratna's existing sign-in has ended, hence 401. The guest, who has no cookie at all, gets 403
    // for the menu.
    assert.deepEqual([(await ask(ratna, 'GET /api/bootstrap')).status, (await ask('', menu)).status], [401, 403]);
    const signIn = (password: string) => ask('', 'POST /auth/login', { email: RATNA, password });
    // Only the right password reveals the suspension; a guess gets the usual refusal.
    assert.equal((await signIn('kopi-nusantara')).code, 'COMPANY_SUSPENDED');
    assert.equal((await signIn('guessed')).code, 'INVALID_CREDENTIALS');
    await setStatus('active');
    // The cookie from before the suspension stays dead after reactivation, and a new sign-in
    // works.
    assert.equal((await ask(ratna, 'GET /api/bootstrap')).status, 401);
    assert.deepEqual([(await signIn('kopi-nusantara')).status, (await ask('', menu)).status], [200, 200]);
  });

  test('in an outlet that they chose, they see and change what its owner does', async () => {
    const [ratna, putri] = [RATNA, PUTRI].map(cookieOf) as [string, string];
    // The chosen outlet has to be remembered with the sign-in, as the requests for levels and
    // cards below name no store.
    await ask(putri, 'POST /auth/select-outlet', { store_id: 1 });
    const { status } = await ask(putri, 'POST /api/resources/tables', { store_id: 1, name: 'Meja Baru', capacity: 4 });
    assert.equal(status, 201);
    // Both lists of tables should include the new one, and the kind is passed along to name the
    // list that differs when the comparison fails.
    for (const kind of ['tables?store_id=1', 'member-levels', 'member-cards'])
      assert.deepEqual(
        (await ask(putri, `GET /api/resources/${kind}`)).data,
        (await ask(ratna, `GET /api/resources/${kind}`)).data,
        kind,
      );
  });
});
