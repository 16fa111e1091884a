import { isOff } from '../../shared/flags';
import { menuAllows } from '../../shared/prices/multi-menu';
import { groupedItemVariants, type VariantGroup } from '../../shared/prices/variant-groups';
import { setsPrice } from '../../shared/prices/variant-pricing';
import type { Item, ItemTopping, Option, Variant } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { isOptionOffered, isSoldOut } from './selling/sale-availability';
import { ticketAccess } from './ticket-access';

/** What can be chosen of an item now, on the ticket's menu. */
export interface ItemChoices {
  options: Option[];
  variants: Variant[];
  variantGroups: VariantGroup[];
  toppings: ItemTopping[];
}

export function itemOptions(item: Item): ItemChoices {
  const { options, variants, toppings } = state.posData!;
  const access = ticketAccess();
  const isOwn = ({ item_id }: { item_id: number }) => sameId(item_id, item.id);
  const offered = variants.filter(variant => isOwn(variant) && !isOff(variant.is_for_sale) && isVariantOnMenu(variant));
  return {
    options: options.filter(option => isOwn(option) && isOptionOffered(option, access)),
    variants: offered,
    variantGroups: groupedItemVariants(offered),
    toppings: toppings.filter(
      topping => isOwn(topping) && !isOff(topping.is_for_sale) && !isSoldOut(topping.sale_quantity_limit),
    ),
  };

  /** Menus list only variants that set a price; the others go with all of them. */
  function isVariantOnMenu(variant: Variant): boolean {
    if (!setsPrice(variant)) return true;
    return menuAllows(access.menu, 'item', item.id, { variants: [variant] });
  }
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
