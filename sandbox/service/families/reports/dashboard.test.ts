/*
 * Drives the dashboard, order, receivable and report routes over one in-memory service, filled
 * with the demo business and two outlets added to it. Setup signs in the first demo user, and the
 * helpers send requests with that session's cookie. The tests share the stored data: the first two
 * work in outlet 90, where the first needs an outlet without sales and the second compares with a
 * figure it reads beforehand. The third has outlet 91 to itself. Where a sale must lie in the
 * past, its stored times are moved back through the records, because the routes work with the
 * present.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type {
  DashboardData,
  FinanceReport,
  Order,
  PaymentReport,
  SalesReport,
  SalesSettings,
} from '../../../../src/shared/records';
import type { ReportTable } from '../../../../src/shared/reports/report-reply';
import type { DataOf } from '../../../../src/shared/requests/module-request';
import { wallClock } from '../../../../src/shared/time/wall-clock';
import { errorReply, serviceRoutes } from '../../create-service';
import { demoBusiness } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { paymentMethods, salesRules } from '../../outlet-defaults';
import { newRoutes, type Routes, type Service } from '../../service';

/**
 * Taking this from now gives the same clock time on the day before, as Jakarta has no daylight
 * saving.
 */
const DAY = 86_400_000;
/** New ones, which have sold nothing yet. */
const [OUTLET, OTHER] = [90, 91];

let service: Service;
let routes: Routes;
let close: () => void;
let Cookie: string;

before(async () => {
  const business = demoBusiness();
  // The outlets and their settings join the data before the service opens, so that they are there
  // from its start.
  for (const id of [OUTLET, OTHER]) {
    business.stores.push({ id, company_id: business.companies[0]!.id, name: `Branch ${id}`, timezone: 'Asia/Jakarta' });
    const settings = { id, store_id: id };
    business.tables['payment-methods']!.push({ ...settings, methods: paymentMethods });
    business.tables['sales-settings']!.push({ ...settings, rules: salesRules });
  }
  ({ service, close } = await openService(':memory:', business));
  routes = newRoutes().route('/', serviceRoutes(service));
  // Errors thrown in a route become JSON replies here, which is where ask finds their message.
  routes.onError(errorReply);
  Cookie = `kuvo_session=${service.accounts.signIn(service.accounts.find(business.users[0]!.email)!, null)}`;
});
after(() => close());

/**
 * Throws when the reply carries an error, so that a refused step stops the test there instead of
 * showing up later as a wrong sum. Without a body, nothing is spread into the request.
 */
async function ask<Data>(method: string, path: string, body?: object): Promise<Data> {
  const reply = await routes.request(path, {
    method,
    headers: { Cookie },
    ...(body && { body: JSON.stringify(body) }),
  });
  const { data, error } = (await reply.json()) as { data: Data; error?: { message: string } };
  if (error) throw new Error(error.message);
  return data;
}
/**
 * A single custom line with its own price, so that a test can choose the total without needing an
 * item on the menu.
 */
const bill = (price: number, store_id = OUTLET) =>
  ask<Order>('POST', '/api/orders', {
    store_id,
    channel: 'dine_in',
    lines: [{ custom_item: { name: 'Cake' }, unit_price_override: price, quantity: 1, toppings: [] }],
  });
/**
 * Pays the whole total in one go, which closes the bill. Part payments are posted by hand in the
 * last test.
 */
const pay = (order: Order, method_key: string) =>
  ask<Order>('POST', `/api/orders/${order.id}/payments`, { method_key, amount: order.grand_total });
/**
 * Passing undefined as the range still gives the day up to now, which lets a caller name another
 * outlet only.
 */
const dashboard = (range = 'through_now=1', store_id = OUTLET) =>
  ask<DashboardData>('GET', `/api/dashboard?store_id=${store_id}&${range}`);

