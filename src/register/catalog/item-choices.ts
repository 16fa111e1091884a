import { choicesOf, hasRunOut, sizesLeft, sizesOf } from '../../shared/catalog/sizes';
import { isOff } from '../../shared/flags';
import { lineChoices } from '../../shared/prices/line-choices';
import { groupedItemVariants, type VariantGroup } from '../../shared/prices/variant-groups';
import { setsPrice } from '../../shared/prices/variant-pricing';
import type { CartLine, Item, ItemTopping, Option, Variant } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { saleTerms } from './selling/sale-availability';
import { ticketAccess } from './ticket-access';

/** What can be chosen of an item now, on the ticket's menu. */
export interface ItemChoices {
  options: Option[];
  variants: Variant[];
  variantGroups: VariantGroup[];
  toppings: ItemTopping[];
}

/** With a ticket's line, also what was chosen for it: it stays, and whether it can still be sold, the order says. */
export function itemOptions(item: Item, line?: CartLine): ItemChoices {
  const own = choicesOf(state.posData!, item.id);
  const sizes = sizesLeft(item, own, saleTerms(ticketAccess().menu));
  const chosen = line && lineChoices(line, own);
  const isLeft = (variant: Variant) =>
    setsPrice(variant) ? sizes.some(size => size.variants.includes(variant)) : !isOff(variant.is_for_sale);
  const offered = own.variants.filter(variant => isLeft(variant) || chosen?.variants.includes(variant));
  return {
    options: own.options.filter(option => option === chosen?.option || sizes.some(size => size.option === option)),
    variants: offered,
    variantGroups: groupedItemVariants(offered),
    toppings: state.posData!.toppings.filter(
      topping =>
        sameId(topping.item_id, item.id) &&
        ((!isOff(topping.is_for_sale) && !hasRunOut(topping.sale_quantity_limit)) ||
          line?.toppings?.some(({ topping_id }) => sameId(topping_id, topping.id))),
    ),
  };
}

/** The item comes in sizes, and none of them is among these choices: it can't be had. */
export function lacksSizes(item: Item, choices: ItemChoices): boolean {
  return sizesOf(choicesOf(state.posData!, item.id)).length > 0 && !sizesOf(choices).length;
}

/** Variants that must be chosen and have no other beside them: nobody has to be asked for them. */
export function singleChoiceVariants(variants: readonly Variant[]): Variant[] {
  const groups = groupedItemVariants(variants);
  return groups.filter(({ is_required, values }) => is_required && values.length === 1).flatMap(({ values }) => values);
}

/** The fewest units that are sold at once. */
export function leastOrder(item: Item, option: Option | null | undefined): number {
  return Number(option?.min_order || item.min_order) || 1;
}

/** The same for what is typed: of a weight there needn't be a whole unit. */
export function leastQuantity(item: Item, option: Option | null | undefined): number {
  const least = leastOrder(item, option);
  return item.is_weighing_item && least <= 1 ? 0 : least;
}
