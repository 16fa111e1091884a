/*
 * Puts a combo's choices into words, for one component or for the whole combo. Ids from the
 * selection are looked up in the catalog, and `joined` strings together whatever has a name.
 */
import { optionCaption } from '../../../shared/catalog/item-names';
import { quantityText } from '../../../shared/quantity';
import type { ComboItem, ComboSelection } from '../../../shared/records';
import type { ComboModel, Selection } from './combo-model';
import { type ComboCatalog, nameFor, toppingsFor } from './component-choices';

/** What one combo holds of a component. */
export function unitsOf(row: ComboItem, { quantity }: Selection): number {
  // A row of 2 units picked 2 times gives 4; a missing or zero row quantity counts as 1.
  return (Number(row.quantity) || 1) * quantity;
}

/** What was chosen of a component: "Large · 2× Boba · less ice". */
export function selectionText(row: ComboItem, selection: Selection, catalog: ComboCatalog): string {
  // Searches the whole catalog instead of what is on offer, so a size that has sold out keeps its
  // name.
  const option = catalog.options.find(({ id }) => id === selection.option_id);
  const variants = catalog.variants.filter(({ id }) => selection.variant_ids.includes(id));
  const toppings = namedToppings(row, selection, catalog)
    .filter(({ name }) => name)
    .map(({ name, quantity }) => (quantity > 1 ? `${quantity}× ${name}` : name));
  // The row's own variant name steps in when none of the chosen variants yields a name.
  return joined([
    optionCaption(option),
    joined(variants.map(({ name }) => name)) || row.variant_name,
    ...toppings,
    selection.notes,
  ]);
}

/** The whole combo in a line: "1× Nasi Goreng (pedas) · 2× Teh Tarik". */
export function comboSummary(model: ComboModel, catalog: ComboCatalog): string {
  return joined(
    [...model.selected].map(([id, selection]) => {
      const row = model.byId.get(id)!;
      const text = selectionText(row, selection, catalog);
      return `${quantityText(unitsOf(row, selection))}× ${nameFor(row, catalog)}${text && ` (${text})`}`;
    }),
  );
}

export function namedToppings(row: ComboItem, selection: Selection, catalog: ComboCatalog): NamedTopping[] {
  // Passing the selection keeps chosen toppings that went off sale. Deleted ones get an empty
  // name, which `selectionText` leaves out.
  const offered = toppingsFor(row, catalog, selection);
  return selection.toppings.map(chosen => ({
    ...chosen,
    name: offered.find(({ id }) => id === chosen.topping_id)?.name ?? '',
  }));
}

type NamedTopping = NonNullable<ComboSelection['toppings']>[number] & { name: string };

/**
 * Empty parts leave no stray separator: "Large", "" and "less ice" become "Large · less ice".
 */
export function joined(parts: readonly (string | null | undefined)[]): string {
  return parts.filter(Boolean).join(' · ');
}
