import type { GuestCartLine } from '../../shared/records';
import type { GuestOrderLine } from '../../shared/requests/service/guests';
import { cartLineMinimum } from '../cart/guest-cart';

/** One dish of an order, as the service takes it: prices are its own. */
export function orderedLine(line: GuestCartLine): GuestOrderLine {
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
export function withoutSent(cart: readonly GuestCartLine[], sent: readonly GuestOrderLine[]): GuestCartLine[] {
  const open = unitsByDish(sent);
  return cart.flatMap(line => {
    const key = dishKey(orderedLine(line));
    const taken = Math.min(line.quantity, open.get(key) ?? 0);
    open.set(key, (open.get(key) ?? 0) - taken);
    const quantity = line.quantity - taken;
    if (!quantity) return [];
    return [taken ? { ...line, quantity: Math.max(quantity, cartLineMinimum(line)) } : line];
  });
}

/** Whether an order holds all that another one did. */
export function holdsAll(lines: readonly GuestOrderLine[], sent: readonly GuestOrderLine[]): boolean {
  const held = unitsByDish(lines);
  return [...unitsByDish(sent)].every(([dish, units]) => (held.get(dish) ?? 0) >= units);
}

function unitsByDish(lines: readonly GuestOrderLine[]): Map<string, number> {
  const units = new Map<string, number>();
  for (const line of lines) units.set(dishKey(line), (units.get(dishKey(line)) ?? 0) + line.quantity);
  return units;
}

function dishKey({ quantity, ...dish }: GuestOrderLine): string {
  return JSON.stringify(dish);
}
