import { lineChoices, lineVariantIds } from '../../shared/prices/line-choices';
import { setsPrice } from '../../shared/prices/variant-pricing';
import type { CartLine, Item, PosData } from '../../shared/records';
import { rowById, sameId } from '../../shared/row-by-id';
import { itemOptions } from './item-choices';

/** Whether the office has taken something off the menu that was chosen for a ticket line, or the whole product. */
export function lacksChoices(line: CartLine, data: PosData): boolean {
  // Of a menu that is still being read, nothing can be said.
  if (line.is_custom || data.catalogComplete === false || data.screenDataOnly) return false;
  return line.combo_id ? lacksParts(line, data) : lacksSize(line, data);
}

/** Whether a line can't be sold as it stands: a choice has gone, or the product asks for another one by now. */
export function mustChooseAgain(line: CartLine, data: PosData): boolean {
  if (lacksChoices(line, data)) return true;
  const item = rowById(data.items, line.item_id);
  if (item && !line.combo_id) return asksForMore(item, line) || lacksPricedVariant(item, line, data);
  const combo = rowById(data.combos, line.combo_id);
  if (!combo || combo.details_pending) return false;
  return globalThis.NalvoComboBuilder?.createModel(combo, data, line.combo_selections).valid() === false;
}

/** The dish has got sizes since it was typed: the kitchen would have to guess. */
function asksForMore(item: Item, line: CartLine): boolean {
  const chosen = lineVariantIds(line);
  return itemOptions(item).variantGroups.some(
    ({ is_required, values }) =>
      is_required && values.length > 1 && !values.some(({ id }) => chosen.some(other => sameId(other, id))),
  );
}

/** The size has sold out since it was typed, and the line has kept it. */
function lacksPricedVariant(item: Item, line: CartLine, data: PosData): boolean {
  const { variants } = itemOptions(item);
  return lineChoices(line, data).variants.some(variant => setsPrice(variant) && !variants.includes(variant));
}

function lacksParts({ combo_id, combo_selections = [] }: CartLine, { combos }: PosData): boolean {
  const combo = rowById(combos, combo_id);
  if (!combo) return true;
  if (combo.details_pending) return false;
  return combo_selections.some(({ combo_item_id }) => !rowById(combo.items, combo_item_id));
}

function lacksSize(line: CartLine, data: PosData): boolean {
  if (!rowById(data.items, line.item_id) || !lineChoices(line, data).complete) return true;
  const isOffered = (id: number) =>
    data.toppings.some(topping => sameId(topping.id, id) && sameId(topping.item_id, line.item_id));
  return !(line.toppings ?? []).every(({ topping_id }) => isOffered(topping_id));
}
