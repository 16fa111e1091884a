/*
 * Checks the sales reports from the outside: a service in memory is filled with five orders, three
 * people log in, and the tests read reports over the routes with their cookies. The expected
 * figures follow from those orders, so a change to one of them moves the numbers in several tests.
 * The tests only read, and therefore share one service that is opened before and closed after
 * them.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import readWorkbook from 'read-excel-file/node';
import { fingerprint } from '../../../../src/shared/reports/row-fingerprint';
import { errorReply, serviceRoutes } from '../../create-service';
import { openService } from '../../open-service';
import { newRoutes, type Routes } from '../../service';
import { Unanswered } from '../../unanswered';
import { accounts } from '../accounts';
import { reports } from '.';
import { salesSummaries } from './sales-summaries';

const [TODAY, YESTERDAY] = ['2026-05-20', '2026-05-19'];
/**
 * Months count from zero, so this is 20 May at 05:00 UTC, which is 12:00 at the outlet in Jakarta.
 */
const NOON = Date.UTC(2026, 4, 20, 5);
const DAY = 86_400_000;

/**
 * Two pieces at a cost of 10,000 make 20,000 of `cogs` a line. Category 2 is 'Hot', which lies
 * below 'Drinks'.
 */
const line = (item_name: string, line_total: number, more = {}) => ({
  item_name,
  quantity: 2,
  line_total,
  unit_cogs: 10_000,
  option_name: '',
  variant_name: '',
  category_id: 2,
  toppings: [],
  combo_items: [],
  ...more,
});
/**
 * There is no `paid_time`, so `payment_events` dates the payment by the `create_time` of its
 * order.
 */
const payment = (method: string, amount: number, status = 'paid') => ({ method, method_key: method, amount, status });
/**
 * `more` is spread last and replaces the defaults. Totals are not worked out from lines or
 * payments, so each order has to state those that differ.
 */
const order = (id: number, status: string, total: number, more: object) => ({
  id,
  store_id: 1,
  company_id: 1,
  status,
  order_number: `SO-${id}`,
  channel: 'dine_in',
  guest_count: 2,
  create_time: NOON,
  closed_time: NOON,
  business_date: TODAY,
  subtotal: total,
  grand_total: total,
  discount_total: 0,
  tax_total: 0,
  fee_total: 0,
  tip_total: 0,
  paid_total: 0,
  cogs_total: 0,
  payments: [],
  lines: [line('Tea', total)],
  ...more,
});

