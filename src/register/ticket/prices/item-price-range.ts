import { pricedSizes } from '../../../shared/catalog/sizes';
import { memberBenefitPrice } from '../../../shared/prices/member-benefit';
import type { CardBenefit, Item, Option, PosData, Variant } from '../../../shared/records';
import { saleTerms } from '../../catalog/selling/sale-availability';
import { itemPrices, memberCardBenefit, ticketMenu } from './client-pricing';

/** The choices of each item, by its id. */
interface ItemChoices {
  options: ReadonlyMap<number, Option[]>;
  variants: ReadonlyMap<number, Variant[]>;
}

export interface ItemPriceRange {
  /** The lowest price. */
  active: number;
  /** There are higher ones. */
  from: boolean;
}

/** What an item costs on its tile, before anything is chosen. */
export function posItemPriceRange(
  data: Pick<PosData, 'salesTypes'>,
  item: Item,
  { options, variants }: ItemChoices,
  benefit: CardBenefit = memberCardBenefit(),
): ItemPriceRange {
  const choices = { options: options.get(item.id) ?? [], variants: variants.get(item.id) ?? [] };
  const prices = pricedSizes(item, choices, saleTerms(ticketMenu(data))).map(size =>
    memberBenefitPrice(itemPrices(item, size.variants, size.option), { ...item, kind: 'item' }, benefit),
  );
  return { active: Math.min(...prices), from: new Set(prices).size > 1 };
}
