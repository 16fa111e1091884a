/*
 * Tests the shift report from its figures to the screen, the printed lines and their layout, along
 * with the snapshot that printing relies on and the payments rebuilt for older devices. The tests
 * share one small shift and one summary and spread their changes over copies, so none affects
 * another. Most expectations are whole texts or rows, which fixes wording and order as well as
 * amounts.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Order, RegisterShift, ShiftPayment, ShiftSummary } from '../../../shared/records';
import type { AppState } from '../../../shell/state-fields';
import { layoutLines, previewSvg } from './receipt-rows';
import { rowTexts } from './report-texts';
import { legacyPaymentSummary } from './shift-legacy-payments';
import { paymentLines, printLines } from './shift-report-lines';
import { render } from './shift-report-markup';
import { expectedCash, model } from './shift-report-model';
import { capture, displayed } from './shift-snapshot';

/**
 * Has no end time, so it counts as running; tests that need a closed shift add one.
 */
const SHIFT: RegisterShift = { id: 5, store_id: 1, operator_id: 3, opening_cash: 100, start_time: 1000 };
/**
 * The cents in the cash figures bring out floating-point errors in sums. There are no details, so
 * lists count as never stored unless a test adds them.
 */
const SUMMARY: ShiftSummary = {
  summary_version: 2,
  start_time: 1000,
  end_time: 2000,
  order_count: 1,
  collected_total: 0,
  payments: [],
  cash_revenue: 50.1,
  cash_topups: 20.2,
  cash_other_income: 5,
  cash_other_expenses: 7,
  closed_total: 80,
};
/**
 * There is no `tr`, so labels come out in English, and amounts are shown without any grouping of
 * digits.
 */
const texts = { idr: (amount: number) => `Rp${amount}`, dateTime: String, storeName: 'Menteng', printedAt: 9 };
/**
 * Null is allowed as an amount, for a payment whose amount isn't known.
 */
const paid = (amount: number | null, more: Partial<ShiftPayment> = {}): ShiftPayment => ({ count: 1, amount, ...more });

