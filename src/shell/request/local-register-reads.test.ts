/*
 * Checks how reads of orders and shift summaries are answered from the device's database. The
 * doubles record the request that reaches the database and return a prepared reply, so a test can
 * compare both what was asked and what came back. For a shift, the reply is completed with
 * bookkeeping entries and top-ups from the offline data, and the fixtures sit around a shift from
 * 100 to 200 so that its bounds and its operator matter.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { ShiftSummary } from '../../shared/records';
import { connectDoubles, offline } from '../../subsystems';
import { state } from '../state';
import { apiRequest } from './api-request';
import { readLocalRegister } from './local-register-reads';

describe("reads of the device's register database", () => {
  usePage();
  let asked: object | undefined;
  let reply: object;
  // For operator 3 the incomes of 0.1 and 0.2 and the first expenditure count. The next belongs to
  // staff 4, and the one at 200 falls on the end, which is excluded.
  const entries = [
    { entry_type: 'income', amount: 0.1, occurred_at: 100, payment_method_type: 'cash' },
    { entry_type: 'income', amount: 0.2, create_time: 199, payment_method: 'card' },
    { entry_type: 'expenditure', amount: 30, staff_id: 3, create_time: 150 },
    { entry_type: 'expenditure', amount: 30, staff_id: 4, create_time: 150 },
    { entry_type: 'expenditure', amount: 30, occurred_at: 200 },
    // Booked here, and dated noon by the service.
    { entry_type: 'expenditure', amount: 5, occurred_at: 99, source: 'pos', memo: 'Gas' },
  ];

  // The first two lie within the shift, but only the cash one adds to cash_topups; the third is
  // from 99, before the start.
  const topup = { transaction_type: 'topup', amount: 50, balance_after: 50, created_by: 3 };
  const topups = [
    { ...topup, paid_amount: 50, tender_method: 'cash', create_time: 150 },
    { ...topup, paid_amount: 50, tender_method: 'card', create_time: 150 },
    { ...topup, paid_amount: 50, tender_method: 'cash', create_time: 99 },
  ];

  beforeEach(() => {
    state.boot = sessionOf({ permissions: { sales_totals: { read: false } } });
    state.storeId = 7;
    connectDoubles({
      offline: {
        bookedHere: () => ({ topups, entries: [] }),
        // Gives the gas expense its booking time of 199. By its own occurred_at of 99 it would
        // fall before the shift.
        withBookedTimes: rows => rows.map(row => (row.memo === 'Gas' ? { ...row, create_time: 199 } : row)),
        // Lies between whole seconds; the summary is nevertheless requested up to 200.
        trustedClockNow: () => 199.5,
        offlineReadResponse: () => undefined,
        offlineData: () => ({ offlineViews: { bookkeeping: { entries } } }) as never,
        readInteractiveLocalPosData: async <Reply>(request: object) => {
          asked = request;
          return reply as Reply;
        },
      },
    });
  });
  afterEach(() => {
    Object.assign(state, { boot: null, storeId: null });
  });
  const read = (url: string) => readLocalRegister(apiRequest(url, {}));

  test('ask for what the address says', async () => {
    reply = { data: [] };
    assert.deepEqual(await read('/api/orders?page_size=8&q=teh+tarik'), { body: reply });
    // The plus sign is decoded to a space, while timezone and openOnly are added without being in
    // the address.
    const query = { page_size: '8', q: 'teh tarik', timezone: 'Asia/Jakarta', openOnly: true };
    assert.deepEqual(asked, { action: 'history', query });
    assert.equal(await read('/api/orders/-12'), undefined);
    assert.deepEqual(asked, { action: 'order', id: '-12' });
    // Cleared so that the check below can show that an address with store_id never reaches the
    // database.
    asked = undefined;
    assert.equal(await read('/api/orders?store_id=7'), undefined);
    assert.equal(asked, undefined);
  });

  test("a shift's summary gains what else went through the operator's drawer", async () => {
    // Other income grows from 1 to 1.3 by both entries, but its cash part only to 1.1, as 0.2 was
    // paid by card. Expenses are 30 plus 5 for gas.
    reply = { data: { start_time: 100, end_time: 200, other_income: 1, cash_other_income: 1 } };
    const summary = await read('/api/register-shift-summary?start_time=100');
    assert.deepEqual(asked, { action: 'shift-summary', start: 100, end: 200, operatorId: 3 });
    assert.deepEqual(summary?.body, {
      data: {
        start_time: 100,
        end_time: 200,
        other_income: 1.3,
        cash_other_income: 1.1,
        other_expenses: 35,
        cash_other_expenses: 35,
        cash_topups: 50,
      },
    });
  });

  test('and goes on from what the service said when the database was made', async () => {
    const shiftBefore = { start_time: 100, end_time: 160, collected_total: 40, cash_revenue: 40, other_expenses: 30 };
    // Keeps the doubles set up before the test and replaces only the offline data, which now
    // carries an earlier part of the shift.
    connectDoubles({
      offline: {
        ...offline,
        offlineData: () => ({ offlineViews: { bookkeeping: { entries }, shiftBefore } }) as never,
      },
    });
    // The database covers 160 to 200 only. Added to the earlier part, 40 and 2 make 42, and
    // expenses are 30 from before plus 5 for gas at 199.
    reply = { data: { start_time: 160, end_time: 200, collected_total: 2, cash_revenue: 2, other_expenses: 0 } };
    const { body } = (await read('/api/register-shift-summary?start_time=100')) as { body: { data: ShiftSummary } };
    assert.deepEqual(asked, { action: 'shift-summary', start: 160, end: 200, operatorId: 3 });
    const { start_time, end_time, collected_total, cash_revenue, other_expenses } = body.data;
    // The expense of 150 is in the first part already.
    assert.deepEqual([start_time, end_time, collected_total, cash_revenue, other_expenses], [100, 200, 42, 42, 35]);
  });

  test('which it lists and counts in the result, too', async () => {
    const details = { items: [], topups: [], bookkeeping: [] };
    reply = { data: { start_time: 100, end_time: 200, net_operating_result: 500, details } };
    const summary = (await read('/api/register-shift-summary?start_time=100')) as { body: { data: ShiftSummary } };
    const { net_operating_result, details: listed } = summary.body.data;
    // Income of 0.3 is added and expenses of 35 are taken off, giving 465.3.
    assert.equal(net_operating_result, 500 + 0.3 - 35);
    const kinds = listed!.bookkeeping!.map(({ entry_type, payment_method_key, amount }) => {
      return `${entry_type} ${payment_method_key} ${amount}`;
    });
    // Entries are summed by kind and payment method, so 30 and 5 become one line. Those that name
    // no method count as cash.
    assert.deepEqual(kinds, ['income cash 0.1', 'income card 0.2', 'expenditure cash 35']);
    // Card top-ups are listed too, although they stay out of the cash sum.
    assert.deepEqual(
      listed!.topups!.map(({ tender_method }) => tender_method),
      ['cash', 'card'],
    );
  });
});
