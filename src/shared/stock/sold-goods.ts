import { isMeasured } from '../prices/sale-units';
import type { Flag, Item, OrderLine } from '../records';
import { stockPerSale } from './goods-cost';

/** What of a menu has a stock of its own. */
export type GoodsType = 'items' | 'options' | 'variants';

/** What is taken from one stock, in its own unit. */
export interface StockUse {
  type: GoodsType;
  id: number;
  quantity: number;
}

type Sold = Partial<Pick<OrderLine, 'item_id' | 'option_id' | 'variant_ids' | 'sale_unit' | 'sale_unit_amount'>> &
  Pick<OrderLine, 'quantity'>;

/** A row of the menu, as far as its stock goes. */
export type GoodsRow = { stock_tracking_enabled?: Flag; stock_quantity?: number } & Partial<
  Pick<Item, 'option_selection_required' | 'is_weighing_item' | 'selling_unit' | 'stock_unit' | 'quantity_multiplier'>
>;

/** A sold line, and the parts of a set as often as they go out with it. */
export function withParts<Part extends Sold>(line: Part & { combo_items?: readonly Part[] }): Part[] {
  return [line, ...(line.combo_items ?? []).map(part => ({ ...part, quantity: part.quantity * line.quantity }))];
}

/** The stocks that goods are taken from: the size or variants that were sold have one, or the item itself. */
export function goodsUsed(
  { item_id, option_id, variant_ids = [], quantity, ...measure }: Sold,
  find: (type: GoodsType, id: number) => GoodsRow | undefined,
): StockUse[] {
  const choices = [
    ...(option_id ? [{ type: 'options', id: option_id, quantity } as const] : []),
    ...variant_ids.map(id => ({ type: 'variants', id, quantity }) as const),
  ].filter(({ type, id }) => find(type, id)?.stock_tracking_enabled);
  if (choices.length || !item_id) return choices;
  const item = find('items', item_id);
  // One that is sold in sizes counts none itself.
  if (!item?.stock_tracking_enabled || item.option_selection_required) return [];
  return [{ type: 'items', id: item_id, quantity: quantity * stockPerSale(asSold(item, measure)) }];
}

/** A line keeps the unit that it was sold in, whatever its item is sold by since. */
function asSold(
  item: GoodsRow,
  { sale_unit, sale_unit_amount }: Pick<Sold, 'sale_unit' | 'sale_unit_amount'>,
): GoodsRow {
  if (!sale_unit) return item;
  const is_weighing_item = isMeasured({ sale_unit }) && sale_unit !== 'min';
  return {
    ...item,
    is_weighing_item,
    selling_unit: sale_unit as Item['selling_unit'],
    quantity_multiplier: sale_unit_amount,
  };
}
