/*
 * Checks a sale against stock and against the limits set on what is sold, then lowers those
 * limits. The lines are first broken down into combos, items, options and toppings and summed per
 * record, so that a limit meets the whole quantity at once. Stock is checked before that, and a
 * refusal there leaves the limits untouched.
 */
import type { OrderLine, SaleRules } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { requireStock, soldOut } from './sold-stock';

type Sold = [type: 'items' | 'options' | 'toppings' | 'combos', id: number | null | undefined, quantity: number];

/**
 * Refuses what is sold out, and counts down what is limited. A register without a network sells by what it knew: what
 * was sold before somebody marked it is taken.
 */
export function countSale(service: Service, store: number, lines: OrderLine[], soldAt: number = service.now()): void {
  const { records } = service;
  requireStock(service, store, lines, soldAt);
  const sold = new Map<string, Sold>();
  // Two lines of 2 cakes become one entry of 4, which a limit of 3 refuses. Parts without an id
  // gather under a key such as "options null" and are skipped below.
  for (const [type, id, quantity] of lines.flatMap(soldOf))
    sold.set(`${type} ${id}`, [type, id, quantity + (sold.get(`${type} ${id}`)?.[2] ?? 0)]);
  records.together(() => {
    for (const [type, id, quantity] of sold.values()) {
      const row = id ? records.get<Row & SaleRules & { name: string }>(type, id) : undefined;
      if (!row) continue;
      const left = row.sale_quantity_limit?.remaining ?? Number.POSITIVE_INFINITY;
      const isOff = row.is_for_sale === false || left < quantity;
      // A sale made before the row last changed goes through even if too little is left; 3 sold
      // with 2 left then stores 0, not -1.
      if (isOff && soldAt >= Number(row.update_time))
        throw soldOut(row.name, row.is_for_sale === false ? 0 : left, {}, { type, id });
      const sale_quantity_limit = { remaining: Math.max(0, left - quantity) };
      // Without a limit, left is infinite and nothing is written. byItself leaves the change
      // without a device, so the selling register is told the new number as well.
      if (Number.isFinite(left)) service.changes.byItself(() => records.change(type, row, { sale_quantity_limit }));
    }
  });
}

/**
 * Quantities multiply: 2 combos with 3 of an item each count as 6 of that item. A topping with no
 * quantity, or 0, counts as one per piece sold.
 */
function soldOf(line: OrderLine): Sold[] {
  const { quantity, toppings = [], combo_items = [] } = line;
  return [
    ['combos', line.combo_id, quantity],
    ['items', line.item_id, quantity],
    ['options', line.option_id, quantity],
    ...toppings.map((extra): Sold => ['toppings', extra.topping_id, quantity * Number(extra.quantity || 1)]),
    ...combo_items.map((part): Sold => ['items', part.item_id, quantity * part.quantity]),
  ];
}
