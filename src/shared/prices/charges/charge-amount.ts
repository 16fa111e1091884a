import { money, readAmount, sum } from '../../money/money';
import type { ChargeLine, SalesRules } from '../../records';
import { type ChargeApplication, isTax } from './charge-applications';

/** What charges are computed on. */
export interface ChargeBase {
  rules: SalesRules;
  /** With the amounts that count: after discounts, unless those come last. */
  lines: ChargeLine[];
  subtotal: number;
  net: number;
  promotionDiscount: number;
  deliveryFee: number;
  /** For each line, the percentages of all its taxes. */
  taxRates: number[];
}

export interface Charge {
  amount: number;
  /** The part that prices already contain. */
  included: number;
  /** The part without the tax on services and delivery. */
  onItems: number;
  base: number;
  quantity: number;
}

/** A service charge, for the taxes after it. */
export interface ServiceCharge {
  amount: number;
  /** For each line, its weight in the charge. */
  weights: number[];
}

export function chargeAmount(order: ChargeBase, application: ChargeApplication, services: ServiceCharge[]): Charge {
  const { fee, bound, units } = application;
  const value = readAmount(fee.value);
  const quantity = bound ? sum(units) : 1;
  const base = baseOf(order, application);
  const extras = isTax(fee) ? taxedExtras(order, application, services) : 0;
  const inPrices = isTax(fee) && Boolean(order.rules.tax_on_item);

  if (fee.calculation !== 'percentage') {
    const whole = fee.selected_by_sales_type && !bound;
    const amount = money(whole ? value : Math.min(base, value * quantity));
    const included = inPrices ? amount : 0;
    return { amount, included, onItems: amount, base: base - included + extras, quantity };
  }
  const onExtras = (extras * value) / 100;
  if (inPrices) {
    const included = partOfPrices(order, application, base, value);
    const untaxed = partOfPrices(order, application, base, 100);
    return { amount: money(included + onExtras), included, onItems: included, base: untaxed + extras, quantity };
  }
  const onItems = money((base * value) / 100);
  return { amount: money(onItems + onExtras), included: 0, onItems, base: base + extras, quantity };
}

function baseOf(order: ChargeBase, { fee, bound, covers, base }: ChargeApplication): number {
  const someLines = fee.apply_scope === 'taxable_items' || (isTax(fee) && covers.includes(false));
  if (bound) return base;
  if (order.rules.tax_before_discount) return someLines ? base : order.subtotal;
  if (!someLines) return order.net;
  return Math.max(0, base - (order.promotionDiscount * base) / (order.subtotal || 1));
}

/** The service charges on the lines of a tax, and the delivery fee where it is taxed. */
function taxedExtras(order: ChargeBase, { bound, covers }: ChargeApplication, services: ServiceCharge[]): number {
  const onService = services.map(({ amount, weights }) => {
    const shared = sum(weights.filter((_weight, line) => covers[line]));
    return (amount * shared) / (sum(weights) || 1);
  });
  const delivery = !bound && order.rules.exclude_delivery_from_tax === false ? Math.max(0, order.deliveryFee) : 0;
  return money(sum(onService) + delivery);
}

/** A price is 100 parts and those of all its taxes: how much `parts` of them are. */
function partOfPrices({ taxRates }: ChargeBase, application: ChargeApplication, base: number, parts: number): number {
  const scale = base / (application.base || 1);
  const shares = application.amounts.map(
    (amount, line) => amount && (amount * scale * parts) / (100 + taxRates[line]!),
  );
  return money(sum(shares));
}
