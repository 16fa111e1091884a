import type { GuestCartLine } from '../../shared/records';
import { cartLineMinimum } from '../cart/guest-cart';

/** One dish of an order, as the service takes it: prices are its own. */
export function orderedLine(line: GuestCartLine) {
  const { combo_id, item_id, option_id, variant_ids, variant_id, quantity, toppings, notes, combo_selections } = line;
  return {
    combo_id: combo_id ?? null,
    item_id: combo_id ? null : item_id,
    option_id: option_id ?? null,
    variant_ids: variant_ids.length || !variant_id ? variant_ids : [variant_id],
    quantity,
    toppings,
    ...(notes && { notes }),
    combo_selections: combo_selections ?? [],
  };
}

/** What is left of a cart after an order from it: the guest may have gone on choosing while that was on its way. */
export function withoutSent(
  cart: readonly GuestCartLine[],
  sent: readonly ReturnType<typeof orderedLine>[],
): GuestCartLine[] {
  const open = new Map<string, number>();
  for (const line of sent) open.set(dishKey(line), (open.get(dishKey(line)) ?? 0) + line.quantity);
  return cart.flatMap(line => {
    const key = dishKey(orderedLine(line));
    const taken = Math.min(line.quantity, open.get(key) ?? 0);
    open.set(key, (open.get(key) ?? 0) - taken);
    const quantity = line.quantity - taken;
    if (!quantity) return [];
    return [taken ? { ...line, quantity: Math.max(quantity, cartLineMinimum(line)) } : line];
  });
}

function dishKey({ quantity, ...dish }: ReturnType<typeof orderedLine>): string {
  return JSON.stringify(dish);
}
