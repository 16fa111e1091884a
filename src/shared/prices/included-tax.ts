import type { Order } from '../records';

/**
 * How much of a bill's tax lies in its prices: all that is shown, or a part, which needs a row of its own so that the rows come
 * to the total. On what was charged beside the items, tax comes on top.
 */
export function includedTax({
  tax_total,
  included_tax_total,
}: Partial<Pick<Order, 'tax_total' | 'included_tax_total'>>): {
  isAll: boolean;
  part: number;
} {
  const included = Number(included_tax_total ?? 0);
  const isAll = included > 0 && Math.abs(Number(tax_total ?? 0) - included) < 0.01;
  return { isAll, part: included > 0 && !isAll ? included : 0 };
}

/** What a bill's rows add up, one by one; nothing where some of the tax they show lies in the prices, or no charge is named. */
export function shownAmounts({
  subtotal,
  discount_total,
  fees = [],
  included_tax_total,
}: Pick<Order, 'subtotal' | 'discount_total' | 'fees' | 'included_tax_total'>): number[] {
  if (Number(included_tax_total) || !fees.length) return [];
  return [subtotal, -discount_total, ...fees.map(({ amount }) => amount)].map(amount => Number(amount) || 0);
}
