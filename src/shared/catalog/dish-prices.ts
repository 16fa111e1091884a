import { html, type Markup, raw } from '../page/html';
import type { Item, Option, Variant } from '../records';
import { rowsByItem } from '../row-by-id';
import { type Size, sizesOf } from './sizes';

type Money = (amount: number) => string;
type Price = number | null | undefined;

/** What dishes come in, by their ids. */
export interface ChoicesByItem {
  options: Map<number, Option[]>;
  variants: Map<number, Variant[]>;
}

export function choicesByItem(options: readonly Option[] = [], variants: readonly Variant[] = []): ChoicesByItem {
  return { options: rowsByItem(options), variants: rowsByItem(variants) };
}

/** The rows that say what a dish costs. Without any it has prices of its own; with them, its own are from before. */
export function pricedRows({ id }: Pick<Item, 'id'>, { options, variants }: ChoicesByItem): (Option | Variant)[] {
  const sizes: Size<Option, Variant>[] = sizesOf({ options: options.get(id) ?? [], variants: variants.get(id) ?? [] });
  return sizes.map(size => size.option ?? size.variants[0]!);
}

/** What everybody pays for a dish. */
export function generalPrice(item: Pick<Item, 'id' | 'sell_price'>, choices: ChoicesByItem, money: Money): Markup {
  const sizes = pricedRows(item, choices).map(size => size.general_price);
  return sizes.length ? range(sizes, money) : priceOrNone(item.sell_price, money);
}

/** Only where a size has one: the others cost members what everybody pays. */
export function memberPrice(item: Pick<Item, 'id' | 'member_price'>, choices: ChoicesByItem, money: Money): Markup {
  const sizes = pricedRows(item, choices);
  const isSet = sizes.some(size => size.member_price != null);
  const prices = sizes.map(size => size.member_price ?? size.general_price);
  return isSet ? range(prices, money) : priceOrNone(sizes.length ? null : item.member_price, money);
}

function range(prices: readonly Price[], money: Money): Markup {
  const known = prices.map(Number);
  const [least, most] = [Math.min(...known), Math.max(...known)];
  return html`${money(least)}${raw(most > least && html`<small>– ${money(most)}</small>`)}`;
}

function priceOrNone(price: Price, money: Money): Markup {
  return html`${price == null ? '—' : money(price)}`;
}
