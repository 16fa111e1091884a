/*
 * Starts the sandbox on a free port with a database in memory and talks to it over real HTTP.
 * Nearly every request goes through ask(), which sends the cookie that signIn() stored for a
 * person. The tests share one sandbox, so records and sessions of one are still there for the
 * next, and the sequence numbers of saved changes rise from test to test. Only the tests of
 * closing and of failed starts call startSandbox themselves.
 */
import assert from 'node:assert/strict';
import { Agent, type IncomingMessage, request } from 'node:http';
import { after, before, describe, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import type { Boot } from '../src/shared/records';
import type { Sandbox } from './sandbox';
import { startSandbox } from './server';
import { password } from './service/demo/staff';

const OPERATION = 'X-Nalvo-Offline-Operation-Id';

/** The headers of a change that a register saved. */
const savedChange = (sequence: number, capturedAt = 1_700_000_000_000 + sequence) => ({
  [OPERATION]: `0b26aec6-723d-4a2b-8f65-${String(sequence).padStart(12, '0')}`,
  'X-Nalvo-Offline-Device-Id': DEVICE,
  'X-Nalvo-Offline-Store-Id': '1',
  'X-Nalvo-Offline-Sequence': String(sequence),
  'X-Nalvo-Offline-Captured-At': String(capturedAt),
});

/**
 * savedChange reads this only when it is called, after the module has loaded, so it may stand
 * below. Every saved change comes from this one device, which makes their sequence numbers one
 * series.
 */
const DEVICE = '5d1b3c1e-0f7a-4c5e-9c1d-2f6a7b8c9d0e';

/**
 * The body is parsed JSON, or an empty string when the reply had none, as with a 304.
 */
interface Reply {
  status: number;
  headers: Headers;
  // biome-ignore lint/suspicious/noExplicitAny: the tests say what they expect of it
  body: any;
}

/** Tests of the page put one of their own in its place. */
const { fetch } = globalThis;

describe('the sandbox service', () => {
  let sandbox: Sandbox;
  // Session cookies by person. A name without an entry, such as '', sends an empty cookie and so
  // asks without being signed in.
  const cookies: Record<string, string> = {};

  // The request is written as "METHOD /path". A string body goes out as it is and anything else as
  // JSON; the extra headers come last, so they can replace the cookie or the content type.
  async function ask(person: string, request: string, body?: unknown, headers = {}): Promise<Reply> {
    const [method, path] = request.split(' ');
    const reply = await fetch(`http://127.0.0.1:${sandbox.port}${path}`, {
      method: method!,
      headers: { Cookie: cookies[person] ?? '', 'Content-Type': 'application/json', ...headers },
      ...(body ? { body: typeof body === 'string' ? body : JSON.stringify(body) } : {}),
    });
    const text = await reply.text();
    // An empty text is passed on unparsed, since JSON.parse would throw on it.
    return { status: reply.status, headers: reply.headers, body: text && JSON.parse(text) };
  }

  // The listed demo accounts bring their own password; a person who isn't listed gets the shared
  // one of the demo staff. Of the Set-Cookie header only the part before the first semicolon is
  // kept, as the rest is attributes that a client doesn't send back.
  async function signIn(person: string, email = `${person}@kopinusantara.example`): Promise<void> {
    const own = sandbox.accounts.find(account => account.email === email)?.password;
    const reply = await ask('', 'POST /auth/login', { email, password: own ?? password });
    cookies[person] = reply.headers.get('Set-Cookie')!.split(';')[0]!;
  }

  // Port 0 lets the system choose a free port, which ask() then reads from the sandbox.
  before(async () => {
    sandbox = await startSandbox({ port: 0, dataFile: ':memory:' });
    for (const person of ['ratna', 'sari', 'nina']) await signIn(person);
  });
  after(() => sandbox.close());

  test('signs in with the right password only, in both body forms, until the sign-out', async () => {
    const email = 'ratna@kopinusantara.example';
    const wrong = await ask('', 'POST /auth/login', { email, password: 'guess' });
    assert.equal(wrong.status, 401);
    assert.deepEqual(Object.keys(wrong.body.error), ['code', 'message', 'details']);
    assert.equal(wrong.headers.get('Set-Cookie'), null);

    const { password } = sandbox.accounts.find(account => account.email === email)!;
    const form = { 'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8' };
    const right = await ask('', 'POST /auth/login', `${new URLSearchParams({ email, password })}`, form);
    assert.deepEqual(right.body, { password_change_required: false });
    // Kept under a name of its own, so that the logout below goes out with this cookie and not
    // with ratna's, which later tests still use.
    cookies.device = right.headers.get('Set-Cookie')!.split(';')[0]!;
    assert.equal((await ask('device', 'GET /api/bootstrap')).status, 200);
    await ask('device', 'POST /auth/logout');
    assert.equal((await ask('device', 'GET /api/bootstrap')).status, 401);
  });

  test('closes the connection of a stream that ends, which takes no other request', async () => {
    // With a single socket the second request has to wait for the stream's connection to be free
    // or gone. If the stream left it open, the next request would go out on it and be refused by
    // the server's limit of one request per connection, instead of getting the expected 401.
    const agent = new Agent({ keepAlive: true, maxSockets: 1 });
    const get = (path: string) =>
      new Promise<IncomingMessage>((done, fail) => {
        request(`http://127.0.0.1:${sandbox.port}${path}`, { agent, headers: { Cookie: cookies['sari']! } }, done)
          .on('error', fail)
          .end();
      });
    const stream = await get('/api/order-events?store_id=1');
    // The stream must be read for its end to be reported, hence resume(). The listener stands
    // before the change that ends the stream, so the end can't be missed.
    const ended = new Promise(done => stream.resume().on('end', done));
    const sari = await ask('ratna', 'GET /api/users');
    const { id } = sari.body.data.find(({ email }: { email: string }) => email.startsWith('sari'));
    // Deactivating sari ends her open stream and makes her cookie worthless until she is active
    // again.
    await ask('ratna', `PATCH /api/users/${id}`, { active: false });
    await ended;
    assert.equal((await get('/api/bootstrap')).statusCode, 401);
    agent.destroy();
    // The later tests go on with the cookie that sari got at the start.
    await ask('ratna', `PATCH /api/users/${id}`, { active: true });
  });

  test('gives each person their own outlets and rights', async () => {
    const owner: Boot = (await ask('ratna', 'GET /api/bootstrap')).body;
    const cashier: Boot = (await ask('sari', 'GET /api/bootstrap')).body;
    assert.equal(owner.session.requires_outlet_selection, true);
    // The cashier has one outlet, which is selected already; the owner has to choose first.
    assert.deepEqual([cashier.session.selected_store_id, cashier.stores.length], [1, 1]);
    assert.doesNotMatch(JSON.stringify([owner, cashier]), /hash/);

    // Person, request, status and error code. The order of checks shows here: no session, a
    // password still to be changed, a foreign outlet, a missing right. "constructor" is a name
    // that every plain object inherits, and it must be as unknown as any other that isn't a
    // resource.
    const refusals: [string, string, number, string][] = [
      ['', 'GET /api/resources/items', 401, 'AUTH_REQUIRED'],
      ['nina', 'GET /api/resources/items', 403, 'PASSWORD_CHANGE_REQUIRED'],
      ['sari', 'GET /api/resources/items?store_id=2', 403, 'OUTLET_FORBIDDEN'],
      ['sari', 'DELETE /api/resources/items/1', 403, 'FORBIDDEN'],
      ['ratna', 'GET /api/resources/users', 404, 'NOT_FOUND'],
      ['ratna', 'GET /api/resources/constructor', 404, 'NOT_FOUND'],
    ];
    for (const [person, request, status, code] of refusals) {
      const reply = await ask(person, request);
      assert.deepEqual([reply.status, reply.body.error.code], [status, code], `${person} ${request}`);
    }
  });

  test('lists without an outlet only what is in those of the person', async () => {
    await signIn('kirana', 'salam@studiokirana.example');
    // Paths after "/api/", none of which names an outlet.
    const lists = [
      ...['orders', 'orders?page=1&page_size=50', 'kitchen/orders', 'deliveries', 'receivables', 'queue-settings'],
      ...['item-stock/items', 'item-stock/documents', 'item-stock/document-lines', 'ingredient-workspace/documents'],
      ...['ingredient-workspace/recipes', 'imported-order-requests', 'pos-inbox', 'qr-approvals'],
      ...['qr-approvals/print-jobs', 'cashier-options', 'member-card-levels', 'item-labels'],
      ...['register-shifts?operator_id=all', 'resources/variants?shared=1'],
    ];
    for (const list of lists) {
      const { status, body } = await ask('kirana', `GET /api/${list}`);
      assert.equal(status, 200, list);
      // The word boundary keeps ids such as 10 or 12 from counting as 1, which is the company and
      // outlet that kirana must not see.
      assert.doesNotMatch(JSON.stringify(body), /"(company_id|store_id)":1\b/, list);
    }
    // The other side of the check: the owner gets a full page, so the orders that kirana didn't
    // see do exist.
    const all = await ask('ratna', 'GET /api/orders?page=1&page_size=50');
    assert.equal(all.body.data.length, 50);
  });

  test('keeps records', async () => {
    const created = await ask('ratna', 'POST /api/resources/tables', { store_id: 1, name: 'Teras 9' });
    const table = created.body.data;
    const address = `/api/resources/tables/${table.id}`;
    const changed = await ask('ratna', `PATCH ${address}`, { capacity: 4 });
    // A change sends only its own fields, and the name stays as it was.
    assert.deepEqual([changed.body.data.name, changed.body.data.capacity], ['Teras 9', 4]);

    // The second id belongs to no table. It is left out of the list and doesn't make the request
    // fail.
    const list = `GET /api/resources/tables?store_id=1&ids=${table.id},999999`;
    assert.deepEqual((await ask('sari', list)).body.data, [changed.body.data]);
    await ask('ratna', `DELETE ${address}`);
    assert.deepEqual((await ask('sari', list)).body.data, []);
  });

  test('answers an unchanged catalog with 304, and a changed one in full', async () => {
    const list = 'GET /api/resources/categories?store_id=1';
    const first = await ask('sari', list, undefined, { 'X-POS-Catalog-Revalidate': '1' });
    const etag = first.headers.get('ETag')!;
    assert.match(etag, /^"pos-catalog-[0-9a-f]{64}"$/);
    // The same headers are used twice: before the new category they bring a 304 with an empty
    // body, after it a 200.
    const again = { 'X-POS-Catalog-Revalidate': '1', 'If-None-Match': etag };
    const unchanged = await ask('sari', list, undefined, again);
    assert.deepEqual([unchanged.status, unchanged.headers.get('ETag'), unchanged.body], [304, etag, '']);
    await ask('ratna', 'POST /api/resources/categories', { store_id: 1, name: 'Musiman' });
    assert.equal((await ask('sari', list, undefined, again)).status, 200);
  });

  test('does repeated work once, even when its reply was lost', async () => {
    const reservation = { store_id: 1, customer_name: 'Ibu Laras', party_size: 3 };
    // Made once and sent with both attempts, so the second carries the same operation id as the
    // first.
    const operation = savedChange(1);
    const send = () => ask('sari', 'POST /api/resources/reservations', reservation, operation);
    // "after" lets the service do the work and then cuts the connection, so the first attempt
    // rejects although the reservation exists. With times at 1 the repeat gets through.
    sandbox.addFault({ match: '^POST /api/resources/reservations$', cut: 'after', times: 1 });
    await assert.rejects(send);
    const repeated = await send();
    assert.equal(repeated.body.data.customer_name, 'Ibu Laras');
    const { data } = (await ask('sari', 'GET /api/resources/reservations?store_id=1')).body;
    const same = data.filter((row: { customer_name: string }) => row.customer_name === 'Ibu Laras');
    // Exactly one row, and the one that the repeat was told of.
    assert.deepEqual(same, [repeated.body.data]);
  });

  test('takes what a register sold without it: orders once, changes in order and on the bills that it made', async () => {
    const line = { item_id: 1, quantity: 2, variant_ids: [], toppings: [], combo_selections: [] };
    const _offline = {
      device_id: DEVICE,
      client_id: '7b26aec6-723d-4a2b-8f65-e71ac4c3c6cb',
      captured_at: 1_700_000_000_500,
    };
    const order = { store_id: 1, channel: 'dine_in', lines: [line], _offline };
    // The elements are awaited one after the other, so the second order meets a finished first
    // one. It gets 200 and the same bill.
    const [first, again] = [await ask('sari', 'POST /api/orders', order), await ask('sari', 'POST /api/orders', order)];
    assert.deepEqual([again.status, again.body], [200, first.body]);
    const bill = first.body.data;
    assert.equal(bill.subtotal, bill.lines[0].unit_price * 2);

    // The register's own id for the bill: negative, and made of captured_at times 1000 plus a
    // remainder, here 1_700_000_000_500 and 777. The service has to find the bill by it.
    const madeId = -1_700_000_000_500_777;
    const change = (sequence: number, request: string, body: object) =>
      ask('sari', request, body, savedChange(sequence));
    await change(11, `POST /api/orders/${madeId}/lines`, { lines: [line] });
    // The first id is the bill's first line, one further below zero than the bill itself. The
    // second is the line added by change 11: its captured time ends in 011, and one more gives the
    // 012 before the last three digits.
    const quantities = {
      lines: [
        { id: madeId - 1, quantity: 1 },
        { id: -1_700_000_000_012_345, quantity: 0 },
      ],
    };
    const changed = (await change(12, `PATCH /api/orders/${madeId}/lines`, quantities)).body.data;
    // The quantity 0 has removed the added line, and the original is down from 2 to 1 under the
    // service's own id.
    assert.deepEqual(
      changed.lines.map((row: { id: number; quantity: number }) => [row.id, row.quantity]),
      [[bill.lines[0].id, 1]],
    );
    const payment = { method_key: 'cash', amount: changed.grand_total };
    // Sequence 10 comes after 11 and 12 were taken, so it is refused even though it names the bill
    // by its real id.
    assert.equal((await change(10, `POST /api/orders/${bill.id}/payments`, payment)).status, 409, 'passed by others');
    assert.equal((await change(13, `POST /api/orders/${madeId}/payments`, payment)).body.data.status, 'completed');
    // The payment before covered the whole total and completed the bill, so a further one finds it
    // closed.
    assert.equal((await change(14, `POST /api/orders/${madeId}/payments`, payment)).body.error.code, 'ORDER_CLOSED');
    const identity = `store_id=1&device_id=${DEVICE}&client_id=${_offline.client_id}`;
    assert.equal((await ask('sari', `GET /api/pos/local-identity?${identity}`)).body.data.id, bill.id);
  });

  test('takes what follows on a bill that a register has split or changed by itself', async () => {
    const line = { item_id: 1, quantity: 2, variant_ids: [], toppings: [], combo_selections: [] };
    const order = { store_id: 1, channel: 'dine_in', lines: [line] };
    const { data: bill } = (await ask('sari', 'POST /api/orders', order)).body;
    const change = async (headers: Record<string, string>, request: string, body: object) =>
      (await ask('sari', request, body, headers)).body;

    // Prepared ahead, because the captured times of the first two are needed to build later
    // requests.
    const [added, split, charges] = [savedChange(21), savedChange(22), savedChange(23)];
    await change(added, `POST /api/orders/${bill.id}/lines`, { lines: [line] });
    const madeAt = (headers: Record<string, string>) => Number(headers['X-Nalvo-Offline-Captured-At']);
    // For change 21 this gives -1_700_000_000_022_005: the captured time plus one, times 1000,
    // then the remainder 5, all negative.
    const ownLine = -(madeAt(added) + 1) * 1000 - 5;
    const moved = { lines: [{ id: ownLine, quantity: 1 }] };
    const { data: bills } = await change(split, `POST /api/orders/${bill.id}/split`, moved);
    // One of the added line's two pieces moves. The source keeps the original line and the rest of
    // the added one.
    assert.deepEqual([bills.source.lines.length, bills.separated.lines.length], [2, 1]);
    const tip = { action: 'charges', additional_fee: 0, tip: 5000 };
    const adjust = `PATCH /api/orders/${bill.id}/checkout-adjustments`;
    // The service knows its bills by its own versions only.
    const { error } = await change(charges, adjust, { ...tip, expected_update_time: madeAt(split) });
    assert.ok(error.message);
    const { update_time: expected_update_time } = bills.source;
    // Sent with the same operation id as the refused attempt, so a refusal doesn't use the id up.
    // The expected time now comes from the reply to the split.
    const { data: tipped } = await change(charges, adjust, { ...tip, expected_update_time });
    assert.equal(tipped.manual_tip_total, 5000);
    const told = { ...tip, _offline: { expected: {} } };
    assert.match((await change(savedChange(24), adjust, told)).error.message, /_offline/);
  });

  // change() gives the error code, or undefined when there was no error.
  test("a register's settings change by right, or with an admin's approval as long as that holds", async () => {
    const change = async (person: string, headers = {}) =>
      (await ask(person, 'PUT /api/receipt-profile', { store_id: 1 }, headers)).body.error?.code;
    const approval = 'POST /api/pos/admin-approval';
    assert.equal(await change('sari'), 'ADMIN_APPROVAL_REQUIRED');
    const wrong = await ask('sari', approval, { store_id: 1, scope: 'settings', pin: '0000' });
    assert.equal(wrong.body.error.code, 'INVALID_ADMIN_PIN');
    const { token } = (await ask('sari', approval, { store_id: 1, scope: 'settings', pin: '1945' })).body.data;
    const headers = { 'X-POS-Admin-Approval': token };
    // The body holds little more than an outlet, so the result is compared with what the owner
    // gets for it: with the approval, sari must fare just as ratna does.
    assert.equal(await change('sari', headers), await change('ratna'));
    await ask('sari', 'DELETE /api/pos/admin-approval', { store_id: 1 }, headers);
    // Giving the approval back ends it at once, and the same token is then reported as expired.
    assert.equal(await change('sari', headers), 'ADMIN_APPROVAL_EXPIRED');
  });

  test('fails as asked, from the terminal too, and only as often', async () => {
    const fail = { status: 503, code: 'BUSY', message: 'Later.', headers: { 'Retry-After': '5' } };
    // The content type that curl sends by default with a body, though the body here is JSON; the
    // fault must be understood all the same.
    const curl = { 'Content-Type': 'application/x-www-form-urlencoded' };
    await ask('', 'POST /sandbox/faults', { match: '^GET /health$', fail, times: 1 }, curl);
    const failed = await ask('', 'GET /health');
    assert.deepEqual([failed.status, failed.body.error.code], [503, 'BUSY']);
    assert.equal(failed.headers.get('Retry-After'), '5');
    assert.equal((await ask('', 'GET /health')).body.ok, true);
    // An unclosed parenthesis is no valid pattern.
    assert.equal((await ask('', 'POST /sandbox/faults', { match: '(' })).status, 400);
  });

  // The request is held for 200 ms and the sandbox closes after about 100, so the work finishes
  // when its connection is already gone.
  test('ends after what it is still answering', async t => {
    const failures = t.mock.method(console, 'error', () => {});
    const other = await startSandbox({ port: 0, dataFile: ':memory:', days: 1 });
    other.addFault({ match: '^GET /health$', delay: 200 });
    // The rejection is awaited only later, but its handler has to be there before close() cuts the
    // connection, or it would count as unhandled.
    const cut = assert.rejects(fetch(`http://127.0.0.1:${other.port}/health`));
    await setTimeout(100);
    await other.close();
    await cut;
    // Leaves time for anything that still runs after closing to report an error, which the count
    // below would show.
    await setTimeout(200);
    assert.equal(failures.mock.callCount(), 0);
  });

  test('says in a sentence why it cannot start', async () => {
    // Relies on the shared sandbox still holding its port.
    await assert.rejects(startSandbox({ port: sandbox.port, dataFile: ':memory:' }), /^Error: Port \d+ is in use\. /);
    // An existing file that is no SQLite database.
    await assert.rejects(startSandbox({ port: 0, dataFile: 'package.json' }), /^Error: .*Start it with --fresh/);
  });
});
