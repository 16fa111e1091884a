import { sizesLeft } from '../../../shared/catalog/sizes';
import { isOff } from '../../../shared/flags';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { ComboItem, ComboSelection, Item, ItemTopping, Option, PosData, Variant } from '../../../shared/records';

/** What the builder reads of the register data. */
export interface ComboCatalog extends Pick<PosData, 'items' | 'variants' | 'options' | 'toppings' | 'combos'> {
  /** All items, when `items` holds only those of one menu. */
  catalogItems?: Item[];
  /** Whether the outlet sells what its stock no longer has. */
  cashierProfile?: PosData['cashierProfile'];
}

/** What can be chosen of one component's item. */
export interface VariantGroup {
  /** Empty: the item has no word for it. */
  name: string;
  /** Several values at once; else one. */
  multiple: boolean;
  required: boolean;
  variants: Variant[];
}

export function itemFor(row: ComboItem, catalog: ComboCatalog): Item | undefined {
  return (catalog.catalogItems ?? catalog.items).find(item => item.id === row.item_id);
}

export function nameFor(row: ComboItem, catalog: ComboCatalog): string {
  return itemFor(row, catalog)?.name ?? row.item_name ?? '';
}

/** What is on sale of it. What was chosen of it before stays: whether it can still be sold, the order says. */
export function variantsFor(row: ComboItem, catalog: ComboCatalog, chosen?: ComboSelection): Variant[] {
  const isOffered = ({ id, is_for_sale }: Variant) => !isOff(is_for_sale) || chosen?.variant_ids?.includes(id);
  return catalog.variants
    .filter(variant => variant.item_id === row.item_id && isOffered(variant) && !variant.delete_time)
    .sort((one, other) => (one.sort_order || 0) - (other.sort_order || 0) || one.id - other.id);
}

export function variantGroups(variants: readonly Variant[]): VariantGroup[] {
  const groups = new Map<string, VariantGroup>();
  for (const variant of variants) {
    const name = variant.group_name?.trim() ?? '';
    const key = name.toLowerCase() || 'variant';
    const group = groups.get(key) ?? {
      name,
      multiple: variant.selection_type === 'multiple',
      required: false,
      variants: [],
    };
    group.required ||= !!variant.is_required || setsPrice(variant);
    group.variants.push(variant);
    groups.set(key, group);
  }
  return [...groups.values()];
}

export function toppingsFor(row: ComboItem, catalog: ComboCatalog, chosen?: ComboSelection): ItemTopping[] {
  const isOffered = ({ id, is_for_sale }: ItemTopping) =>
    !isOff(is_for_sale) || chosen?.toppings?.some(({ topping_id }) => topping_id === id);
  return catalog.toppings.filter(
    topping => topping.item_id === row.item_id && isOffered(topping) && !topping.delete_time,
  );
}

/** The sizes that are left of it. */
export function optionsFor(
  row: ComboItem,
  { options, cashierProfile }: ComboCatalog,
  chosen?: ComboSelection,
): Option[] {
  const belowZero = cashierProfile?.behavior?.allow_negative_inventory !== false;
  const own = options.filter(option => option.item_id === row.item_id);
  const left = sizesLeft({ id: row.item_id }, { options: own }, { belowZero });
  return own.filter(option => option.id === chosen?.option_id || left.some(size => size.option === option));
}

/** One pick of a component, as its item usually comes. */
export function defaultSelection(row: ComboItem, catalog: ComboCatalog): Required<ComboSelection> {
  const variant_ids = row.variant_id ? [row.variant_id] : [];
  for (const { multiple, variants } of variantGroups(variantsFor(row, catalog)))
    if (!multiple && !variants.some(variant => variant_ids.includes(variant.id))) variant_ids.push(variants[0]!.id);
  return {
    combo_item_id: Number(row.id),
    quantity: 1,
    variant_ids,
    option_id: optionsFor(row, catalog)[0]?.id ?? null,
    toppings: toppingsFor(row, catalog)
      .filter(topping => topping.required)
      .map(topping => ({ topping_id: topping.id, quantity: 1 })),
    notes: '',
  };
}
