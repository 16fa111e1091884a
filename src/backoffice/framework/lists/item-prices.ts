import { isOff } from '../../../shared/flags';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { Item, Option, Variant } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { loaded } from './cells';

type Size = Option | Variant;
type Price = (item: Item) => string;

/** What items are sold for: with sizes, the lowest of theirs, and never the item's own price, which nobody pays then. */
export function listedPrices(): { general: Price; member: Price } {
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
      return own.length ? lowest(own.map(({ general_price }) => Number(general_price))) : idr(item.sell_price);
    },
    member(item) {
      const own = sizesOf(item);
      const prices = own.length ? own : [item];
      if (prices.every(({ member_price }) => member_price == null)) return '—';
      return own.length
        ? lowest(own.map(({ member_price, general_price }) => Number(member_price ?? general_price)))
        : idr(item.member_price);
    },
  };
}

function lowest(prices: number[]): string {
  const price = idr(Math.min(...prices));
  return new Set(prices).size > 1 ? `${tr('From')} ${price}` : price;
}
