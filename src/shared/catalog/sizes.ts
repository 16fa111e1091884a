import { isOff } from '../flags';
import { menuAllows } from '../prices/multi-menu';
import { setsPrice } from '../prices/variant-pricing';
import type { Item, Option, SaleQuantityLimit, SalesType, Variant } from '../records';
import { sameId } from '../row-by-id';

type Stock = Pick<Item, 'stock_tracking_enabled' | 'stock_quantity'>;
type Choice = Partial<Pick<Option, 'id' | 'is_for_sale' | 'sale_quantity_limit'> & Stock>;
type Priced = Partial<Pick<Variant, 'general_price'>>;
type PricedChoice = Choice & Priced;

/** What can be chosen of a dish. */
export interface DishChoices<Opt, Var> {
  options?: readonly Opt[];
  variants?: readonly Var[];
}

/** All that a dish has of them, whether it can be sold or not. */
export function choicesOf<Opt extends { item_id: number }, Var extends { item_id: number }>(
  { options, variants = [] }: { options: readonly Opt[]; variants?: readonly Var[] },
  id: number | string | null | undefined,
): { options: Opt[]; variants: Var[] } {
  const isOwn = ({ item_id }: { item_id: number }) => sameId(item_id, id);
  return { options: options.filter(isOwn), variants: variants.filter(isOwn) };
}

/** One size of a dish, by what is chosen for it: an option, or a variant that sets the price. */
export interface Size<Opt, Var> {
  option: Opt | null;
  variants: Var[];
}

/** How a dish is sold: on a menu, and perhaps also when its stock is used up. */
export interface SaleTerms {
  menu?: SalesType | null | undefined;
  belowZero?: boolean;
}

type Dish = Pick<Item, 'id' | 'option_selection_required'> & Stock;

/** The sizes that a dish comes in. With any, it has no price of its own and is never sold without one of them. */
export function sizesOf<Opt extends object, Var extends Priced>({
  options = [],
  variants = [],
}: DishChoices<Opt, Var>): Size<Opt, Var>[] {
  return [
    ...options.map(option => ({ option, variants: [] })),
    ...variants.filter(setsPrice).map(variant => ({ option: null, variants: [variant] })),
  ];
}

/** Those that can be sold now. */
export function sizesLeft<Opt extends Choice, Var extends PricedChoice>(
  { id }: Dish,
  choices: DishChoices<Opt, Var>,
  terms: SaleTerms,
): Size<Opt, Var>[] {
  return sizesOf(choices).filter(size => {
    const row: Choice = size.option ?? size.variants[0]!;
    const isLeft = !isOff(row.is_for_sale) && !hasRunOut(row.sale_quantity_limit) && isInStock(row, terms);
    return isLeft && menuAllows(terms.menu, 'item', id, size);
  });
}

/** Whether nothing is left of a dish, or of any of its sizes. */
export function isDishGone<Opt extends Choice, Var extends PricedChoice>(
  dish: Dish,
  choices: DishChoices<Opt, Var>,
  terms: SaleTerms,
): boolean {
  const left = sizesLeft(dish, choices, terms);
  if (dish.option_selection_required) return !left.some(({ option }) => option);
  if (!left.length && sizesOf(choices).length) return true;
  // Sizes that count a stock of their own stand in for that of their dish.
  return !isInStock(dish, terms) && !left.some(({ option }) => option?.stock_tracking_enabled);
}

/** Whose prices a dish shows: those of the sizes that are left, or of all while none is. Without sizes, its own. */
export function pricedSizes<Opt extends Choice, Var extends PricedChoice>(
  dish: Dish,
  choices: DishChoices<Opt, Var>,
  terms: SaleTerms,
): Size<Opt, Var>[] {
  const own = { option: null, variants: [] };
  return [sizesLeft(dish, choices, terms), sizesOf(choices)].find(sizes => sizes.length) ?? [own];
}

/** A missing limit is none. */
export function hasRunOut(limit: SaleQuantityLimit | null | undefined): boolean {
  return limit?.remaining != null && Number(limit.remaining) <= 0;
}

function isInStock({ stock_tracking_enabled, stock_quantity }: Stock, { belowZero }: SaleTerms): boolean {
  return !!belowZero || !stock_tracking_enabled || Number(stock_quantity ?? 0) > 0;
}
