import { isOff } from '../../../shared/flags';
import { memberBenefitPrice } from '../../../shared/prices/member-benefit';
import { menuAllows } from '../../../shared/prices/multi-menu';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { CardBenefit, Item, Option, PosData, Variant } from '../../../shared/records';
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
  const choices: { variants: Variant[]; option: Option | null }[] = [
    ...(variants.get(item.id) ?? []).filter(isPricedForSale).map(variant => ({ variants: [variant], option: null })),
    ...(options.get(item.id) ?? []).filter(isOffered).map(option => ({ variants: [], option })),
  ];
  if (!choices.length) choices.push({ variants: [], option: null });

  const menu = ticketMenu(data);
  const prices = choices
    .filter(choice => menuAllows(menu, 'item', item.id, choice))
    .map(({ variants, option }) =>
      memberBenefitPrice(itemPrices(item, variants, option), { ...item, kind: 'item' }, benefit),
    );
  if (!prices.length) return { active: 0, from: false };
  return { active: Math.min(...prices), from: new Set(prices).size > 1 };
}

function isPricedForSale(variant: Variant): boolean {
  return !isOff(variant.is_for_sale) && setsPrice(variant);
}

function isOffered({ is_for_sale, sale_quantity_limit }: Option): boolean {
  return !isOff(is_for_sale) && !(Number(sale_quantity_limit?.remaining ?? 1) <= 0);
}
