import { calculate } from '../../../src/register/ticket/charges/charge-engine';
import { roundingAdjustment } from '../../../src/register/ticket/charges/rounding-rule';
import { money, sum } from '../../../src/shared/money';
import type { Order, OrderLine, SalesType } from '../../../src/shared/records';
import type { feesOf } from './pricing';
import { salesRules } from './register';

type Totals = Pick<
  Order,
  | 'subtotal'
  | 'discount_total'
  | 'fees'
  | 'fee_total'
  | 'tax_total'
  | 'included_tax_total'
  | 'tax_added_total'
  | 'tip_total'
  | 'rounding_adjustment'
  | 'grand_total'
>;

/** Adds up an order as the register would: the sales type names its fees, and tax is always charged. */
export function billOf(lines: OrderLine[], type: SalesType, fees: ReturnType<typeof feesOf>): Totals {
  const subtotal = sum(lines.map(line => line.line_total));
  const discount_total = sum(lines.map(line => line.discount_amount ?? 0));
  const net = subtotal - discount_total;
  const chosen = [fees.service, fees.packaging].filter(fee => type.fee_ids?.includes(fee.id));
  const charges = calculate({
    lines: lines.map(line => ({ ...line, amount: line.line_total, discount: line.discount_amount ?? 0 })),
    fees: [...chosen.map(fee => ({ ...fee, selected_by_sales_type: true })), fees.tax],
    rules: salesRules,
    subtotal,
    net,
  });
  const total = money(net + charges.feeTotal + charges.taxAddedTotal);
  const rounding_adjustment = roundingAdjustment(total, type.rounding_enabled, type.rounding_rule ?? undefined);
  return {
    subtotal,
    discount_total,
    fees: charges.appliedFees,
    fee_total: charges.feeTotal,
    tax_total: charges.taxTotal,
    included_tax_total: charges.includedTaxTotal,
    tax_added_total: charges.taxAddedTotal,
    tip_total: charges.tipTotal,
    rounding_adjustment,
    grand_total: money(total + rounding_adjustment),
  };
}
