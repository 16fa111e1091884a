import { money, readAmount } from '../../../shared/money/money';
import { comboAdditions } from '../../../shared/prices/combo-price';
import { hasOwnPrice } from '../../../shared/prices/line-choices';
import { benefitOf, memberBenefitPrice } from '../../../shared/prices/member-benefit';
import { menuPrices } from '../../../shared/prices/multi-menu-prices';
import { withEffectiveSeasonalPrice } from '../../../shared/prices/seasonal-price';
import { type PricePair, variantPrices } from '../../../shared/prices/variant-pricing';
import type {
  CardBenefit,
  CartLine,
  Combo,
  ComboSelection,
  Item,
  Option,
  PosData,
  SalesType,
  Variant,
} from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';

/** What the card of a member, by default of the ticket's, does to prices. */
export function memberCardBenefit(memberId: number | string | null = state.cartMeta.member_id): CardBenefit {
  return benefitOf(rowById(state.posData?.members, memberId));
}

/** What the ticket's member pays for one unit of an item as chosen, without toppings. */
export function posItemPrice(
  item: Item,
  variants?: Variant | Variant[] | null,
  option?: Option | null,
  memberId: number | string | null = state.cartMeta.member_id,
  benefit: CardBenefit = memberCardBenefit(memberId),
): number {
  const pair = itemPrices(item, [variants ?? []].flat(), option);
  return memberBenefitPrice(pair, { ...item, kind: 'item' }, benefit);
}

export type PriceTier = 'none' | 'member_price';

/** What everybody pays for it, or members with a price of their own. */
export function tierPrice(tier: PriceTier, item: Item, variants: Variant[], option?: Option | null): number {
  return posItemPrice(item, variants, option, null, { discount_type: tier, discount_percent: 0 });
}

/**
 * What one unit of a ticket's line is sold at. A price that somebody set stays on the line as it was typed; the
 * percentage of the member's card comes off it as well.
 */
export function soldPrice(line: CartLine, benefit: CardBenefit = memberCardBenefit()): number {
  if (line.is_gift || !hasOwnPrice(line) || benefit.discount_type !== 'percentage') return line.unitPrice;
  const { items, combos } = state.posData ?? {};
  const [kind, product] = line.combo_id
    ? (['combo', rowById(combos, line.combo_id)] as const)
    : (['item', rowById(items, line.item_id)] as const);
  const general = line.priceOverride!;
  const { id = 0, is_non_discounted } = product ?? {};
  const price = memberBenefitPrice({ general, member: general }, { kind, id, is_non_discounted }, benefit);
  return money(line.unitPrice - general + price);
}

/** A season begins and ends while the catalog is open, or without the service. */
function atSeasonalPrice(item: Item): Item {
  if (!item.is_seasonal && !offline.localFirstEnabled()) return item;
  return withEffectiveSeasonalPrice(item, state.posData?.seasonalPrices ?? [], offline.trustedClockNow());
}

/** The prices of an item as chosen, on the menu that the ticket is sold from. */
export function itemPrices(item: Item, variants: Variant[], option?: Option | null): PricePair {
  const pair = variantPrices(atSeasonalPrice(item), variants, option);
  return menuPrices(pair, ticketMenu(), 'item', item.id, { option: option ?? null, variants });
}

export function ticketMenu(
  data: Pick<PosData, 'salesTypes'> | null | undefined = state.posData,
): SalesType | undefined {
  return rowById(data?.salesTypes, state.cartMeta.sales_type_id);
}

/** What the ticket's member pays for one combo with these choices. */
export function posComboPrice(
  combo: Combo,
  memberId: number | string | null = state.cartMeta.member_id,
  selections: readonly ComboSelection[] = [],
  benefit: CardBenefit = memberCardBenefit(memberId),
): number {
  const sell = readAmount(combo.sell_price);
  const catalog: PricePair = { general: sell, member: readAmount(combo.member_price ?? sell) };
  const pair = menuPrices(catalog, ticketMenu(), 'combo', combo.id);
  const additions = comboAdditions(combo.items ?? [], selections, state.posData!);
  const whole = { general: pair.general + additions, member: pair.member + additions };
  return memberBenefitPrice(whole, { ...combo, kind: 'combo' }, benefit);
}
