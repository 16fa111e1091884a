/*
 * Runs bills through awkward courses, such as merging, credit, refunds, late sending and sales at
 * night, and checks that the dashboard, shift summary, sales report, daily summary and finance
 * statement count them alike. Small helpers place and pay orders and fetch the figures through
 * requests. Since requests act at the present time, the tests move a bill into the past by
 * changing its record directly, and then ask for the figures again. Several tests compare counts
 * taken before and after a step instead of fixed numbers, so they don't depend on what was sold
 * earlier.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type {
  DashboardData,
  FinanceReport,
  Order,
  SalesReport,
  ShiftSummary,
  Store,
} from '../../../../src/shared/records';
import type { DataOf } from '../../../../src/shared/requests/module-request';
import { epochAt, wallClock } from '../../../../src/shared/time/wall-clock';
import { useNewBusiness } from '../../../../tools/testing/demo-service';
import type { OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { summaryOf } from '../../shifts';
import type { Fields } from '../../store/records';

const DAY = 86_400_000;

describe('one figure says the same on every page', () => {
  const business = useNewBusiness();
  // Fails at the request that went wrong, so that a broken step of the preparation doesn't show up
  // later as a wrong figure.
  const ask = async <Data>(request: string, body?: object): Promise<Data> => {
    const { data, error } = await business.ask(request, body);
    assert.ok(!error, `${request}: ${JSON.stringify(error)}`);
    return data;
  };
  // The date in the outlet's time zone, whatever the machine's is: at 20:00 UTC it is already
  // 03:00 of the next day in Jakarta.
  const day = (time: number) => wallClock(time, 'Asia/Jakarta').slice(0, 10);
  // One piece without toppings, so the tests can expect the price itself as the bill's total.
  const line = (price: number) => ({
    custom_item: { name: 'Cake' },
    unit_price_override: price,
    quantity: 1,
    toppings: [],
  });
  const place = (price: number, more: object = {}) =>
    ask<Order>('POST /api/orders', { store_id: 1, channel: 'dine_in', lines: [line(price)], ...more });
  // Pays what the given order says is outstanding. After a merge, a refund or a part payment the
  // order must be fetched again first, or the amount is out of date.
  const pay = ({ id, outstanding }: Order) =>
    ask<Order>(`POST /api/orders/${id}/payments`, { method_key: 'cash', amount: outstanding });
  // Covers whole calendar days, by default a single one.
  const dashboard = async (from: number, to = from) => {
    const range = `start_local=${day(from)}T00:00&end_local=${day(to)}T23:59`;
    return (await ask<DashboardData>(`GET /api/dashboard?store_id=1&${range}`)).metrics!;
  };
  // The summary comes by the month, and the row of the day is picked from it. A day without paid
  // or cancelled bills has no row, so ask only for days that have one.
  const dailyReport = async (time: number) => {
    const month = day(time).slice(0, 7);
    const found = await ask<{ rows: Fields[] }>(`GET /api/reports/summaries/daily-sales?store_id=1&month=${month}`);
    return found.rows.find(({ period }) => period === day(time))!;
  };
  // Reaches from twelve hours ago to a millisecond past now, so that what was made in this very
  // millisecond lies before its end.
  const shift = (): ShiftSummary =>
    summaryOf(business.service, 1, { operatorId: 1, start: Date.now() - DAY / 2, end: Date.now() + 1 });

  test('merged bills are neither sold nor cancelled twice, and debts that are repaid lie in the drawer', async () => {
    const [one, other] = [await place(30_000), await place(20_000)];
    await ask(`POST /api/orders/${one.id}/merge`, {
      source_order_id: other.id,
      expected_source_update_time: other.update_time,
      expected_target_update_time: one.update_time,
    });
    // Fetched anew because `one` still has the 30,000 from before the merge; the bill now stands
    // at 50,000.
    await pay(await ask<Order>(`GET /api/orders/${one.id}`));
    const account = { store_id: 1, name: 'Toko Melati', account_type: 'business' };
    await ask('POST /api/receivables', account);
    const { accounts } = await ask<DataOf<'GET /api/receivables'>>('GET /api/receivables?store_id=1');
    const { id } = accounts.find(({ name }) => name === account.name)!;
    const owed = await place(40_000);
    const credit = { method_key: 'credit', amount: 40_000, receivable_account_id: id };
    // Credit settles the whole bill of 40,000 without any cash; the repayment below then brings in
    // 15,000 of it.
    await ask(`POST /api/orders/${owed.id}/payments`, credit);
    await ask(`POST /api/receivables/${id}/repayments`, { amount: 15_000, payment_method_key: 'cash' });

    const { cancelled_count, sales, order_count } = await dashboard(Date.now());
    // The merged 50,000 and the 40,000 on account make 90,000 from two bills. The bill that was
    // merged into the other counts neither as a third sale nor as cancelled.
    assert.deepEqual([sales, order_count, cancelled_count], [90_000, 2, 0]);
    const { cancelled_order_count, cancelled_quantity, cash_revenue, closed_total } = shift();
    // The drawer holds 50,000 from the merged bill and 15,000 repaid, so 65,000, while the closed
    // bills come to 90,000.
    assert.deepEqual([cancelled_order_count, cancelled_quantity, cash_revenue, closed_total], [0, 0, 65_000, 90_000]);
    const sold = await ask<SalesReport>(`GET /api/reports/sales?store_id=1&period=daily&anchor=${day(Date.now())}`);
    const settled = sold.orders.find(order => order.order_number === owed.order_number);
    assert.equal(settled!.payment_methods, 'credit', 'who pays later has not left it unpaid');
    const range = `store_id=1&from=${day(Date.now())}T00:00&to=${day(Date.now())}T23:59`;
    const list = await ask<{ total_rows: number }>(`GET /api/reports/operations/order/cancelled?${range}`);
    assert.equal(list.total_rows, 0);
  });

  test('money is listed under who took it, whoever opened the bill', async () => {
    const { records } = business.service;
    const bill = await place(10_000);
    // Changes the bill's staff directly, so that it differs from whoever takes the payment and
    // gives it back through the requests below.
    records.change('orders', records.get('orders', bill.id)!, { staff_name: 'Dewi', assigned_staff_id: 99 });
    const paid = await pay(await ask<Order>(`GET /api/orders/${bill.id}`));
    await ask(`POST /api/payments/${paid.payments[0]!.id}/refund`, {});
    const range = `from=${day(Date.now())}T00:00&to=${day(Date.now())}T23:59&order_number=${bill.order_number}`;
    const { rows } = await ask<{ rows: Fields[] }>(
      `GET /api/reports/operations/transaction/detail?store_id=1&${range}`,
    );
    // Sorted, so that the test doesn't depend on the order in which the rows are listed.
    assert.deepEqual(rows.map(({ type, staff_name }) => `${type}: ${staff_name}`).sort(), [
      'Payments: Ani Lestari',
      'Refunds: Ani Lestari',
    ]);
  });

  test('what a tablet sold without a network counts on the day of the sale, also in what the tax in prices leaves', async () => {
    const yesterday = Date.now() - DAY;
    // The order is sent now but was captured yesterday, and its number has to carry yesterday's
    // date.
    const sent = await place(64_000, {
      _offline: { client_id: 'evening-1', device_id: 'tablet-1', captured_at: yesterday },
    });
    assert.match(sent.order_number, new RegExp(`-${day(yesterday).replaceAll('-', '')}-`));
    const { records } = business.service;
    const paid = await pay(sent);
    // The payment was made through a request and so bears today's time; it and the closing are
    // moved to yesterday, to make the whole sale one of that day.
    const payments = paid.payments.map(payment => ({ ...payment, paid_time: yesterday }));
    records.change('orders', records.get('orders', paid.id)!, { closed_time: yesterday, payments });
    assert.equal((await dashboard(yesterday)).sales, 64_000);
    assert.equal((await dailyReport(yesterday))['net_sales'], 64_000);

    const finance = `GET /api/reports/finance?store_id=1&period=daily&anchor=${day(yesterday)}`;
    assert.equal((await ask<FinanceReport>(finance)).statement.customer_billings, 64_000);

    // Given back today, and paid anew: the bill and its cost stay where they were.
    const days = async () => [await dashboard(yesterday), await dashboard(Date.now())];
    const counts = async () => (await days()).map(({ order_count }) => Number(order_count));
    const [first, second] = await counts();
    await ask(`POST /api/payments/${paid.payments[0]!.id}/refund`, {});
    await pay(await ask<Order>(`GET /api/orders/${paid.id}`));
    // The refund falls on a later day than the sale, so paying anew restores the old sale and
    // neither day's count changes.
    assert.deepEqual(await counts(), [first, second]);
    assert.equal((await ask<FinanceReport>(finance)).statement.customer_billings, 64_000);
    const whole = await dashboard(yesterday, Date.now());
    // Asked for as one range, the two days give the sum of both, so the bill is neither lost nor
    // counted twice between them.
    assert.equal(Number(whole.order_count), first! + second!);
  });

  test('a bill that was given back on the day of its payment is sold on the day when it is paid anew', async () => {
    const yesterday = Date.now() - DAY;
    const { records } = business.service;
    const counts = async () =>
      [await dashboard(yesterday), await dashboard(Date.now())].map(({ order_count }) => order_count);
    const [first, second] = await counts();
    const paid = await pay(await place(7_000));
    await ask(`POST /api/payments/${paid.payments[0]!.id}/refund`, {});
    // Read after the refund, so that the copied payments already carry it and only their times
    // need to change.
    const open = records.get('orders', paid.id) as OrderRow;
    // Paid and given back a millisecond apart, both yesterday: within one day the two cancel each
    // other out.
    const payments = open.payments.map(payment => ({
      ...payment,
      paid_time: yesterday,
      sold_time: yesterday,
      refunded_time: yesterday + 1,
    }));
    records.change('orders', open, { payments, create_time: yesterday, business_date: day(yesterday) });
    // Neither day has gained a sale, although the order now lies on yesterday.
    assert.deepEqual(await counts(), [first, second]);
    await pay(await ask<Order>(`GET /api/orders/${paid.id}`));
    // The new payment makes it a sale of today, unlike in the test above, where the refund came on
    // a later day than the sale.
    assert.deepEqual(await counts(), [first, Number(second) + 1]);
  });

  test('a bill that is open again, as a part of its payments was given back, is not counted until it is paid', async () => {
    const counts = async () => (await dashboard(Date.now())).order_count;
    const before = Number(await counts());
    const { id } = await place(9000);
    // Pays 4,000 of 9,000, so that `pay` adds the other 5,000 and the bill has two payments, of
    // which one can be given back.
    await ask(`POST /api/orders/${id}/payments`, { method_key: 'cash', amount: 4000 });
    const { payments } = await pay(await ask<Order>(`GET /api/orders/${id}`));
    assert.equal(await counts(), before + 1);
    await ask(`POST /api/payments/${payments[0]!.id}/refund`, {});
    // With one of the payments returned the bill is open again, so it leaves the count until the
    // rest is paid.
    assert.equal(await counts(), before);
    await pay(await ask<Order>(`GET /api/orders/${id}`));
    assert.equal(await counts(), before + 1);
  });

  test('a bill that is given back after midnight, in the night of its sale, was no sale', async () => {
    const { records } = business.service;
    const outlet = records.get<Store & Row>('stores', 1)!;
    const { daily_closing_time = '' } = outlet;
    // The business day now lasts until four in the morning, so that a refund after midnight still
    // belongs to the evening before.
    records.change('stores', outlet, { daily_closing_time: '04:00' });
    // Three days back, so that the night is over whatever the time is when the test runs.
    const night = day(Date.now() - 3 * DAY);
    const count = async () => {
      // Begins and ends at the closing time, so the range is made of whole business days.
      const range = `start_local=${night}T04:00&end_local=${day(Date.now())}T03:59`;
      return (await ask<DashboardData>(`GET /api/dashboard?store_id=1&${range}`)).metrics!.order_count;
    };
    const before = await count();
    const { id } = await pay(await place(7_000));
    const paid = records.get('orders', id) as OrderRow;
    const sold_time = epochAt(`${night}T23:30`, 'Asia/Jakarta');
    // An hour after 23:30 is 00:30: the next calendar day, but the same business day, as it closes
    // at 04:00.
    const refunded_time = sold_time + DAY / 24;
    const payments = paid.payments.map(row => ({
      ...row,
      status: 'refunded' as const,
      paid_time: sold_time,
      sold_time,
      refunded_time,
    }));
    // Payments, status and times change together, as a bill that was returned whole would have
    // them.
    records.change('orders', paid, {
      payments,
      status: 'cancelled',
      create_time: sold_time,
      closed_time: refunded_time,
    });
    assert.equal(await count(), before);
    // Puts the outlet's closing time back, so that the change doesn't outlast this test.
    records.change('stores', outlet, { daily_closing_time });
  });
});
