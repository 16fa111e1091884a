/*
 * Flattens a shift and its closing summary into the record of a handover. The shift's own fields
 * are copied, the totals get the names that a handover uses, and sold items and categories go
 * through the same row mapping. Nothing is stored here.
 */
import type { HandoverRecord, HandoverSummary, SoldRow, StatisticRow } from '../../src/shared/records';
import type { ShiftRow } from './shifts';

/** What a shift's close said, to be kept when the shift goes on. */
export function handoverOf(shift: ShiftRow, closedBy: string): Omit<HandoverRecord, 'id'> {
  // A shift without a summary still gives a record: its count, amount and summary are then
  // undefined, not 0.
  const { store_id, operator_id, operator_name, start_time, end_time, note, summary } = shift;
  return {
    store_id,
    operator_id,
    operator_name,
    closing_operator_name: closedBy,
    start_time,
    end_time,
    handover_time: Number(end_time),
    order_count: summary?.closed_order_count,
    order_amount: summary?.closed_total,
    note,
    money_divisor: 1,
    summary: summary && savedFigures(summary),
  };
}

/**
 * The delivery row is left out when its fee is 0 or missing, while the tax and service rows are
 * there even at 0.
 */
function savedFigures(summary: NonNullable<ShiftRow['summary']>): HandoverSummary {
  const { details, other_income, other_expenses } = summary;
  return {
    saved_total: summary.closed_total,
    saved_order_count: summary.closed_order_count,
    cancelled_order_count: summary.cancelled_order_count,
    subtotal: summary.subtotal,
    order_discount: summary.discount_total,
    tip_total: summary.tip_total,
    receivable: summary.receivable,
    tax_rows: [{ name: 'Pajak', amount: summary.tax_total }],
    fee_rows: [
      { name: 'Layanan', amount: summary.fee_total },
      ...(summary.delivery_fee ? [{ name: 'Ongkos kirim', amount: summary.delivery_fee }] : []),
    ],
    payments: summary.payments,
    collected_total: summary.collected_total,
    bookkeeping: { income_amount: other_income, expense_amount: other_expenses },
    details: { items: details?.items?.map(statistic), categories: details?.categories?.map(statistic) },
  };
}

function statistic({ name, quantity, amount, discount = 0 }: SoldRow): StatisticRow {
  // Discounts are kept without their sign: -5000 and 5000 both become 5000, and a missing one
  // becomes 0.
  return { name, quantity, amount, discount: Math.abs(discount) };
}
