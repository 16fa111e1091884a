import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { Item, Option, Variant } from '../../../shared/records';
import { idr } from '../../../shell/texts/money-text';
import { loaded } from './cells';

type Size = Option | Variant;
type Price = (item: Item) => Markup;

/** What items are sold for: with sizes, from the lowest of theirs to the highest. Nobody pays the item's own price then. */
export function listedPrices(): {
  general: Price;
  member: Price;
  cost: (item: Item) => [lowest: number, highest: number];
} {
  const sizes = new Map<number, Size[]>();
  for (const size of [...loaded<Option>('options'), ...loaded<Variant>('variants').filter(setsPrice)]) {
    const known = sizes.get(size.item_id);
    if (known) known.push(size);
    else sizes.set(size.item_id, [size]);
  }
  const sizesOf = ({ id }: Item): Size[] => {
    const all = sizes.get(id) ?? [];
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
      if (prices.every(({ member_price }) => member_price == null)) return html`—`;
      return own.length
        ? range(own.map(({ member_price, general_price }) => Number(member_price ?? general_price)))
        : html`${idr(item.member_price)}`;
    },
    cost(item) {
      const costs = sizesOf(item).map(size => Number(size.cogs_per_unit || size.cost_price || item.cogs_per_unit || 0));
      if (!costs.length) costs.push(Number(item.cogs_per_unit || 0));
      return [Math.min(...costs), Math.max(...costs)];
    },
  };
}

function range(prices: number[]): Markup {
  const [lowest, highest] = [Math.min(...prices), Math.max(...prices)];
  return html`${idr(lowest)}${raw(highest > lowest && html`<small>– ${idr(highest)}</small>`)}`;
}
