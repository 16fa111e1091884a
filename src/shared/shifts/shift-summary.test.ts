/*
 * Runs shiftSummary over small hand-made sets of orders and checks the totals it returns. One
 * builder makes a payment, another wraps payments in a bill that takes its times and totals from
 * them. The first and third tests share one day of orders, a top-up and an expense, so a change to
 * that day shifts the figures in both; the others build their own bills.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { BookkeepingEntry, Order, OrderLine, Payment, WalletTransaction } from '../records';
import { addSummaries } from './add-summaries';
import { shiftSummary } from './shift-summary';

const SARI = 4;
const HENDRA = 3;
/**
 * The end itself is outside the shift, so 2001 still lets in the sale at 2000.
 */
const SHIFT = { operatorId: SARI, start: 1000, end: 2001 };

const paid = (amount: number, paid_time: number, more: Partial<Payment> = {}): Payment => ({
  id: paid_time,
  method: 'cash',
  method_key: 'cash',
  payment_method_name: 'Tunai',
  status: 'paid',
  amount,
  paid_time,
  created_by: SARI,
  ...more,
});
const qris = { method: 'qris', method_key: 'qris', payment_method_name: 'QRIS' } as const;

function bill(payments: Payment[], more: Partial<Order> = {}): Order {
  const total = payments.reduce((sum, { amount }) => sum + amount, 0);
  // The last payment dates the whole bill; without payments, times and totals are 0 unless `more`
  // sets them.
  const last = payments.at(-1)?.paid_time ?? 0;
  const lines = [{ id: 1, item_name: 'Teh', category_id: 7, quantity: 2, unit_price: total / 2, line_total: total }];
  return {
    id: last,
    status: 'completed',
    create_time: last,
    update_time: last,
    closed_time: last,
    lines,
    payments,
    subtotal: total,
    discount_total: 0,
    tax_total: 0,
    fee_total: 0,
    tip_total: 0,
    grand_total: total,
    paid_total: total,
    assigned_staff_id: SARI,
    ...more,
  } as Order;
}

