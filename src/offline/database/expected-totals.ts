import type { ExpectedTotals, Order } from '../../shared/records';

/** What of an order is compared. */
export const AMOUNTS = [
  'subtotal',
  'discount_total',
  'tax_total',
  'fee_total',
  'tip_total',
  'grand_total',
  'paid_total',
] as const;

/** What the device came to for an order; the service has to come to it as well. */
export function expectedTotals(order: Order | null | undefined): ExpectedTotals | null {
  if (!order) return null;
  const amounts = AMOUNTS.filter(name => order[name] !== undefined).map(name => [name, Number(order[name])]);
  return {
    ...Object.fromEntries(amounts),
    ...(Array.isArray(order.lines) && { lines: order.lines.map(expectedLine) }),
  };
}

function expectedLine({ item_id, combo_id, option_id, quantity, unit_price, line_total }: Order['lines'][number]) {
  return {
    ...(!combo_id && { item_id }),
    combo_id,
    option_id,
    quantity: Number(quantity),
    unit_price: Number(unit_price),
    line_total: Number(line_total),
  };
}