test('the day of a sale keeps it, and the day of its refund loses it', async () => {
  const first = await dashboard();
  // The sums further down are absolute, so they hold only if the outlet starts from zero.
  assert.deepEqual([first.metrics!.sales, first.payment_breakdown, first.top_items], [0, [], []]);

  const old = await pay(await bill(40_000), 'cash');
  const [payment] = old.payments;
  const then = Date.now() - DAY;
  // All three times move together: the bill and its payment have to lie on the same past day, or
  // the sale and its money would be counted apart.
  service.records.change('orders', service.records.get('orders', old.id)!, {
    create_time: then,
    closed_time: then,
    payments: [{ ...payment, paid_time: then }],
  });
  await pay(await bill(90_000), 'cash');
  // Never paid and then cancelled, so it adds 1 to the cancelled bills and nothing to sales,
  // receipts or the order count.
  const unwanted = service.records.get('orders', (await bill(10_000)).id)!;
  service.records.change('orders', unwanted, { status: 'cancelled', closed_time: Date.now() });
  // The payment was made yesterday, but its refund happens now and so weighs on today.
  await ask('POST', `/api/payments/${payment!.id}/refund`, {});

  const { metrics, trend, channel_breakdown } = await dashboard();
  const { sales, receipts, order_count, cancelled_count } = metrics!;
  // Sales and receipts are 90_000 of today less the 40_000 that went back. The order count is 1,
  // for the bill of 90_000.
  assert.deepEqual([sales, receipts, order_count, cancelled_count], [50_000, 50_000, 1, 1]);
  assert.equal(trend.at(-1)!.revenue, 50_000);
  assert.deepEqual(channel_breakdown, [{ label: 'dine_in', value: 50_000 }]);
  // The day is read from the clock of the outlet, since the date in UTC can be another one.
  const yesterday = wallClock(then, 'Asia/Jakarta').slice(0, 10);
  const before = await dashboard(`start_local=${yesterday}T00:00&end_local=${yesterday}T23:59`);
  // Yesterday keeps its 40_000 and its one order, although the money has gone back since.
  assert.deepEqual([before.metrics!.sales, before.metrics!.order_count], [40_000, 1]);

  // The refund opened the bill again, so it can be paid a second time. Today goes from 50_000 back
  // to 90_000.
  await pay(await ask<Order>('GET', `/api/orders/${old.id}`), 'debit_card');
  const { metrics: now, payment_breakdown, top_items } = await dashboard();
  assert.deepEqual([now!.sales, now!.receipts], [90_000, 90_000]);
  const repaid = await dashboard(`start_local=${yesterday}T00:00&end_local=${yesterday}T23:59`);
  const revenues = [top_items, repaid.top_items].map(items => items.map(({ revenue }) => revenue));
  // Paying again brings money today but sells no second cake: today lists 90_000 alone, and 40_000
  // stays with yesterday.
  assert.deepEqual(revenues, [[90_000], [40_000]], 'dishes stay on the day of their sale, too');
  const { last_settlement } = await ask<SalesSettings>('GET', `/api/sales-settings?store_id=${OUTLET}`);
  assert.deepEqual([last_settlement!.order_count, last_settlement!.grand_total], [1, 40_000]);
  // Cash is 90_000 less the refunded 40_000, and the card has the new 40_000. Together they make
  // up the 90_000 of receipts.
  assert.deepEqual(
    payment_breakdown.map(({ label, receipts }) => [label, receipts]),
    [
      ['Cash', 50_000],
      ['Debit Card', 40_000],
    ],
  );
});

test('a bill that is cancelled later gives its cost back on that day', async () => {
  const costs = async () => (await dashboard()).metrics!.cost_of_sales!;
  // The test before left bills in this outlet, so costs are compared with this figure and not with
  // zero.
  const known = await costs();
  const { id, payments } = await pay(await bill(40_000), 'cash');
  const [now, then] = [Date.now(), Date.now() - DAY];
  const change = (fields: Record<string, unknown>) =>
    service.records.change('orders', service.records.get('orders', id)!, fields);
  const paid = { ...payments[0]!, paid_time: then, sold_time: then };
  // Moves the sale and its cost of 15_000 to yesterday, which must leave today's cost as it was.
  change({ create_time: then, closed_time: then, cogs_total: 15_000, payments: [paid] });
  assert.equal(await costs(), known);
  // The payment keeps its paid time of yesterday and gets a refund time of now, so the two events
  // fall on different days.
  change({ status: 'cancelled', closed_time: now, payments: [{ ...paid, status: 'refunded', refunded_time: now }] });
  // The cost comes off on the day of the cancelling, even though that day never had it.
  assert.equal(await costs(), known - 15_000);
});

