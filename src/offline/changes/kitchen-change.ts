import { quantity as rounded } from '../../shared/quantity';
import type { OrderLine } from '../../shared/records';

/** What the kitchen hears of a placed line whose quantity changes. */
export interface KitchenChange extends OrderLine {
  line_id: number;
  previous_quantity: number;
  delta: number;
}

/** Nothing when nothing changes, or when the kitchen doesn't know the line yet. */
export function localKitchenChange(line: OrderLine, quantity: number): KitchenChange | undefined {
  const previous = Number(line.quantity);
  const delta = rounded(Number(quantity) - previous);
  if (!delta || line.kitchen_hold) return undefined;
  return { ...line, line_id: line.id, previous_quantity: previous, quantity: Number(quantity), delta };
}