describe('a shift report', () => {
  test('counts what should be in the drawer, unless the close has said so', () => {
    // 100 + 50.1 + 20.2 + 5 - 7.
    assert.equal(expectedCash(SHIFT, SUMMARY), 168.3);
    // The saved 0 must win over the 168.3 that the figures add up to.
    assert.equal(expectedCash({ ...SHIFT, expected_cash: 0 }, SUMMARY), 0);
    const rows = (record: RegisterShift) =>
      model(record, SUMMARY).groups.cash.rows.map(({ label, value }) => `${label} ${value}`);
    assert.equal(rows(SHIFT).at(-1), 'Estimated cash 168.3');
    // Closing adds three rows after the expected cash. No variance was saved, so it is worked out:
    // 160 - 168.3.
    assert.deepEqual(rows({ ...SHIFT, end_time: 2000, closing_cash: 160 }).slice(-4), [
      'Expected cash 168.3',
      'Counted cash 160',
      'Variance -8.3',
      'Closing note —',
    ]);
    assert.throws(() => model(SHIFT, { unavailable: true }), /Shift totals unavailable/);
  });

  test('never shows payments as complete that do not come to the collected total', () => {
    // Leaves out the two lines ahead of the payments and writes each pair as one text, to keep the
    // expectations short.
    const say = (summary: object) =>
      paymentLines({ collected_total: 0, ...summary }, texts)
        .slice(2)
        .map(line => (typeof line === 'object' && 'left' in line ? `${line.left}: ${line.right}` : line));
    // One has a name and one only a method key, which covers both ways to a label.
    const two = [paid(1.1, { name: 'QRIS' }), paid(2.2, { method: 'member_card' })];
    assert.deepEqual(say({ payments: two, collected_total: 3.3 }), [
      'QRIS (1): Rp1.1',
      'member card (1): Rp2.2',
      'Collected total (2): Rp3.3',
    ]);
    const unknown = 'Payment details unavailable for this shift.';
    // One cent too much makes the list incomplete: the total keeps its amount but loses its count.
    assert.deepEqual(say({ payments: two, collected_total: 3.31 }).slice(2), ['Collected total (—): Rp3.31', unknown]);
    // An unknown amount adds 0 cents and would fit the collected 0, so only the check for null
    // catches it.
    assert.deepEqual(say({ payments: [paid(null)] }), ['Payment (1): —', 'Collected total (—): Rp0', unknown]);
    assert.deepEqual(say({ payments: [] }), ['Collected total (0): Rp0', 'No payments in this shift']);
  });

  test('says what finished bills come to in words that do not call them unpaid', () => {
    // Both wordings have a translation here, so the result shows which of them was looked up.
    const words: Record<string, string> = { Receivable: 'Sisa Tagihan', 'Bill total': 'Total tagihan' };
    const billed = model(SHIFT, { ...SUMMARY, receivable: 80 }).groups.sales.rows.at(-1)!;
    // Adds `tr` only when there is one, so that the last check runs without any translation.
    const said = (tr?: (text: string) => string) => rowTexts(billed, { ...texts, ...(tr && { tr }) });
    assert.deepEqual(
      said(text => words[text] ?? text),
      { name: 'Total tagihan', value: 'Rp80' },
    );
    assert.equal(said().name, 'Receivable');
  });

  test('prints the chosen sections, and profit only for those who may see it', () => {
    // The angle brackets test escaping, and the negative discount must still get its row. Toppings
    // are left out on purpose, to be reported as not stored.
    const details = { items: [{ name: 'Teh <panas>', quantity: 2, amount: 80, discount: -5 }] };
    // Skips the six lines that come before the first section.
    const print = (chosen: string[], more = {}) =>
      printLines(SHIFT, { ...SUMMARY, details }, chosen, { ...texts, ...more }).slice(6);
    assert.deepEqual(print(['profit']), []);
    // A rule, the title and seven rows.
    assert.equal(print(['profit'], { canProfit: true }).length, 9);
    // Items come first although toppings were chosen first: the order is that of the report, not
    // of the choice.
    assert.deepEqual(print(['toppings', 'items']), [
      { rule: true },
      { text: 'Item sales', align: 'center', bold: true },
      { left: 'Teh <panas> × 2', right: 'Rp80' },
      { left: 'Discount', right: 'Rp-5', bold: false },
      { left: 'Total quantity', right: '2', bold: true },
      { left: 'Total sales', right: 'Rp80', bold: true },
      { left: 'Discount', right: 'Rp-5', bold: false },
      { rule: true },
      { text: 'Topping sales', align: 'center', bold: true },
      'Detail not stored for this older shift.',
    ]);
    const shown = render(SHIFT, { ...SUMMARY, details }, { ...texts, token: '4' });
    assert.match(shown, /data-shift-snapshot="4"/);
    // The screen escapes the name, while the printed lines above keep it as it is.
    assert.match(shown, /Item sales \(1\)[\s\S]*Teh &lt;panas&gt;/);
    assert.doesNotMatch(shown, /Profit and loss/);
  });

  test('breaks its lines between words, within long ones, and around wide amounts', () => {
    // Each character counts as 1 wide and a line holds 24, so the breaks can be checked by
    // counting. The bar separates the text from the amount at its right.
    const rows = (line: Parameters<typeof layoutLines>[0][number]) =>
      layoutLines([line], text => text.length, 24).map(row => ('rule' in row ? '—' : `${row.text}|${row.right ?? ''}`));
    // The first five words take 23 of the 24 places, so "six" moves down.
    assert.deepEqual(rows('one two three four five six'), ['one two three four five|', 'six|']);
    assert.deepEqual(rows(''), ['|']);
    assert.deepEqual(rows('x'.repeat(30)), [`${'x'.repeat(24)}|`, `${'x'.repeat(6)}|`]);
    assert.deepEqual(rows({ left: 'Cash income', right: 'Rp5' }), ['Cash|', 'income|Rp5']);
    // The wide amount gets a row of its own under the label.
    assert.deepEqual(rows({ left: 'Total', right: 'Rp1.000.000' }), ['Total|', '|Rp1.000.000']);
    assert.match(previewSvg([{ rule: true }, { text: 'a<b' }], 384), /viewBox="0 0 384 84"[\s\S]*a&lt;b/);
  });

  test('is printed as it was on the screen, and only while it is there', () => {
    // Only what `displayed` looks at, hence the cast below. The user is the shift's operator,
    // without which the current view would not accept the shift.
    const state = {
      storeId: 1,
      cashierShiftView: 'current',
      posView: 'shift',
      route: 'pos',
      boot: { user: { id: 3 } },
    };
    const page = state as unknown as AppState;
    const snapshot = capture(page, SHIFT, SUMMARY);
    // `capture` only returns the snapshot; keeping it in the state is up to its caller.
    page.cashierShiftPrintSnapshot = snapshot;
    assert.deepEqual(displayed(page, snapshot.token), snapshot);
    // Any one of these changes alone has to stop the print.
    for (const change of [{ storeId: 2 }, { posView: 'orders' }, { cashierShiftView: 'history' }])
      assert.throws(() => displayed({ ...page, ...change } as AppState, snapshot.token), /Refresh the Shift screen/);
    // Counting starts at 1, so no snapshot has this token.
    assert.throws(() => displayed(page, '0'), /Refresh/);
    assert.throws(() => capture(page, SHIFT, null), /Shift totals unavailable/);
  });

  test('lists the payments of an older device from its orders, or says that they are incomplete', () => {
    // The amount doubles as the id, so payments in one test need different amounts.
    const payment = (amount: number, more = {}) => ({
      id: amount,
      amount,
      method: 'cash',
      method_key: 'cash',
      status: 'paid',
      paid_time: 1500,
      created_by: 3,
      ...more,
    });
    // Only 10 and 6 are expected to count. The 4 was given back by the same operator during the
    // shift, the 6 by somebody else, and credit brings in no money.
    const payments = [
      payment(10),
      payment(4, { status: 'refunded', refund_operator_id: 3, refunded_time: 1600 }),
      payment(6, { status: 'refunded', refund_operator_id: 9, refunded_time: 1600 }),
      payment(50, { method: 'credit' }),
    ];
    const order = { id: 1, store_id: 1, create_time: 1200, update_time: 1, operator_id: 3, payments };
    const copy = { orders: [order] as unknown as Order[], paymentMethods: { methods: [] } };
    const rebuilt = (summary: object) => legacyPaymentSummary({ ...SUMMARY, ...summary }, copy, 1, 3);
    assert.deepEqual(rebuilt({ collected_total: 16 }).payments, [
      { method: 'cash', payment_type: 'cash', name: 'cash', count: 2, amount: 16 },
    ]);
    // In turn: a total that is 1 off, a second order that the copy lacks, and an end before the
    // start.
    for (const wrong of [{ collected_total: 17 }, { collected_total: 16, order_count: 2 }, { end_time: 900 }])
      assert.equal(rebuilt(wrong).payment_summary_incomplete, true);
  });
});