describe('what an outlet sold', () => {
  let routes: Routes;
  let close: () => void;
  const cookies: Record<string, string> = {};

  before(async () => {
    const person = { company_id: 1, active: true, password: 'counts-it-all', store_ids: [1] };
    const read = { read: true };
    // Order 1 is the full sale: 100,000 less 10,000, with a tip of 40 that a rounding of -40 takes
    // back, makes 90,000. Order 2 is open, 3 was cancelled today, and 4 was cancelled yesterday
    // with its payment refunded. Order 5 was made at 01:30 on the 20th, half an hour before
    // closing, and so belongs to the 19th. The first role may only read reports, the second only
    // orders.
    const opened = await openService(':memory:', {
      companies: [{ id: 1 }],
      stores: [{ id: 1, company_id: 1, name: 'Branch', timezone: 'Asia/Jakarta', daily_closing_time: '02:00' }],
      users: [
        { ...person, id: 1, name: 'Sari', role: 'admin_store', email: 'owner@buku.example' },
        { ...person, id: 2, name: 'Adi', role: 'manager', role_profile_id: 1, email: 'reader@buku.example' },
        { ...person, id: 3, name: 'Putu', role: 'manager', role_profile_id: 2, email: 'waiter@buku.example' },
      ],
      roles: [
        { id: 1, company_id: 1, name: 'Reader', active: true, permissions_json: JSON.stringify({ reports: read }) },
        { id: 2, company_id: 1, name: 'Waiter', active: true, permissions_json: JSON.stringify({ orders: read }) },
      ],
      resources: {
        members: [{ id: 1, store_id: 1, name: 'Laras', phone: '0812-55' }],
        categories: [
          { id: 1, store_id: 1, name: 'Drinks' },
          { id: 2, store_id: 1, name: 'Hot', parent_category_id: 1 },
          { id: 3, store_id: 1, name: 'Strong', parent_category_id: 2 },
        ],
      },
      tables: {
        orders: [
          order(1, 'completed', 100_000, {
            discount_total: 10_000,
            grand_total: 90_000,
            paid_total: 90_000,
            cogs_total: 20_000,
            tip_total: 40,
            rounding_adjustment: -40,
            member_id: 1,
            lines: [line('=1+1', 90_000, { discount_amount: 10_000 })],
            payments: [payment('cash', 50_000), payment('qris', 40_000)],
          }),
          order(2, 'open', 60_000, {}),
          order(3, 'cancelled', 30_000, {}),
          order(4, 'cancelled', 40_000, {
            create_time: NOON - DAY,
            business_date: YESTERDAY,
            payments: [payment('card', 40_000, 'refunded')],
          }),
          // At 01:30, before the outlet closed.
          order(5, 'completed', 7000, {
            create_time: Date.UTC(2026, 4, 19, 18, 30),
            business_date: YESTERDAY,
            paid_total: 7000,
            payments: [payment('cash', 7000)],
            lines: [line('100%_Robusta', 7000, { category_id: 3 }), line('Cookie', 0, { is_gift: true })],
          }),
        ],
      },
    });
    close = opened.close;
    routes = newRoutes().route('/', serviceRoutes(opened.service, new Unanswered(), [accounts, reports]));
    routes.onError(errorReply);
    for (const name of ['owner', 'reader', 'waiter']) {
      const body = JSON.stringify({ email: `${name}@buku.example`, password: person.password });
      const headers = { 'Content-Type': 'application/json' };
      const login = await routes.request('/auth/login', { method: 'POST', headers, body });
      // Only the part before the first semicolon is name and value; the attributes after it don't
      // belong in a `Cookie` header.
      cookies[name] = login.headers.get('Set-Cookie')!.split(';')[0]!;
    }
  });
  after(() => close());

  async function read(path: string, who = 'owner') {
    const reply = await routes.request(`/api/reports/${path}`, { headers: { Cookie: cookies[who]! } });
    // The message is built even when the status is right, and a body can be read only once.
    // Without `clone` the `json()` below would fail.
    assert.equal(reply.status, 200, `${path}: ${await reply.clone().text()}`);
    return (await reply.json()).data;
  }

  test('ordered, collected and outstanding money differ on purpose', async () => {
    const { summary, trend, top_items } = await read(`sales?store_id=1&period=daily&anchor=${TODAY}`);
    const { ordered_total, collected_total, outstanding_total, net_sales, gross_profit } = summary;
    // Ordered is 90,000 of the completed bill and 60,000 of the open one, collected is cash 50,000
    // and QRIS 40,000, and outstanding is the open bill. The cancelled order counts in none.
    assert.deepEqual([ordered_total, collected_total, outstanding_total], [150_000, 90_000, 60_000]);
    // Profit is the net 90,000 less 20,000 of costs. The open order adds to neither.
    assert.deepEqual([net_sales, gross_profit], [90_000, 70_000]);
    assert.deepEqual(trend, [{ label: '12:00', sales: 150_000, collected: 90_000 }]);
    assert.deepEqual([top_items.length, top_items[0].name, top_items[0].sales], [1, '=1+1', 90_000]);
  });

  test('a sale before the outlet closes belongs to the evening before', async () => {
    const { summary, trend } = await read(`sales?store_id=1&period=daily&anchor=${YESTERDAY}`);
    assert.deepEqual([summary.ordered_total, trend[0].label], [7000, '01:00']);
    // The range names only today, yet both days are expected below: this summary goes by `month`.
    const { rows, totals } = await read(`summaries/daily-sales?store_id=1&month=2026-05&from=${TODAY}&to=${TODAY}`);
    const days = rows.map(({ period, orders, cancelled, net_sales }: Record<string, unknown>) => [
      ...[period, orders, cancelled, net_sales],
    ]);
    // Each day has one sale and one cancelled order. The open order of today is not among them.
    assert.deepEqual(days, [
      [YESTERDAY, 1, 1, 7000],
      [TODAY, 1, 1, 90_000],
    ]);
    assert.equal(totals.net_sales, 97_000);
    const history = await read(`operations/order/history?store_id=1&from=${TODAY}&to=${TODAY}`);
    // The parts must add up to the total on both screens, which name them differently, hence the
    // `??`. For today's row that is 100,000 - 10,000 + 40 - 40 = 90,000.
    for (const { subtotal, discount, discount_total, tips, tip_total, rounding, total, grand_total } of [
      rows[1],
      history.totals,
    ])
      assert.equal(subtotal - (discount ?? discount_total) + (tips ?? tip_total) + rounding, total ?? grand_total);
  });

  test('items are sold for their price, less what was taken off', async () => {
    // The item is in 'Hot', so asking for category 1 has to reach the categories below it.
    const { rows } = await read(`summaries/item-sales?store_id=1&from=${TODAY}&to=${TODAY}&category=1`);
    assert.equal(rows.length, 1);
    const { name, sales, discount, net_sales, cogs, margin } = rows[0];
    // The price before the discount is 90,000 + 10,000. The margin is 70,000 of 90,000, rounded to
    // 77.8 percent.
    assert.deepEqual([name, sales, discount, net_sales, cogs, margin], ['=1+1', 100_000, 10_000, 90_000, 20_000, 77.8]);
    const categories = await read(`summaries/category-sales?store_id=1&from=${TODAY}T00:00&to=${TODAY}T23:59`);
    assert.deepEqual([categories.rows[0].name, categories.rows[0].children[0].name], ['Drinks', 'Hot']);
  });

  test('a category has all that was sold below it, here and beside other outlets', async () => {
    // With hours in it the range goes by the clock, not the business day, so it finds order 5
    // under the 20th although that sale belongs to the 19th.
    const evening = `store_id=1&from=${TODAY}T01:00&to=${TODAY}T02:00`;
    const { rows, totals } = await read(`summaries/category-sales?${evening}`);
    const [drinks, ...others] = rows;
    // The only item sold is in 'Strong', two levels below 'Drinks', and its 7000 must still arrive
    // at the top. No second top row may appear beside it.
    assert.deepEqual(
      [drinks.name, drinks.net_sales, drinks.children[0].name, others.length],
      ['Drinks', 7000, 'Hot', 0],
    );
    const outlet = (await read(`summaries/item-sales?${evening}`)).totals;
    // Gifts have a summary of their own.
    assert.equal(totals.quantity, outlet.quantity);
    // The last two searches are "%_r" and "r%" once decoded. The first stands in "100%_Robusta"
    // apart from the case; the second stands nowhere, but would match if "%" were a wildcard.
    for (const [filter, count] of [
      ['category=1', 1],
      ['category=1&subcategory=2', 1],
      ['category=1&subcategory=3', 1],
      ['search=%25_r', 1],
      ['search=r%25', 0],
    ] as const)
      for (const report of ['summaries/item-sales', 'workspace/multi-outlet/items']) {
        const found = await read(`${report}?${evening}&${filter}`);
        assert.equal(found.total_rows, count, `${report} ${filter}`);
        if (count) assert.equal(found.totals.quantity, outlet.quantity);
      }
  });

  test('a workbook has the parts of a category and the totals, as the screen does', async () => {
    const address = `/api/reports/summaries/category-sales/export?store_id=1&from=${YESTERDAY}&to=${TODAY}&lang=id`;
    const file = await routes.request(address, { headers: { Cookie: cookies.owner! } });
    const [sheet] = await readWorkbook(Buffer.from(await file.arrayBuffer()));
    // The header row is skipped and the fifth column is the net amount. 'Hot' has the full 90,000
    // + 7000, as what 'Strong' sold is counted in it, and the total doesn't add the part to its
    // parent again.
    assert.deepEqual(
      sheet!.data.slice(1).map(([name, , , , net]) => [name, net]),
      [
        ['Drinks', 97_000],
        ['Drinks › Hot', 97_000],
        ['Total', 97_000],
      ],
    );
  });

  test('a row has a document, wherever it stands by now', async () => {
    const asked = `store_id=1&from=${YESTERDAY}&to=${TODAY}`;
    const { rows } = await read(`summaries/item-sales?${asked}`);
    const key = fingerprint(rows[1]);
    // The position is wrong on purpose: `detail_row` says 0 while the key belongs to row 1. The
    // key must win.
    const { sections } = await read(`documents/sales/item-sales?${asked}&detail_row=0&row_key=${key}`);
    assert.deepEqual([sections[0].rows[0].value, rows[1].name], ['100%_Robusta', '100%_Robusta']);
    const whole = `/api/reports/documents/sales/item-sales`;
    const headers = { Cookie: cookies.owner! };
    // Here the position exists but the key fits no row. The answer must be a conflict, not the
    // document of whichever row stands there.
    const changed = await routes.request(`${whole}?${asked}&detail_row=1&row_key=1-2-3`, { headers });
    assert.equal(changed.status, 409);
    for (const address of [whole, '/api/reports/order-documents/1']) {
      const file = await routes.request(`${address}/pdf?${asked}`, { headers });
      assert.match(await file.text(), /^%PDF/);
    }
    const order = await read('order-documents/1?store_id=1');
    assert.equal(order.sections[1].rows[0].item_name, '=1+1');
  });

  test('nobody without the right to costs gets any', async () => {
    for (const kind of ['item-sales', 'category-sales', 'daily-sales', 'item-gifts']) {
      const address = `summaries/${kind}?store_id=1&from=${YESTERDAY}&to=${TODAY}&month=2026-05&sort=cogs`;
      // The owner has to see costs first, or the check on the reader would also pass for a report
      // that never had any. The reader even asks to sort by `cogs` and still gets a reply, without
      // the column.
      assert.match(JSON.stringify(await read(address)), /cogs/);
      assert.doesNotMatch(JSON.stringify(await read(address, 'reader')), /cogs|gross_profit|margin/);
    }
  });

  test('a waiter reads the orders, and no report tells how to reach a member without the right to members', async () => {
    const range = `store_id=1&from=${YESTERDAY}&to=${TODAY}`;
    for (const report of ['history', 'cancelled']) await read(`operations/order/${report}?${range}`, 'waiter');
    await read('order-documents/1', 'waiter');
    const address = `operations/transaction/detail?${range}&phone=55`;
    const own = await read(address);
    // Both rows are payments of order 1, cash and QRIS, the only order with a member.
    assert.deepEqual([own.rows[0].phone, own.total_rows], ['0812-55', 2]);
    const theirs = await read(address, 'reader');
    // For the reader the phone filter must not narrow the result: the number of rows alone would
    // tell whether some member's phone contains the digits.
    assert.ok(theirs.total_rows > 2);
    assert.doesNotMatch(JSON.stringify(theirs), /phone|email|0812/);
  });

  test('each summary can be read', async () => {
    // Goes through the list itself, so a summary added there is covered too. The query carries
    // year, month and range at once, so that each finds the period it goes by; `read` checks the
    // status.
    for (const { path } of salesSummaries)
      await read(`${path.replace('/api/reports/', '')}?store_id=1&year=2026&month=2026-05&from=${TODAY}&to=${TODAY}`);
  });
});
