import type { Category, Item, Option, Variant } from '../../../shared/records';
import type { Workspace } from './workspace';
import { symbolOf } from './workspace';

export interface RecipeLine {
  /** 0 while none is chosen. */
  ingredient_id: number;
  quantity: number;
}

export interface RatioGroup {
  choice_kind: 'option' | 'variant';
  choice_id: number;
  ingredients: RecipeLine[];
}

/** What one of an item uses, and what its sizes and variants use instead. */
export interface ItemRatio {
  base: RecipeLine[];
  groups: RatioGroup[];
}

export interface RecipeSummary {
  data: { item_id: number }[];
  base: (RecipeLine & { item_id: number })[];
}

export interface RatioCatalog {
  items: Item[];
  categories: Category[];
  options: Option[];
  variants: Variant[];
  summary: RecipeSummary;
}

export type Choice = (Option | Variant) & Pick<RatioGroup, 'choice_kind' | 'choice_id'>;

/** The sizes of an item, then its variants. */
export function choicesOf({ options, variants }: RatioCatalog, itemId: number): Choice[] {
  const own = <Row extends { item_id: number; id: number }>(rows: Row[], choice_kind: RatioGroup['choice_kind']) =>
    rows
      .filter(({ item_id }) => Number(item_id) === itemId)
      .map(row => ({ ...row, choice_kind, choice_id: Number(row.id) }));
  return [...own(options, 'option'), ...own(variants, 'variant')];
}

/** What a choice costs: by a price of its own, or by what it adds. */
export function choicePrices(item: Item, choice: Choice): { general: number; member: number } {
  const { general_price, member_price, price_delta = 0 } = choice as Variant;
  const general = general_price ?? basePrice(item) + Number(price_delta);
  const byItem = item.member_price == null ? general : item.member_price + Number(price_delta);
  return { general, member: member_price ?? byItem };
}

export function basePrice({ sell_price, general_price }: Item & { general_price?: number }): number {
  return Number(sell_price ?? general_price ?? 0);
}

/** An item's ratios in a few words, empty when it has none. */
export function recipeSummary(workspace: Workspace, { data, base }: RecipeSummary, itemId: number): string {
  const { page, ingredients } = workspace;
  if (data.some(({ item_id }) => Number(item_id) === itemId)) return page.tr('Multi Variant Ratio');
  const lines = base.filter(({ item_id }) => Number(item_id) === itemId);
  const text = ({ ingredient_id, quantity }: RecipeLine) => {
    const ingredient = ingredients.find(({ id }) => id === Number(ingredient_id));
    const name = ingredient?.name ?? page.tr('Ingredient');
    return `${name} ${page.stockNumber(quantity)} ${symbolOf(workspace, ingredient)}`.trimEnd();
  };
  return lines.map(text).join('\n');
}
