import { type Amount, money, readAmount, sum } from '../money/money';
import type { Item, Option, Variant } from '../records';

/** The price for everybody, and the one for members. */
export interface PricePair {
  general: number;
  member: number;
}

type PricedItem = Partial<
  Pick<Item, 'effective_sell_price' | 'effective_member_price' | 'sell_price' | 'member_price'>
>;
type PricedVariant = Partial<Pick<Variant, 'general_price' | 'member_price' | 'price_delta'>>;
type PricedOption = Partial<Pick<Option, 'general_price' | 'member_price'>>;

/** Whether choosing the variant sets the item's price, rather than changing it. */
export function setsPrice(variant: PricedVariant | null | undefined): boolean {
  return isSet(variant?.general_price);
}

/** An item's prices with what was chosen for it. */
export function variantPrices(
  item: PricedItem,
  variants?: PricedVariant | PricedVariant[] | null,
  option?: PricedOption | null,
): PricePair {
  const chosen = [variants ?? []].flat();
  const delta = sum(chosen.filter(variant => !setsPrice(variant)).map(variant => readAmount(variant.price_delta)));
  const withDelta = (general: Amount, member: Amount): PricePair => ({
    general: money(readAmount(general) + delta),
    member: money(readAmount(member) + delta),
  });

  const base = chosen.find(setsPrice);
  if (base) return withDelta(base.general_price, isSet(base.member_price) ? base.member_price : base.general_price);
  if (option) return withDelta(option.general_price, option.member_price ?? option.general_price);

  const general = item.effective_sell_price ?? item.sell_price;
  const pair = withDelta(general, item.effective_member_price ?? item.member_price ?? general);
  const own = chosen.length === 1 ? chosen[0]!.member_price : null;
  return isSet(own) ? { ...pair, member: money(own) } : pair;
}

/** Why the item can't be priced with this choice, in English; empty when it can. */
export function selectionError(
  offered: PricedVariant[],
  selected: PricedVariant[],
  option?: PricedOption | null,
): string {
  const count = selected.filter(setsPrice).length;
  if (count > 1 || (count && option)) return 'Choose only one variant that sets the final price.';
  if (!count && !option && offered.some(setsPrice)) return 'Choose a priced variant before adding this item.';
  return '';
}

function isSet(price: Amount): boolean {
  return price !== null && price !== undefined && price !== '';
}
