import type { AppliedFee, Order, OrderLine, SalesType } from '../../../src/shared/records';
import type { feesOf } from './pricing';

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

/** Adds up an order under the outlets' rules: service is taxed, discounts come off first, prices are without tax. */
export function billOf(lines: OrderLine[], type: SalesType, fees: ReturnType<typeof feesOf>): Totals {
  const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
  const subtotal = sum(lines.map(line => line.line_total));
  const discount_total = sum(lines.map(line => line.discount_amount ?? 0));
  const net = subtotal - discount_total;

  const applied: AppliedFee[] = [];
  const apply = (fee: (typeof fees)[keyof typeof fees], base_amount: number): number => {
    const amount = cents(fee.calculation === 'fixed' ? fee.value : (base_amount * fee.value) / 100);
    const { id: fee_id, name: fee_name, fee_type, calculation, value } = fee;
    applied.push({ fee_id, fee_name, fee_type, calculation, value, base_amount, quantity: 1, amount, item_bound: 0 });
    return amount;
  };
  const charged = type.fee_ids ?? [];
  const service = charged.includes(fees.service.id) ? apply(fees.service, net) : 0;
  const packaging = charged.includes(fees.packaging.id) ? apply(fees.packaging, net) : 0;
  const tax = apply(fees.tax, net + service);

  const total = cents(net + service + packaging + tax);
  const step = type.rounding_enabled ? (type.rounding_rule?.unit ?? 1) : 0.01;
  const grand_total = step < 1 ? total : Math.floor(total / step) * step;
  return {
    subtotal,
    discount_total,
    fees: applied,
    fee_total: cents(service + packaging),
    tax_total: tax,
    included_tax_total: 0,
    tax_added_total: tax,
    tip_total: 0,
    rounding_adjustment: cents(grand_total - total),
    grand_total,
  };
}

const cents = (amount: number): number => Math.round(amount * 100) / 100;
