/*
 * Checks through real requests what people of different roles may see and change: accounts,
 * outlets, roles, stock, orders, turnover and attendance. One service with the demo business in
 * memory serves the whole suite, and a helper sends each request as a chosen user. Rows that only
 * set the scene are written straight into the records, past the rules under test. The tests share
 * that data and run in order, so what one changes, such as the role of a user, is still there for
 * the next.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type { AttendanceRecord, Order } from '../../../../src/shared/records';
import type { UserRow } from '../../accounts';
import { errorReply, serviceRoutes } from '../../create-service';
import { demoBusiness, type Row } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { newRoutes, type Routes, type Service } from '../../service';

/**
 * User ids in the demo business; they have to match its data.
 */
const [RATNA, BAGUS, HENDRA, SARI] = [1, 2, 3, 4];
const MINUTE = 60_000;

describe('the people of a company', () => {
  // Shared by all tests below. User 3 in particular gets one role after another, so a test that
  // relies on that user's rights should set them itself.
  let service: Service;
  let routes: Routes;
  let close: () => void;
  before(async () => {
    ({ service, close } = await openService(':memory:', demoBusiness()));
    routes = newRoutes().route('/', serviceRoutes(service));
    routes.onError(errorReply);
  });
  after(() => close());

  // Takes the method and path as one text, such as "GET /api/users", and returns the status
  // together with the fields of the JSON reply.
  async function ask(person: number, request: string, body?: object) {
    const [method, path] = request.split(' ') as [string, string];
    // The session is opened from the user's row, without a password, so a test can ask as somebody
    // it has just created.
    const token = service.accounts.signIn(service.records.get<UserRow>('users', person)!, null);
    const reply = await routes.request(path, {
      method,
      headers: { Cookie: `kuvo_session=${token}` },
      ...(body && { body: JSON.stringify(body) }),
    });
    const text = await reply.text();
    // A 204 has no text, and JSON.parse would throw on it. The undefined data comes first so that
    // the reply's own data replaces it.
    return { status: reply.status, data: undefined, ...(text ? JSON.parse(text) : {}) };
  }

  test('a manager keeps accounts, but takes over none', async () => {
    const owner = { email: 'mine@contoh.example' };
    // Each entry would give the manager more power, or a hold on somebody else's account, except
    // the two-digit PIN, which is simply too short.
    const refused: [string, object][] = [
      [`PATCH /api/users/${BAGUS}`, { role: 'admin_store' }],
      [`PATCH /api/users/${HENDRA}`, { password: 'chosen-by-bagus' }],
      [`PATCH /api/users/${RATNA}`, owner],
      [`PATCH /api/users/${RATNA}`, { pos_pin: '1234' }],
      [`PATCH /api/users/${HENDRA}`, { pos_pin: '12' }],
      [`DELETE /api/users/${RATNA}`, {}],
      ['POST /api/users', { ...owner, name: 'Bagus', role: 'admin_store', password: 'chosen-by-bagus' }],
    ];
    for (const [request, body] of refused) {
      const { status } = await ask(BAGUS, request, body);
      // Different rules refuse these, so either status will do; the message names the request that
      // got through.
      assert.ok([403, 422].includes(status), `${request} ${JSON.stringify(body)}: ${status}`);
    }
    // The counterpart to the refusals: the same manager may change the same person's role and set
    // a four-digit PIN, so it is not the account as such that is closed.
    assert.equal((await ask(BAGUS, `PATCH /api/users/${HENDRA}`, { role: 'supervisor', pos_pin: '1234' })).status, 200);
    // The kind of change that was refused to the manager is allowed to user 1.
    assert.equal((await ask(RATNA, `PATCH /api/users/${HENDRA}`, { password: 'chosen-by-ratna' })).status, 200);
  });

  test('a manager of one outlet leaves those of the others alone', async () => {
    const { records } = service;
    const manager = (email: string, ...store_ids: number[]) =>
      records.create('users', { name: email, email, role: 'manager', company_id: 1, store_ids, active: true }).id;
    // One manager works in outlet 1, one in both and one in outlet 2. All requests of this test
    // are sent as the first.
    const [own, shared, other] = [manager('a@x.example', 1), manager('b@x.example', 1, 2), manager('c@x.example', 2)];
    const statusOf = async (request: string, body?: object) => (await ask(own, request, body)).status;
    const listed = (await ask(own, 'GET /api/users')).data as unknown as Row[];
    // One outlet in common is enough to be listed.
    assert.deepEqual(
      [own, shared, other].map(id => listed.some(user => user.id === id)),
      [true, true, false],
    );
    // Somebody who also works in outlet 2 may be renamed, but not deleted, switched off or given
    // another e-mail, since that would reach into the other outlet. The accepted request sends the
    // same e-mail with a capital letter, which doesn't count as a change.
    const requests: [string, object, number][] = [
      [`PATCH /api/users/${other}`, { name: 'Mine' }, 403],
      [`DELETE /api/users/${other}`, {}, 403],
      [`PATCH /api/users/${shared}`, { email: 'mine@x.example' }, 403],
      [`DELETE /api/users/${shared}`, {}, 403],
      [`PATCH /api/users/${shared}`, { active: false }, 403],
      [`PATCH /api/users/${own}`, { store_ids: [1, 2] }, 403],
      // Without any of their own, people work in all.
      [`PATCH /api/users/${own}`, { store_ids: null }, 422],
      [`PATCH /api/users/${shared}`, { name: 'Bu Tuti', email: 'B@x.example', store_ids: [1] }, 200],
      [
        'POST /api/users',
        { name: 'Eka', email: 'e@x.example', role: 'staff', password: 'ekaekaeka', store_ids: [2] },
        403,
      ],
    ];
    const item_id = records.first('items', { store: 2 })!.id;
    // An option names its item but no outlet, so the service has to go through the item to find
    // out that it belongs to outlet 2.
    const size = records.create('options', { item_id, name: 'Besar', general_price: 40_000, company_id: 1 });
    requests.push(
      ['POST /api/resources/options', { item_id, name: 'Kecil', general_price: 1 }, 403],
      [`PATCH /api/resources/options/${size.id}`, { general_price: 1 }, 403],
    );
    for (const [request, body, status] of requests) assert.equal(await statusOf(request, body), status, request);
    // The status alone wouldn't show whether the price was written before the refusal.
    assert.equal(records.get('options', size.id)!.general_price, 40_000);
    // The accepted request sent only [1]; outlet 2, which this manager has no part in, must not be
    // lost by it.
    assert.deepEqual(records.get('users', shared)!.store_ids, [1, 2], 'the form shows only the own outlets');
  });

  test('who is deleted and added again is the same person, with nothing of the old account but its sales', async () => {
    const fields = { name: 'Dewi', email: 'dewi@x.example', role: 'staff', store_ids: [1], password: 'rahasia-2026' };
    // The nik is given only this first time, so that its absence later shows that the old
    // account's fields are gone.
    const { data } = await ask(RATNA, 'POST /api/users', { ...fields, nik: '3171' });
    const { id } = data as unknown as UserRow;
    // A register shift without an end blocks the deletion, until the change below closes it.
    const shift = service.records.create('register-shifts', { store_id: 1, operator_id: id, end_time: null });
    assert.equal((await ask(RATNA, `DELETE /api/users/${id}`)).error.code, 'SHIFT_OPEN');
    service.records.change('register-shifts', shift, { end_time: service.now() });
    // Opened before the deletion, to be tried again once the person is back.
    const session = service.accounts.signIn(service.records.get<UserRow>('users', id)!, null);
    assert.equal((await ask(RATNA, `DELETE /api/users/${id}`)).status, 204);

    const again = (await ask(RATNA, 'POST /api/users', fields)).data as unknown as UserRow;
    // The same e-mail brings back the same id, so sales that point to it still find their person.
    assert.deepEqual([again.id, again.nik, again.active], [id, undefined, true]);
    // Sent without the helper, which would open a new session. The old one must stay dead although
    // its user is active again.
    const old = await routes.request('/api/bootstrap', { headers: { Cookie: `kuvo_session=${session}` } });
    assert.equal(old.status, 401);
  });

  test('a role stays as long as people have it; without one they do the usual', async () => {
    const { records } = service;
    // Relies on user 3 still having the role profile from the demo business; further down this
    // test takes it away.
    const role = Number(records.get('users', HENDRA)!.role_profile_id);
    assert.equal((await ask(RATNA, `DELETE /api/resources/roles/${role}`)).error.code, 'ROLE_IN_USE');
    const unused = records.create('roles', { company_id: 1, name: 'Kasir malam', permissions_json: '{}' });
    assert.equal((await ask(RATNA, `DELETE /api/resources/roles/${unused.id}`)).status, 204);

    // Zero takes the role profile away, and the two requests below show what remains: members can
    // be read, user accounts can't.
    await ask(RATNA, `PATCH /api/users/${HENDRA}`, { role_profile_id: 0 });
    assert.equal((await ask(HENDRA, 'GET /api/resources/members?store_id=1')).status, 200);
    assert.equal((await ask(HENDRA, 'GET /api/users')).status, 403);
  });

  test('whoever keeps the stock reads no orders, and moves only what is in their own outlet', async () => {
    const { records } = service;
    // Only inventory is granted; orders aren't mentioned, and that has to be enough to refuse
    // them.
    const permissions_json = JSON.stringify({ inventory: { read: true, create: true } });
    const role = records.create('roles', { company_id: 1, name: 'Gudang', active: true, permissions_json });
    const person = {
      name: 'Budi',
      role: 'staff',
      role_profile_id: role.id,
      company_id: 1,
      store_ids: [1],
      active: true,
    };
    const budi = records.create('users', { ...person, email: 'budi@x.example' }).id;
    const order = records.first('orders', { store: 1 })!;
    // Both the list and a single order are tried, as each address needs its own check.
    for (const path of ['', `/${order.id}`]) assert.equal((await ask(budi, `GET /api/orders${path}`)).status, 403);

    // Options carry no outlet here, so one of outlet 2 is found through its item.
    const size = records.list('options').find(({ item_id }) => records.get('items', Number(item_id))?.store_id === 2)!;
    // The document is for outlet 1 both times; only the outlet of the ingredient in its line
    // differs. The foreign one is answered as if it didn't exist.
    for (const [store_id, status] of [
      [1, 201],
      [2, 404],
    ]) {
      const ingredient = records.create('ingredients', { name: 'Susu', store_id, stock_quantity: 0, company_id: 1 });
      const lines = [{ ingredient_id: ingredient.id, quantity: 1, unit_cost: 0 }];
      const document = { store_id: 1, ingredient_reason: 'loss', status: 'posted', document_time: 0, lines };
      assert.equal((await ask(budi, 'POST /api/ingredient-workspace/documents', document)).status, status);
    }
    const lines = [{ item_id: size.item_id, option_id: size.id, quantity: 1, unit_cost: 0 }];
    const goods = { store_id: 1, movement_type: 'in', stock_reason: 'purchase', status: 'posted', lines };
    // The same rule for goods: the document names outlet 1, its line an option from outlet 2.
    assert.equal((await ask(budi, 'POST /api/item-stock/documents', { ...goods, document_time: 0 })).status, 404);
  });

  test('who may not see the turnover gets no figures of a shift', async () => {
    // Registers and finance are open to this role, so the refusals can only come from the withheld
    // sales totals.
    const permissions = { pos: { read: true }, finance: { read: true }, sales_totals: { read: false } };
    const blind = service.records.create('roles', {
      company_id: 1,
      name: 'Pelayan',
      active: true,
      permissions_json: JSON.stringify(permissions),
    });
    service.records.change('users', service.records.get('users', HENDRA)!, { role_profile_id: blind.id });
    // The code is compared rather than the status, to tell this refusal from one for a missing
    // right to the page.
    for (const path of ['register-shifts', 'register-shift-summary', 'pos/bookkeeping', 'bookkeeping'])
      assert.equal((await ask(HENDRA, `GET /api/${path}?store_id=1`)).error.code, 'SALES_TOTALS_FORBIDDEN', path);
  });

  test('who may order and take money adds dishes to a bill and closes it, but takes none away and gives no discount', async () => {
    const { records } = service;
    // Nothing here grants changing an order's lines or giving a discount.
    const permissions = { pos: { read: true }, orders: { read: true, create: true }, payments: { create: true } };
    const role = { company_id: 1, name: 'Kasir', active: true, permissions_json: JSON.stringify(permissions) };
    records.change('users', records.get('users', HENDRA)!, { role_profile_id: records.create('roles', role).id });
    const item = records.create('items', { store_id: 1, name: 'Keramas', sell_price: 25_000, is_for_sale: true });
    const lines = [{ item_id: item.id, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] }];
    const placed = await ask(HENDRA, 'POST /api/orders', { store_id: 1, channel: 'pickup', lines });
    const { id } = placed.data as unknown as Row;
    const more = await ask(HENDRA, `POST /api/orders/${id}/lines`, { lines });
    const { lines: ordered } = more.data as unknown as Order;
    // The same dish sent a second time becomes a line of its own instead of raising the quantity
    // of the first.
    assert.equal(ordered.length, 2);
    const cheap = { store_id: 1, channel: 'pickup', lines, manual_discount_percent: 50 };
    // A discount can come in with a new order or along with added lines, so both ways are tried.
    for (const path of ['orders', `orders/${id}/lines`])
      assert.equal((await ask(HENDRA, `POST /api/${path}`, cheap)).error.code, 'DISCOUNT_FORBIDDEN', path);
    // Quantity 0 takes the line off the bill.
    const less = { lines: [{ id: ordered[0]!.id, quantity: 0 }] };
    assert.equal((await ask(HENDRA, `PATCH /api/orders/${id}/lines`, less)).status, 403);
    // Two dishes at 25,000 make 50,000, so this pays only a part, and that is accepted too.
    const paid = await ask(HENDRA, `POST /api/orders/${id}/payments`, { method_key: 'qris', amount: 20_000 });
    assert.deepEqual([paid.status, paid.error], [200, undefined]);
  });

  test('who works in the storeroom reads the units of the ingredients', async () => {
    const { records } = service;
    const see = { read: true };
    // Units have no permission of their own here: reading ingredients has to bring them along, but
    // not the right to add any.
    const role = {
      company_id: 1,
      name: 'Gudang',
      active: true,
      permissions_json: JSON.stringify({ ingredients: see }),
    };
    records.change('users', records.get('users', HENDRA)!, { role_profile_id: records.create('roles', role).id });
    assert.equal((await ask(HENDRA, 'GET /api/resources/units?store_id=1')).status, 200);
    assert.equal((await ask(HENDRA, 'POST /api/resources/units', { name: 'Ons', symbol: 'ons' })).status, 403);
  });

  test('who works past midnight can check out', async () => {
    const { records } = service;
    const own = { company_id: 1, store_id: 1, user_id: RATNA, start_time: '22:00', end_time: '06:00' };
    // Asked of the service, because the date at the outlet can differ from the date where the test
    // runs.
    const today = (await ask(RATNA, 'GET /api/attendance/me?store_id=1')).data.current_date;
    // 1440 minutes are one day. A bare date is parsed as UTC and printed as UTC, so this gives
    // exactly the day before.
    const shift_date = new Date(Date.parse(today) - 1440 * MINUTE).toISOString().slice(0, 10);
    const open = records.create('shifts', { ...own, shift_date, check_in_time: service.now(), status: 'checked_in' });
    // Same day and hours as the open shift, but nobody came; only the missing check-in sets it
    // apart.
    const missed = records.create('shifts', { ...own, shift_date, status: 'scheduled' });
    const shown = async () => {
      const { data } = await ask(RATNA, 'GET /api/attendance/me?store_id=1');
      return [open, missed].map(({ id }) => data.shifts.some((shift: Row) => shift.id === id));
    };
    assert.deepEqual(await shown(), [true, false]);
    // Once checked out, yesterday's shift has nothing left to record and leaves the list.
    records.change('shifts', open, { check_out_time: service.now() });
    assert.deepEqual(await shown(), [false, false]);
  });

  test('people see when they came themselves; when colleagues did, only who may see employees', async () => {
    const { records, now } = service;
    // Three days back, where the demo business is expected to have attendance already.
    const date = new Date(now() - 3 * 1440 * MINUTE).toISOString().slice(0, 10);
    const came = async (person: number) =>
      (await ask(person, `GET /api/attendance/history?store_id=1&date=${date}`)).data as unknown as AttendanceRecord[];
    const all = await came(BAGUS);
    const own = await came(SARI);
    // With several people in the manager's list, the single name below shows that the list really
    // was narrowed.
    assert.ok(all.length > 2);
    assert.deepEqual(
      own.map(row => row.employee_name),
      ['Sari Rembulan'],
    );
    // Stores a photo for the shift first, so a 404 can't mean that there is none.
    const photoOf = async ({ attendance_id }: AttendanceRecord) => {
      const photo = { action: 'check-in', media_type: 'image/png', content: 'e30=', company_id: 1, store_id: 1 };
      records.create('attendance-photos', { ...photo, shift: attendance_id });
      return (await ask(SARI, `GET /api/attendance/${attendance_id}/photo/check-in`)).status;
    };
    // A shift from the manager's list that isn't the asking person's own.
    const colleague = all.find(row => row.attendance_id !== own[0]!.attendance_id)!;
    assert.deepEqual([await photoOf(own[0]!), await photoOf(colleague)], [200, 404]);
  });
});
