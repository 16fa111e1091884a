import { money, sum } from '../money/money';
import type { Item, Order, OrderLine, PosData } from '../records';
import { rowById } from '../row-by-id';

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
export type Choice = Partial<Pick<Item, 'cost_price'>>;

/** Units that measure the same, as people write them, each with how many of the first it is. */
const MEASURES: Record<string, number>[] = [
  {
    mg: 1,
    milligram: 1,
    g: 1000,
    gr: 1000,
    gram: 1000,
    grams: 1000,
    ons: 100_000,
    kg: 1_000_000,
    kilo: 1_000_000,
    kilogram: 1_000_000,
    kilograms: 1_000_000,
  },
  { ml: 1, mililiter: 1, milliliter: 1, millilitre: 1, l: 1000, lt: 1000, ltr: 1000, liter: 1000, litre: 1000 },
];

/** How many of a stock's unit one is that something is sold by. */
export const UNIT_RATIOS: [sold: string, stock: string, ratio: number][] = MEASURES.flatMap(units =>
  Object.entries(units).flatMap(([sold, size]) =>
    Object.entries(units).map(([stock, whole]): [string, string, number] => [sold, stock, size / whole]),
  ),
);

/** Whether something that is weighed can be counted in this. */
export function measures(sold: string, stock: string): boolean {
  const unit = stock.trim().toLowerCase();
  return UNIT_RATIOS.some(([one, other]) => one === sold && other === unit);
}

/** Whether a stock in this unit is weighed or poured, not counted by the piece. */
export function isMeasure(unit: string): boolean {
  return measures('g', unit) || measures('l', unit);
}

/** How much of its stock one sale takes: of 100 g, that is 100 where grams are counted, and 0.1 where kilos are. */
export function stockPerSale({ is_weighing_item, selling_unit = 'g', stock_unit, quantity_multiplier }: Goods): number {
  const unit = stock_unit?.trim().toLowerCase();
  const [, , other] = UNIT_RATIOS.find(([sold, stock]) => sold === selling_unit && stock === unit) ?? [];
  const ratio = stock_unit === selling_unit ? 1 : other;
  return is_weighing_item && ratio ? (Number(quantity_multiplier) || 1) * ratio : 1;
}

/** What one unit of a stock has cost: of an item, or of one of its sizes or variants. */
export function stockCost(item: Goods, choice?: Choice | null): number {
  const cost = item.cogs_source === 'recipe' ? item.cogs_per_unit : item.cost_price;
  // Sizes and variants are counted one by one.
  return Number(choice?.cost_price || cost || 0) / (choice ? 1 : stockPerSale(item));
}

type Sold = Partial<Pick<OrderLine, 'item_id' | 'option_id' | 'variant_ids'>>;
type Part = Sold & Pick<OrderLine, 'quantity'>;

/** What one of a sold line costs, with the parts of a combo. The service says it of the sales that it has seen. */
export function unitCost(line: Sold & { combo_items: readonly Part[] }, data: PosData): number {
  const parts = line.combo_items.map(part => productCost(part, data) * Number(part.quantity));
  return productCost(line, data) + sum(parts);
}

/** A recipe comes before what was typed. That of a size or variant is known to the service alone. */
function productCost({ item_id, option_id, variant_ids = [] }: Sold, { items, options, variants }: PosData): number {
  const item = rowById(items, item_id);
  const choices = [...variant_ids.map(id => rowById(variants, id)), rowById(options, option_id)];
  const byRecipe = item?.cogs_source === 'recipe' && item.cogs_per_unit;
  const typed = choices.map(choice => Number(choice?.cost_price)).find(Boolean);
  return Number(byRecipe || typed || item?.cogs_per_unit || item?.cost_price || 0);
}

/** What the goods of a bill have cost: its lines may have changed since the service added them up. */
export function billCost({ cogs_total, lines = [] }: Pick<Order, 'cogs_total' | 'lines'>): number {
  const costs = lines.map(line => (line.unit_cogs != null ? line.unit_cogs * line.quantity : line.cogs_total));
  const isKnown = costs.length && costs.every(cost => cost != null);
  return isKnown ? money(sum(costs)) : (cogs_total ?? sum(costs.map(cost => cost ?? 0)));
}
