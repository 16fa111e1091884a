import type { Item } from '../records';

type Goods = Partial<
  Pick<
    Item,
    | 'cost_price'
    | 'cogs_source'
    | 'cogs_per_unit'
    | 'is_weighing_item'
    | 'selling_unit'
    | 'stock_unit'
    | 'quantity_multiplier'
  >
>;
/** A size or variant. */
export type Choice = Partial<Record<'cost_price' | 'cogs_per_unit', number | null>>;

/** How much of its stock one sale takes: what is sold by 100 g is counted in grams. */
export function stockPerSale({ is_weighing_item, selling_unit, stock_unit, quantity_multiplier }: Goods): number {
  return (is_weighing_item && stock_unit === selling_unit && Number(quantity_multiplier)) || 1;
}

/** What one unit of a stock has cost: of an item, or of one of its sizes or variants. */
export function stockCost(item: Goods, choice?: Choice | null): number {
  const own = choice?.cogs_per_unit || choice?.cost_price;
  const cost = item.cogs_source === 'recipe' ? item.cogs_per_unit : item.cost_price;
  // Sizes and variants are counted one by one.
  return Number(own || cost || 0) / (choice ? 1 : stockPerSale(item));
}
