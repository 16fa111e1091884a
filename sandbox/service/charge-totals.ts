/*
 * Brings the result of the charge engine and the rounding rule together as the money fields of an
 * order. A caller may pass charges it has already worked out; otherwise they are calculated from
 * the same input.
 */
import { money } from '../../src/shared/money/money';
import { calculate } from '../../src/shared/prices/charges/charge-engine';
import { roundingAdjustment } from '../../src/shared/prices/charges/rounding-rule';
import type { ChargePreview, ChargeResult, Order } from '../../src/shared/records';

export type ChargeTotals = Pick<
  Order,
  'subtotal' | 'discount_total' | 'fees' | 'fee_total' | 'tax_total' | 'tip_total' | 'grand_total'
> &
  Required<Pick<Order, 'included_tax_total' | 'tax_added_total' | 'rounding_adjustment'>>;

/** What an order comes to, by the package's own charge engine; `more` is what no fee of the outlet stands for. */
export function chargeTotals(
  input: ChargePreview,
  charges: ChargeResult = calculate(input),
  more = { fee: 0, tip: 0 },
): ChargeTotals {
  // Both are rounded before they are added up, so that the grand total agrees with the amounts
  // shown.
  const [fee_total, tip_total] = [money(charges.feeTotal + more.fee), money(charges.tipTotal + more.tip)];
  // Just the added tax joins in, because included tax is already part of the net prices: 100 net
  // with 10 added tax and a fee of 5 makes 115.
  const total = money(input.net + charges.taxAddedTotal + fee_total + tip_total);
  const rounding_adjustment = roundingAdjustment(total, input.roundingEnabled, input.roundingRule);
  return {
    subtotal: input.subtotal,
    discount_total: money(input.subtotal - input.net),
    fees: charges.appliedFees,
    fee_total,
    tax_total: charges.taxTotal,
    included_tax_total: charges.includedTaxTotal,
    tax_added_total: charges.taxAddedTotal,
    tip_total,
    rounding_adjustment,
    grand_total: money(total + rounding_adjustment),
  };
}
