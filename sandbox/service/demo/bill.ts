/*
 * Prepares the lines of a demo order for chargeTotals, with the fees and rounding of its sales
 * type.
 */
import { sum } from '../../../src/shared/money/money';
import type { OrderLine, SalesType } from '../../../src/shared/records';
import { type ChargeTotals, chargeTotals } from '../charge-totals';
import type { feesOf } from './pricing';
import { salesRules } from './register';

/** Adds up an order as the register would: the sales type names its fees, and tax is always charged. */
export function billOf(lines: OrderLine[], type: SalesType, fees: ReturnType<typeof feesOf>): ChargeTotals {
  // Line totals are from before promotions; these come off once, in net below.
  const subtotal = sum(lines.map(line => line.line_total));
  // A sales type without a list of fees gets neither of the two.
  const chosen = [fees.service, fees.packaging].filter(fee => type.fee_ids?.includes(fee.id));
  // Rounding settings are left out altogether when the type has none.
  return chargeTotals({
    lines: lines.map(line => ({ ...line, amount: line.line_total, discount: line.promotion_discount_amount ?? 0 })),
    fees: [...chosen.map(fee => ({ ...fee, selected_by_sales_type: true })), fees.tax],
    rules: salesRules,
    subtotal,
    net: subtotal - sum(lines.map(line => line.promotion_discount_amount ?? 0)),
    ...(type.rounding_enabled && { roundingEnabled: true }),
    ...(type.rounding_rule && { roundingRule: type.rounding_rule }),
  });
}
