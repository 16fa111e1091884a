import type { Category, Flag, Item, Option, Variant } from '../records';

/** An item with all of it that can have a stock, as the stock list has it. */
export interface ListedStockItem
  extends StockLevels,
    Pick<
      Item,
      | 'bilingual_name'
      | 'name_zh'
      | 'image_url'
      | 'category_id'
      | 'stock_unit'
      | 'sell_price'
      | 'option_selection_required'
    > {
  category_name?: string;
  options?: StockChoice[];
  variants?: StockChoice[];
}

export interface StockChoice
  extends StockLevels,
    Partial<Pick<Option & Variant, 'is_for_sale' | 'general_price' | 'price_delta'>> {
  option_id?: number;
  variant_id?: number;
}

/** With how it is sold, which says what one of its stock costs. */
export type StockItemRow = ListedStockItem & Partial<Pick<Item, (typeof SOLD_BY)[number]>>;

const SOLD_BY = ['is_weighing_item', 'selling_unit', 'quantity_multiplier', 'cogs_source', 'cogs_per_unit'] as const;

/** Items that nobody may read are taken to be sold as they are counted. */
export function withMeasures(rows: readonly ListedStockItem[], items: readonly Item[]): StockItemRow[] {
  const byId = new Map(items.map(item => [Number(item.id), item]));
  return rows.map(row => {
    const item = byId.get(Number(row.id));
    return { ...Object.fromEntries(SOLD_BY.map(name => [name, item?.[name]])), ...row };
  });
}

type StockLevels = Pick<
  Item,
  | 'id'
  | 'name'
  | 'sku'
  | 'barcode'
  | 'cost_price'
  | 'member_price'
  | 'stock_tracking_enabled'
  | 'stock_quantity'
  | 'low_stock_threshold'
> & { inventory_warning_enabled?: Flag };

/** The categories, and those that only the items know of. */
export function withMissing(known: readonly Category[], items: readonly StockItemRow[], nameless: string): Category[] {
  const byId = new Map(known.map(category => [Number(category.id), category]));
  for (const { category_id, category_name } of items)
    if (category_id && !byId.has(Number(category_id)))
      byId.set(Number(category_id), { id: Number(category_id), name: category_name || nameless } as Category);
  return [...byId.values()];
}
