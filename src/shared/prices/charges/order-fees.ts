/*
 * Collects the fees for one order from the outlet's data: deleted, waived and switched-off taxes
 * are sorted out first, the rest is bound to items, combos and the sales type, and a table's
 * surcharge may then replace some.
 */
import type { ChargeFee, CheckoutAdjustments, Order, PosData } from '../../records';
import { rowById } from '../../row-by-id';
import { chargeFees } from './charge-fees';
import { tableFees } from './table-charge-policy';

export type FeeData = Partial<Pick<PosData, 'fees' | 'itemFees' | 'combos' | 'salesTypes' | 'tables'>>;

/** What an order is charged: the fees of its sales type, its table's surcharge instead of some, and its own. */
export function orderFees(
  { fees = [], itemFees = { data: [] }, combos = [], salesTypes = [], tables = [] }: FeeData,
  order: Partial<Pick<Order, 'channel' | 'sales_type_id' | 'table_id' | 'checkout_adjustments'>>,
): ChargeFee[] {
  const { excluded_fee_ids = [], custom_fees = [] } = order.checkout_adjustments ?? {};
  const excluded = excluded_fee_ids.map(Number);
  // Other fees pass even when switched off, because lines that carry them can still be charged.
  const offered = fees.filter(({ id, fee_type, enabled, delete_time }) => {
    return !delete_time && (fee_type !== 'tax' || enabled) && !excluded.includes(Number(id));
  });
  const selected = rowById(salesTypes, order.sales_type_id)?.fee_ids ?? [];
  const ofOutlet = chargeFees(offered, { itemFees, combos, salesTypes }, selected);
  // The order's own fees join after the table's surcharge has replaced others, so it can't remove
  // them.
  return [...tableFees(ofOutlet, rowById(tables, order.table_id), order.channel), ...custom_fees.map(ownFee)];
}

function ownFee({ name, calculation, value }: NonNullable<CheckoutAdjustments['custom_fees']>[number]): ChargeFee {
  return { id: null, name, calculation, value, fee_type: 'other', is_global: true, apply_scope: 'order' };
}
