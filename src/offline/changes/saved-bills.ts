import type { AppliedFee, FeeType, Order } from '../../shared/records';

/** Whether a discount of the bill also covers its taxes and charges, so that those can't change without it. */
export function discountsCoverCharges({ discount_breakdown = [], discount_breakdown_json = '' }: Order): boolean {
  return (
    discount_breakdown.some(row => row.after_charge_discounts?.length) ||
    discount_breakdown_json.includes('after_charge_discounts')
  );
}

/** Whether somebody changed the bill since the person who asks saw it. */
export function isOutdated({ update_time }: Order, expected: unknown): boolean {
  return expected !== undefined && expected !== null && expected !== '' && Number(expected) !== Number(update_time);
}

export const CASH_TIP = 'Cash change tip';

/** The row of a charge that no fee of the outlet stands for. */
export function manualFeeRow(order: Order, fee_name: string, fee_type: FeeType, amount: number): AppliedFee {
  return {
    fee_id: null,
    fee_name,
    fee_type,
    calculation: 'fixed',
    value: amount,
    base_amount: order.subtotal,
    quantity: 1,
    amount,
    item_bound: 0,
  };
}
