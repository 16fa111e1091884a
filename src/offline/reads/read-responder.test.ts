/*
 * Runs the read responder against register data built by the test helpers. Before a test, shared
 * `state` gets a session, store 7 and fresh saved data, and doubles stand in for the ticket and
 * reports subsystems. A test then changes the saved orders, views or permissions in place, reads
 * an address and compares the answer. Expected totals are worked out by hand from a few orders,
 * payments and entries, so a change in the counting rules shows up here as a wrong number.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import type {
  BookkeepingEntry,
  BookkeepingLedger,
  Coupon,
  MemberWallet,
  OfflineViews,
  Payment,
  Permissions,
  SalesReport,
  ShiftSummary,
} from '../../shared/records';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { noteEntry } from '../copy/booked-here';
import { offlineReadResponse } from './read-responder';

/**
 * With `data` typed as `never`, a test can assign it to whatever record type it expects without a
 * cast. An answer of undefined passes through unchanged, so tests can check for that too.
 */
const read = (url: string) => offlineReadResponse(url) as Record<string, unknown> & { data: never };

describe('reads without the service', () => {
  usePage();
  // The double below reads this variable when it is called, so a test can close the reports
  // halfway through.
  let mayRead = true;
  beforeEach(() => {
    mayRead = true;
    connectDoubles({
      ticket: { cashierViewAllowed: () => mayRead },
      reports: { defaultReportAnchor: () => '2026-03-07' },
    });
    // Tests alter these records in place, so they are built anew before each one.
    Object.assign(state, { boot: sessionOf(), storeId: 7, posData: registerData() });
  });
  afterEach(() => {
    Object.assign(state, { boot: null, storeId: null, posData: null });
  });
  // Replaces whole views by key and leaves the other saved views alone. It needs the data that
  // `beforeEach` has set.
  const views = (more: OfflineViews) => Object.assign(state.posData!.offlineViews!, more);

  test('are answered in the form of the service, as far as the device knows', () => {
    const { posData: data } = state;
    // Undefined stands for an address that gets no answer: an order or combo that isn't saved, a
    // path without a pattern, or a URL that can't be parsed. `constructor` fits the pattern for
    // resource names but is inherited rather than an own key of the data, so it must stay
    // unanswered.
    const answers: [url: string, answer: unknown][] = [
      ['/api/bootstrap', state.boot],
      ['/api/orders?store_id=7', { data: data!.orders }],
      ['/api/orders/101', { data: data!.orders[0] }],
      ['/api/orders/102', undefined],
      [
        '/api/pos-tables?store_id=7',
        { data: { tables: data!.tables, table_groups: data!.tableGroups, table_count: 2 } },
      ],
      ['/api/catalog/item-fees', { data: [] }],
      ['/api/menu-access?channel=dine_in', { data: [1, 2] }],
      ['/api/temporary-guest-qr/config', { data: { ...NO_CODES, recent: [] } }],
      ['/api/receipt-profile', { data: { layout: {}, printer: {}, print_rules: { auto_void_bill: true } } }],
      ['/api/branding', { data: { company: null, store: null } }],
      ['/api/combos/3/fees', { data: [{ id: 21 }] }],
      ['/api/reservation-availability?store_id=7', undefined],
      ['/api/combos/4/fees', undefined],
      ['/api/resources/table-groups', { data: data!.tableGroups }],
      ['/api/resources/vouchers', undefined],
      ['/api/resources/constructor', undefined],
      ['/api/resources/items/1', undefined],
      ['/api/users', undefined],
      ['http://[', undefined],
    ];
    for (const [url, answer] of answers) assert.deepEqual(read(url), answer, url);
    state.posData = null;
    assert.equal(read('/api/orders'), undefined);
  });

  test('show no totals to whom they are closed, with saved data or without', () => {
    // `assert.throws` compares just the properties given here, so the wording of the message may
    // change freely.
    const refused = { status: 403, code: 'SALES_TOTALS_FORBIDDEN' };
    // A permission that isn't mentioned leaves the totals open; they close on an explicit `read:
    // false`.
    for (const permissions of [{}, { sales_totals: {} }] as Permissions[]) {
      state.boot!.permissions = permissions;
      assert.ok(read('/api/register-shifts'));
    }
    state.boot!.permissions = { sales_totals: { read: false } };
    for (const url of ['/api/register-shifts?limit=5', '/api/pos/reports/sales', '/api/bookkeeping'])
      assert.throws(() => offlineReadResponse(url, true), refused, url);
    // A longer address that merely begins like a closed one must not be refused. It has no pattern
    // either, hence undefined instead of an error.
    assert.equal(read('/api/register-shifts-old'), undefined);
    // Asking for access alone gives undefined even for an address that the next line reads with
    // success.
    assert.equal(offlineReadResponse('/api/orders', true), undefined);
    assert.ok(read('/api/orders'));
    mayRead = false;
    // The role's own refusal is lifted first, so that the error can come from the report's
    // separate check, which has another code.
    state.boot!.permissions = {};
    assert.throws(() => read('/api/reports/sales'), { status: 403, code: 'POS_REPORT_ADMIN_REQUIRED' });
  });

  test('a sales report is the saved one, else counts what the device has of that day', () => {
    // This is 08:00 at +07:00. The third order, nine hours earlier, falls at 23:00 on 6 March
    // there and so belongs to another day.
    const create_time = Date.parse('2026-03-07T08:00+07:00');
    const sold = { grand_total: 100, paid_total: 60, subtotal: 90, cogs_total: 45, create_time };
    state.posData!.orders = [
      savedOrder(sold),
      savedOrder({ ...sold, id: 102, status: 'cancelled' }),
      savedOrder({ ...sold, id: 103, create_time: create_time - 9 * 3_600_000 }),
    ];
    const { range, summary } = read('/api/reports/sales').data as { range: { label: string }; summary: object };
    assert.equal(range.label, 'Saved Daily view · 2026-03-07');
    // One order is left of three: 100 ordered less 60 paid leaves 40 outstanding, and (90 - 45) /
    // 90 gives a margin of 50 percent.
    const { ordered_total, outstanding_total, order_count, gross_margin_percent } = summary as Record<string, number>;
    assert.deepEqual([ordered_total, outstanding_total, order_count, gross_margin_percent], [100, 40, 1, 50]);

    const saved: SalesReport = { ...(read('/api/reports/sales').data as SalesReport), range: { label: 'The 6th' } };
    // Reports are looked up by period and anchor together. The bare `daily` key must not serve 1
    // March, which is counted from the orders instead and comes to 0.
    views({ salesReports: { daily: saved, 'daily:2026-03-06': saved } });
    const countOn = (anchor: string): unknown => read(`/api/pos/reports/sales?period=daily&anchor=${anchor}`).data;
    assert.deepEqual(countOn('2026-03-06'), { ...saved, offline: true });
    assert.equal((countOn('2026-03-01') as SalesReport).summary.order_count, 0);
  });

  test('the books have what this tablet booked since they were saved', () => {
    const entry = { id: 30, entry_type: 'expenditure', amount: 3000, memo: 'Es batu' } as BookkeepingEntry;
    const saved = { entries: [entry], summary: { income: 0, expenditure: 3000, net: -3000 } };
    views({ bookkeeping: saved as never });
    // Entry 30 is both saved and noted, and must count once. Entry 31 is new, so spending goes
    // from 3000 to 6000. The one with the negative id doesn't show up in the books. The saved
    // ledger must still hold its single entry afterwards, since the answer is built beside it.
    noteEntry(entry);
    noteEntry({ ...entry, id: 31 });
    noteEntry({ ...entry, id: -7 });
    const { entries, summary }: BookkeepingLedger = read('/api/pos/bookkeeping').data;
    assert.deepEqual([entries.map(({ id }) => id), summary.expenditure, saved.entries.length], [[31, 30], 6000, 1]);
    // Leaves nothing in the page's storage for the tests that follow.
    localStorage.clear();
  });

  test("a shift's summary counts its operator's orders and cash", () => {
    const shift = { id: 1, store_id: 7, operator_id: 3, start_time: 1000, opening_cash: 0 };
    const entry = (more: object) => ({ id: 1, create_time: 2000, amount: 10, ...more }) as BookkeepingEntry;
    // Of these, 10 of income and 4 of expenses reach the cash figures. An entry without a payment
    // method counts as cash and `Cash` is matched in spite of its capital, while the card entry
    // stays out. So do the one that occurred at 999, before the shift began, although it was
    // created at 2000, and the one of staff member 4.
    const entries = [
      entry({ entry_type: 'income' }),
      entry({ entry_type: 'expenditure', payment_method_type: 'Cash', amount: 4 }),
      entry({ entry_type: 'income', payment_method: 'card' }),
      entry({ entry_type: 'income', occurred_at: 999 }),
      entry({ entry_type: 'income', staff_id: 4 }),
    ];
    views({ registerShifts: [shift], bookkeeping: { entries } as never });
    const paid = (method_key: string, amount: number, status = 'paid') => ({ method_key, amount, status }) as Payment;
    // Collected is 30 + 20 = 50 and cash is 30; the refunded 5 is in neither.
    const payments = [paid('cash', 30), paid('card', 20), paid('cash', 5, 'refunded')];
    state.posData!.categories = [{ id: 4, name: 'Kopi' } as never];
    const lines = [{ item_name: 'Latte', quantity: 1, unit_price: 70, line_total: 70, category_id: 4 } as never];
    state.posData!.orders = [
      savedOrder({ grand_total: 70, paid_total: 50, payments }),
      savedOrder({ status: 'completed', lines, create_time: 999, payments: [] }),
      savedOrder({ create_time: 999 }),
      savedOrder({ operator_id: 4 }),
    ];
    const summary = read('/api/register-shift-summary?operator_id=3&start_time=1000').data as Record<string, number>;
    const { summary_version: version, start_time, end_time, ordered_total, collected_total, cash_revenue } = summary;
    assert.deepEqual([version, start_time, ordered_total, collected_total, cash_revenue], [2, 1000, 70, 50, 30]);
    assert.ok(end_time! > 2000);
    assert.deepEqual(
      (summary as never as ShiftSummary).details?.categories?.map(({ name }) => name),
      ['Kopi'],
    );
    assert.deepEqual(
      [summary['cash_other_income'], summary['cash_other_expenses'], summary['order_count']],
      [10, 4, 1],
    );

    // What the service knew up to then is counted once; only what came later is added.
    const known = { summary_version: 2, start_time: 1000, end_time: 1500, cash_revenue: 500, collected_total: 500 };
    // The saved summary reaches to 1500. The payment of 30 at 1400 is already in its 500, and the
    // 7 paid at 1600 comes on top: 507, where counting both would give 537.
    views({ registerShifts: [{ ...shift, summary: known as never }], bookkeeping: { entries } as never });
    const later = { ...paid('cash', 7), paid_time: 1600 };
    const before = { ...paid('cash', 30), paid_time: 1400 };
    state.posData!.orders = [savedOrder({ payments: [before, later] })];
    const both = read('/api/register-shift-summary?operator_id=3&start_time=1000').data as Record<string, number>;
    assert.equal(both['cash_revenue'], 507);
    // Without parameters the start is 0, which fits no saved shift. The answer is still a summary
    // in the same version, with no orders.
    const { order_count, summary_version } = read('/api/register-shift-summary').data;
    assert.deepEqual([order_count, summary_version], [0, 2]);
  });

  test('of the saved coupons, those that still hold can be given to a member', () => {
    const coupon = { id: 1, name: 'Kopi', scope: 'order', active: 1, max_per_user: 2 };
    // The second coupon is switched off and the third ended at 1000, so one is left. It has no
    // `remaining_count`, so the limit of 2 per member decides what remains.
    const coupons = [coupon, { ...coupon, id: 2, active: 0 }, { ...coupon, id: 3, valid_to: 1000 }] as Coupon[];
    views({ memberPrograms: { coupons } });
    const offered = [{ id: 1, name: 'Kopi', remaining: 2, data: coupon }];
    assert.deepEqual(read('/api/members/5/gifts?store_id=7').data, { coupons: offered, claims: [] });
  });

  test("a member's wallet has the plans of each card", () => {
    const { card, plans, member, offline }: MemberWallet = read('/api/members/5/wallet').data;
    assert.deepEqual([offline, card?.id, plans.map(({ id }) => id), member.available_points], [true, 51, [65], 100]);
    // The saved card has no list of transactions. The wallet says that the history is unavailable,
    // yet still gives an empty list that a screen can go through.
    assert.deepEqual([card?.history_available, card?.transactions], [false, []]);
    assert.equal(read('/api/members/6/wallet'), undefined);
    // A member without cards still gets a wallet, unlike member 6, who isn't saved at all.
    state.posData!.members[0]!.member_cards = [];
    const empty: MemberWallet = read('/api/members/5/wallet').data;
    assert.deepEqual([empty.card, empty.plans, empty.transactions], [null, [], []]);
  });
});

/**
 * Lacks `recent`, which the expected answer adds to it.
 */
const NO_CODES = { enabled: false, default_hours: 0, allowed_hours: [0, 1, 2, 3, 4, 5, 6] };
