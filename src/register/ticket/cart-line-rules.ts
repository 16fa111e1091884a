import { readAmount, sum } from '../../shared/money';
import type { CartLine, CartTopping, Option, PosData, Variant } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { cartLineFlags, measuredQuantity } from './prices/line-measures';

/** The least of a line that is sold; the catalog may have changed it since the line was made. */
export function cartLineMinimum(line: CartLine): number {
  const data = state.posData;
  const product = line.combo_id ? rowById(data?.combos, line.combo_id) : rowById(data?.items, line.item_id);
  const option = line.combo_id ? undefined : rowById(data?.options, line.option_id);
  return Math.max(1, Number(option?.min_order || product?.min_order || line.minimum) || 1);
}

/** What stands under a line's name. */
export function cartLineMeta(line: CartLine): string {
  const item = rowById(state.posData?.items, line.item_id);
  const minimum = cartLineMinimum(line);
  const parts = [
    ...cartLineFlags(line),
    line.is_custom && tr('Custom item'),
    line.is_custom && line.custom_category_name,
    !line.is_custom && line.combo_id && tr('Combo'),
    !line.is_custom && !line.is_gift && hasOwnPrice(line) && tr('This order only'),
    line.optionName,
    line.variantName,
    line.toppings?.map(({ name }) => name).join(', '),
    minimum > 1 && `${tr('Minimum')} ${minimum}`,
    item ? measuredQuantity(item, line.quantity) : line.measureText,
  ];
  return parts.filter(Boolean).join(' · ');
}

/** A price that was given for this order only. */
export function hasOwnPrice({ priceOverride }: CartLine): boolean {
  return priceOverride !== undefined && priceOverride !== null;
}

/** The toppings of one unit. */
export function lineToppingPrice({ toppings }: { toppings?: Partial<CartTopping>[] | undefined }): number {
  return sum((toppings ?? []).map(({ price, quantity }) => readAmount(price) * (quantity || 1)));
}

/** Older drafts know only one variant. */
export function lineVariantIds({ variant_ids, variant_id }: CartLine): number[] {
  if (variant_ids?.length) return variant_ids;
  return variant_id ? [variant_id] : [];
}

/** What was chosen for a line's item, and whether all of it is still in the catalog. */
export function lineChoices(
  line: CartLine,
  { variants, options }: Pick<PosData, 'variants' | 'options'>,
): { variants: Variant[]; option: Option | undefined; complete: boolean } {
  const ids = lineVariantIds(line);
  const chosen = ids.map(id => rowById(variants, id)).filter(variant => variant !== undefined);
  const option = rowById(options, line.option_id);
  return { variants: chosen, option, complete: chosen.length === ids.length && (!line.option_id || !!option) };
}