test('what is put on account is received when the customer repays it, on every screen', async () => {
  const account = { store_id: OTHER, name: 'Toko Melati', account_type: 'business' };
  await ask('POST', '/api/receivables', account);
  const { accounts } = await ask<DataOf<'GET /api/receivables'>>('GET', `/api/receivables?store_id=${OTHER}`);
  // Looked up by name, as the reply to the creation isn't used.
  const receivable_account_id = accounts.find(({ name }) => name === account.name)!.id;
  const { id } = await bill(90_000, OTHER);
  // The bill of 90_000 is split: 50_000 comes in as cash, and 40_000 is only promised.
  await ask('POST', `/api/orders/${id}/payments`, { method_key: 'cash', amount: 50_000 });
  await ask('POST', `/api/orders/${id}/payments`, { method_key: 'credit', amount: 40_000, receivable_account_id });
  const repayments = `/api/receivables/${receivable_account_id}/repayments`;
  for (const amount of [15_000, 5000])
    await ask('POST', repayments, { amount, payment_method_key: 'transfer', repayer_name: 'Melati' });
  const { transactions } = await ask<DataOf<'GET /api/receivables/{id}'>>(
    'GET',
    `/api/receivables/${receivable_account_id}`,
  );
  // The amounts differ, so 5000 is enough to find the repayment that is to be reversed.
  const wrong = transactions!.find(({ amount }) => amount === 5000)!;
  await ask('POST', `${repayments}/${wrong.id}/reverse`, { reason: 'Wrong customer' });

  const { receipts, excluded_receipts } = (await dashboard(undefined, OTHER)).metrics!;
  // Receipts are 50_000 in cash and the 15_000 that still stands of the repayments. The 40_000 on
  // account is kept apart, or it would count twice once repaid.
  assert.deepEqual([receipts, excluded_receipts], [65_000, 40_000]);
  const today = wallClock(Date.now(), 'Asia/Jakarta').slice(0, 10);
  const report = <Data>(path: string, period: string) =>
    ask<Data>('GET', `/api/reports/${path}?store_id=${OTHER}&${period}`);
  const { rows } = await report<ReportTable>('operations/transaction/summary', `from=${today}&to=${today}`);
  assert.deepEqual(
    rows.map(({ method_name, receipt_type, net_amount }) => [method_name, receipt_type, net_amount]),
    [
      ['Cash', 'Receipts', 50_000],
      ['On Account', 'Excluded receipts', 40_000],
      ['Bank Transfer', 'Receipts', 15_000],
    ],
  );
  const { position } = await report<FinanceReport>('finance', `period=daily&anchor=${today}`);
  const { recap } = await report<PaymentReport>('payments', `period=daily&anchor=${today}`);
  for (const period of ['daily', 'monthly']) {
    // A day is asked for by its full date, a month by its first seven characters.
    const anchor = today.slice(0, period === 'daily' ? 10 : 7);
    const address = `/api/reports/sales?store_id=${OTHER}&period=${period}&anchor=${anchor}`;
    const { summary, trend } = await ask<SalesReport>('GET', address);
    // The points of the chart have to add up to the total above it.
    const drawn = trend.reduce((sum, { collected }) => sum + collected, 0);
    assert.deepEqual([summary.collected_total, drawn], [65_000, 65_000]);
    // The outlet took money on one day only, so its month has a single point.
    if (period === 'monthly') assert.equal(trend.length, 1);
  }
  // With no top-ups and nothing paid by member card, what came from outside equals what was
  // collected.
  for (const [collected, external] of [
    [position.collections, position.external_collections_including_topups],
    [recap.net_collected, recap.external_collections_including_topups],
  ])
    assert.deepEqual([collected, external], [65_000, 65_000]);
});