describe("a shift's summary", () => {
  const refund = { status: 'refunded', refund_operator_id: SARI, refunded_time: 1800 } as const;
  // Hendra took this at 900, before the shift, but Sari gave it back at 1800, so only the -27,000
  // is hers. Without a closing time the bill stays open and adds nothing to closed_total.
  const ofHendra = bill([paid(27_000, 900, { created_by: HENDRA, ...refund })], {
    assigned_staff_id: HENDRA,
    status: 'confirmed',
    closed_time: null,
    update_time: 1800,
  });
  const day = {
    orders: [bill([paid(98_500, 1000)]), bill([paid(54_000, 2000, qris)]), ofHendra],
    topups: [{ create_time: 1500, amount: 110_000, paid_amount: 100_000, tender_method: 'cash', created_by: SARI }],
    entries: [{ entry_type: 'expenditure', amount: 25_000, staff_id: SARI, occurred_at: 1600 }],
    categories: [{ id: 7, name: 'Minuman' }],
  } as unknown as { orders: Order[]; topups: WalletTransaction[]; entries: BookkeepingEntry[] };

  test('counts money by who took it, gave it back or spent it, and when', () => {
    const mine = shiftSummary(day, SHIFT);
    // Cash is 98,500 - 27,000 = 71,500, and 54,000 by QRIS makes 125,500. The top-up counts as the
    // 100,000 paid, not the 110,000 credited.
    assert.deepEqual(
      [mine.cash_revenue, mine.cash_topups, mine.cash_other_expenses, mine.collected_total, mine.closed_total],
      [71_500, 100_000, 25_000, 125_500, 152_500],
    );
    // A refund counts as -1, so one cash sale and one cash refund give 0.
    assert.deepEqual(
      mine.payments!.map(({ name, count, amount }) => [name, count, amount]),
      [
        ['Tunai', 0, 71_500],
        ['QRIS', 1, 54_000],
      ],
    );
    assert.deepEqual(
      mine.details!.categories!.map(({ name, quantity, amount }) => [name, quantity, amount]),
      [['Minuman', 4, 152_500]],
    );

    // The register dates its entries noon, and only knows how they were paid by the method's key.
    const bought = { ...day.entries[0]!, source: 'pos' as const, occurred_at: 10, create_time: 1700 };
    // Both entries count by their create_time of 1700, as 10 lies before the shift. The first
    // names no method and so is cash; the second becomes a transfer through `methods`.
    const entries = [bought, { ...bought, payment_method_key: 'custom_bank' }];
    const booked = shiftSummary({ ...day, entries, methods: [{ key: 'custom_bank', type: 'transfer' }] }, SHIFT);
    assert.deepEqual([booked.other_expenses, booked.cash_other_expenses], [50_000, 25_000]);

    // This window ends before 1000, so Hendra keeps the 27,000 taken at 900 and the later refund
    // doesn't touch it.
    const other = shiftSummary(day, { operatorId: HENDRA, start: 0, end: 1000 });
    assert.deepEqual([other.cash_revenue, other.cash_topups, other.other_expenses], [27_000, 0, 0]);
  });

  test('tells what guests paid for their delivery from the other fees', () => {
    const fees = { fee_total: 7000, delivery: { delivery_fee: 5000 }, subtotal: 28_000 };
    const { delivery_fee, fee_total, net_operating_result } = shiftSummary(
      { orders: [bill([paid(35_000, 1000)], fees)] },
      SHIFT,
    );
    // 7000 in fees less 5000 for delivery leaves 2000; the result is 28,000 + 5000 + 2000, with
    // each fee counted once.
    assert.deepEqual([delivery_fee, fee_total, net_operating_result], [5000, 2000, 35_000]);
  });

  test('puts each sale into one of two shifts that follow each other, and both add up to the whole', () => {
    // The cut at 1501 leaves the top-up at 1500 in the first shift and puts the expense at 1600
    // and the refund at 1800 in the second.
    const [first, second] = [
      { ...SHIFT, end: 1501 },
      { ...SHIFT, start: 1501 },
    ].map(shift => shiftSummary(day, shift));
    assert.deepEqual([first!.closed_order_count, second!.closed_order_count], [1, 1]);
    // Hendra's bill is open in both halves, so this also fails if open figures are added up
    // instead of taken from the later half.
    assert.deepEqual(addSummaries(first!, second!), shiftSummary(day, SHIFT));
  });

  test('counts the cost of what came onto a bill on a device, too', () => {
    const line = { quantity: 2, unit_price: 5000, line_total: 10_000 };
    const lines = [
      { ...line, unit_cogs: 2000 },
      { ...line, unit_cogs: 1500 },
    ] as OrderLine[];
    const old = { ...line, cogs_total: 800 } as OrderLine;
    const orders = [
      bill([paid(20_000, 1000)], { cogs_total: 4000, lines }),
      bill([paid(10_000, 1100)], { lines: [old] }),
      bill([paid(10_000, 1200)], { cogs_total: 500 }),
    ];
    // The first bill's own 4000 covers just its first line, 2 × 2000; with 2 × 1500 for the second
    // it costs 7000. The old line's 800 and the last bill's 500 make 8300.
    assert.equal(shiftSummary({ orders }, SHIFT).cogs_total, 8300);
  });

  test('leaves out what is owed or given away, and names every open bill: waiters have no shift of their own', () => {
    const owed = paid(80_000, 1200, { method: 'credit', receivable_account_id: 5 });
    const gift = paid(7000, 1250, { method: 'free' });
    const open = bill([paid(10_000, 1300)], { closed_time: null, status: 'partially_paid', grand_total: 30_000 });
    // With nobody noted on the payment, the order's staff counts as its taker, so neither money
    // nor bill is Sari's.
    const silent = bill([paid(5000, 1400, { created_by: null })], { assigned_staff_id: HENDRA });
    // Its times are 0 and its staff is 8, yet it counts as open: neither age nor owner matters
    // until a bill is finished.
    const served = bill([], {
      id: 9,
      closed_time: null,
      status: 'confirmed',
      grand_total: 45_000,
      assigned_staff_id: 8,
    });
    // Created after the shift's end, so it is not among the open bills.
    const later = { ...served, create_time: 3000 };
    const summary = shiftSummary({ orders: [bill([owed, gift]), open, silent, served, later] }, SHIFT);
    // The owed 80,000 and the free 7000 bring in no money, but their bill is still closed at
    // 87,000.
    assert.deepEqual([summary.collected_total, summary.closed_total], [10_000, 87_000]);
    const { open_order_count, open_order_total, open_cash_collected } = summary;
    assert.deepEqual([open_order_count, open_order_total, open_cash_collected], [2, 75_000, 10_000]);
  });
});
