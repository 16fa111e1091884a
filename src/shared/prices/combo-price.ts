import { isFixed } from '../catalog/combo-groups';
import { readAmount, sum } from '../money/money';
import type { ComboItem, ComboSelection, ItemTopping, Variant } from '../records';
import { rowById, sameId } from '../row-by-id';

type Part = Pick<ComboItem, 'id' | 'price_delta' | 'group_name' | 'group_mode'> &
  Partial<Pick<ComboItem, 'item_id' | 'variant_id' | 'quantity'>>;
type Selection = Pick<ComboSelection, 'combo_item_id' | 'variant_ids' | 'toppings'> & { quantity?: number };

/** What variants and toppings cost, where the parts of a combo have them. */
interface ChoicePrices {
  variants: readonly Pick<Variant, 'id' | 'price_delta'>[];
  toppings: readonly Pick<ItemTopping, 'id' | 'item_id' | 'price'>[];
}

/**
 * What the parts of a combo add to its own price. What comes with every combo counts once, the rest as often as it was
 * picked; variants and toppings count for each unit of a pick.
 */
export function comboAdditions(
  parts: readonly Part[],
  selections: readonly Selection[],
  { variants, toppings }: ChoicePrices = { variants: [], toppings: [] },
): number {
  const additions = parts.map(part => {
    const chosen = selections.find(selection => sameId(selection.combo_item_id, part.id));
    const picks = isFixed(part) ? 1 : chosen ? (chosen.quantity ?? 1) : 0;
    // The part's own variant is in its price.
    const others = (chosen?.variant_ids ?? []).filter(id => !sameId(id, part.variant_id));
    const extras = (chosen?.toppings ?? []).map(({ topping_id, quantity }) => {
      const topping = toppings.find(row => sameId(row.id, topping_id) && row.item_id === part.item_id);
      return readAmount(topping?.price) * (quantity || 1);
    });
    const unit = sum(others.map(id => readAmount(rowById(variants, id)?.price_delta))) + sum(extras);
    return picks * (readAmount(part.price_delta) + (part.quantity || 1) * unit);
  });
  return sum(additions);
}
