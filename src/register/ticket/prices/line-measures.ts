/*
 * Words the measure and the marks of a ticket line for display. Cart items take their unit from
 * the item; placed lines use the unit and amount stored with them, and both end in the same
 * format.
 */
import { saleUnitSnapshot } from '../../../shared/prices/sale-units';
import type { CartLine, Item, OrderLine } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';

/** What the customer gets of an item that isn't sold by the piece: "750 g"; else nothing. */
export function measuredQuantity(item: Partial<Item> | null | undefined, quantity: number | string = 1): string {
  const { kind, unit, amount } = saleUnitSnapshot(item);
  // Three units of 250 g each give "750 g".
  return kind === 'count' ? '' : measure(Number(quantity) * amount, unit);
}

export function saleUnitHint(item: Partial<Item> | null | undefined): string {
  const amount = measuredQuantity(item);
  // An empty measure is returned as it is, so no hint stands alone.
  return amount && `${amount} ${tr('per order unit')}`;
}

/** The same of a placed line, which knows its own unit. */
export function orderLineMeasureFromSnapshot({
  quantity,
  sale_unit,
  sale_unit_amount,
  timed_session,
}: Pick<OrderLine, 'quantity' | 'sale_unit' | 'sale_unit_amount' | 'timed_session'>): string {
  // Charged minutes replace quantity times amount; without a stored amount, one unit counts as 1.
  const amount = timed_session?.charged_minutes ?? Number(quantity) * Number(sale_unit_amount ?? 1);
  return sale_unit && sale_unit !== 'pcs' ? measure(amount, sale_unit) : '';
}

export function cartLineFlags(line: Pick<CartLine, 'kitchen_hold' | 'is_gift' | 'is_takeaway'>): string[] {
  return [line.kitchen_hold && 'Hold', line.is_gift && 'Gift · Free', line.is_takeaway && 'Takeaway']
    .filter(flag => !!flag)
    .map(tr);
}

function measure(amount: number, unit: string): string {
  return `${stockNumber(amount)} ${unit}`;
}
