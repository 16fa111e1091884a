import type { Category, Flag, Item, Option, Variant } from '../records';

/** An item with all of it that can have a stock. */
export interface StockItemRow extends Item {
  category_name?: string;
  inventory_warning_enabled?: Flag;
  options?: StockChoice[];
  variants?: StockChoice[];
}

export type StockChoice = Partial<Omit<Option & Variant, 'id' | 'name'>> & {
  id: number;
  name: string;
  stock_tracking_enabled?: Flag;
  inventory_warning_enabled?: Flag;
  option_id?: number;
  variant_id?: number;
};

/** The categories, and those that only the items know of. */
export function withMissing(known: readonly Category[], items: readonly StockItemRow[], nameless: string): Category[] {
  const byId = new Map(known.map(category => [Number(category.id), category]));
  for (const { category_id, category_name } of items)
    if (category_id && !byId.has(Number(category_id)))
      byId.set(Number(category_id), { id: Number(category_id), name: category_name || nameless } as Category);
  return [...byId.values()];
}
