/*
 * Draws the general price, member price and cost of an item for the lists. One call of
 * listedPrices groups the loaded options, and the variants that set a price, by their item; the
 * three functions it returns share that grouping through sizesOf. They pick the numbers and leave
 * it to range to show one amount or a span. The grouping is a snapshot: records loaded later show
 * after a new call.
 */
import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { Item, Option, Variant } from '../../../shared/records';
import { stockCost } from '../../../shared/stock/goods-cost';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { loaded, named, plain } from './cells';

type Size = Option | Variant;
type Price = (item: Item) => Markup;

const COST_SOURCES: Record<string, string> = {
  recipe: 'Recipe ingredients',
  direct_stock: 'Direct stock',
  hybrid: 'Recipe + direct stock',
};

/**
 * What items are sold for, and what they cost: with sizes, from the lowest of theirs to the highest. Nobody buys the item
 * without one then.
 */
export function listedPrices(): { general: Price; member: Price; cost: Price } {
  const sizes = new Map<number, Size[]>();
  for (const size of [...loaded<Option>('options'), ...loaded<Variant>('variants').filter(setsPrice)]) {
    const known = sizes.get(size.item_id);
    if (known) known.push(size);
    else sizes.set(size.item_id, [size]);
  }
  const sizesOf = ({ id }: Item): Size[] => {
    const all = sizes.get(id) ?? [];
    // Sizes off sale drop out unless that leaves none: of 10 (off) and 20, just 20 counts, but if
    // both are off, 10 to 20 is shown. An empty result therefore means that the item has no sizes.
    const sold = all.filter(({ is_for_sale }) => !isOff(is_for_sale));
    return sold.length ? sold : all;
  };
  return {
    general(item) {
      const own = sizesOf(item);
      return own.length ? range(own.map(({ general_price }) => Number(general_price))) : html`${idr(item.sell_price)}`;
    },
    member(item) {
      const own = sizesOf(item);
      const prices = own.length ? own : [item];
      // A member price of 0 is a price; null and undefined are not. One size with a member price
      // is enough to get past this, and sizes without one then count with their general price.
      if (prices.every(({ member_price }) => member_price == null)) return html`—`;
      return own.length
        ? range(own.map(({ member_price, general_price }) => Number(member_price ?? general_price)))
        : html`${idr(item.member_price)}`;
    },
    cost(item) {
      const own = sizesOf(item);
      const costs = own.length ? own.map(size => stockCost(item, size)) : [Number(item.cogs_per_unit ?? 0)];
      // One size with its own cogs_per_unit makes the source a recipe, whatever the item says. A
      // source that COST_SOURCES does not list reads as a manual cost.
      const source = own.some(({ cogs_per_unit }) => cogs_per_unit) ? 'recipe' : (item.cogs_source ?? '');
      return html`${raw(range(costs, named))}<small>${tr(COST_SOURCES[source] ?? 'Manual cost')}</small>`;
    },
  };
}

function range(prices: number[], lowestShown = plain): Markup {
  // Needs at least one number, since Math.min of nothing is Infinity. 85000 and 180000 give both
  // ends; two equal prices give a single amount.
  const [lowest, highest] = [Math.min(...prices), Math.max(...prices)];
  return html`${raw(lowestShown(idr(lowest)))}${raw(highest > lowest && html`<small>– ${idr(highest)}</small>`)}`;
}
