import { quantity } from './quantity';
import type { LocalPlacement, OrderLine } from './records';
import { ON_ITS_WAY_MS } from './requests/time-limit';

/** Lines that a bill got when something was sent for it, and not before: that they look the same tells nothing in a café. */
export function addedLines(
  lines: readonly OrderLine[],
  { known = [], capturedAt }: Pick<LocalPlacement, 'known' | 'capturedAt'>,
): OrderLine[] {
  const isOfThen = ({ create_time = capturedAt }: OrderLine) =>
    create_time >= capturedAt && create_time < capturedAt + ON_ITS_WAY_MS;
  return lines.filter(line => !known.includes(line.id) && isOfThen(line));
}

/** As far as it tells one order from another. */
export interface Dish {
  item_id?: number | null;
  combo_id?: number | null;
  quantity: number;
}

/** Whether all of these are among those; the service may have put equal lines together. */
export function hasDishes(those: readonly Dish[], these: readonly Dish[]): boolean {
  const left = new Map<string, number>();
  const nameOf = ({ item_id, combo_id }: Dish) => `${item_id || ''} ${combo_id || ''}`;
  for (const dish of those) left.set(nameOf(dish), (left.get(nameOf(dish)) ?? 0) + Number(dish.quantity));
  for (const dish of these) left.set(nameOf(dish), (left.get(nameOf(dish)) ?? 0) - Number(dish.quantity));
  return [...left.values()].every(more => quantity(more) >= 0);
}

export function sameDishes(some: readonly Dish[], others: readonly Dish[]): boolean {
  return hasDishes(some, others) && hasDishes(others, some);
}
