import type { DishPlace } from '../../print';
import type { Order, OrderLine } from '../../shared/records';

/** Papers that still wait for a printer go where their dishes went: bills were split or merged, and are now as in `after`. */
export function followDishes(before: readonly Order[], after: readonly Order[]): void {
  const moved = movedDishes(before, after);
  globalThis.NalvoPrint?.follow?.((orderId, lineId) => moved.get(`${orderId} ${lineId}`));
}

/**
 * Where the lines of some bills are, by bill and line: only of those that aren't where they were, or not as a whole. A line has
 * another id on its new bill; it is told by what the kitchen makes of it.
 */
export function movedDishes(before: readonly Order[], after: readonly Order[]): Map<string, DishPlace[]> {
  const known = new Set(before.flatMap(({ lines }) => lines.map(({ id }) => id)));
  const now = after.flatMap(order => order.lines.map(line => ({ order, line })));
  const added = now.filter(({ line }) => !known.has(line.id));
  const moved = new Map<string, DishPlace[]>();
  for (const bill of before) {
    for (const line of bill.lines) {
      const places = now.filter(place => place.line.id === line.id);
      const count = () => places.reduce((sum, place) => sum + Number(place.line.quantity), 0);
      for (const place of [...added]) {
        if (count() >= Number(line.quantity) || dishOf(place.line) !== dishOf(line)) continue;
        places.push(...added.splice(added.indexOf(place), 1));
      }
      if (places.some(({ order }) => order.id !== bill.id))
        moved.set(
          `${bill.id} ${line.id}`,
          places.map(({ order, line: { id: lineId } }) => ({
            orderId: order.id,
            orderNumber: order.order_number,
            lineId,
          })),
        );
    }
  }
  return moved;
}

function dishOf({
  item_id,
  combo_id,
  item_name,
  option_id,
  variant_name,
  notes,
  toppings,
  combo_items,
}: OrderLine): string {
  const own = [item_id, combo_id, item_name, option_id, variant_name, notes].map(value => value || '');
  const parts = (combo_items ?? []).map(part =>
    [part.item_name, part.variant_name, part.notes].map(text => text || ''),
  );
  return JSON.stringify([own, toppings?.map(({ name, topping_name }) => name ?? topping_name) ?? [], parts]);
}
