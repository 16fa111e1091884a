import { readAmount, sum } from '../money/money';
import type { CartLine, CartTopping, Option, PosData, Variant } from '../records';
import { rowById } from '../row-by-id';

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
