/*
 * Lists what a combo line consists of. Components that the line already carries are returned as
 * they are; otherwise a model is rebuilt from the combo and the line's selections, and its payload
 * is matched with the catalog for names and units.
 */
import type { CartLine } from '../../../shared/records';
import { createModel } from './combo-model';
import { type ComboCatalog, nameFor, variantsFor } from './component-choices';
import { joined, namedToppings, unitsOf } from './component-texts';

/** A component of a combo line, as the ticket lists it. Those of a placed line know less. */
export interface ComboComponent {
  combo_item_id?: number;
  item_id?: number | null;
  item_name: string;
  /** Units in one combo. */
  quantity: number;
  option_id?: number | null;
  variant_ids?: number[];
  option_name?: string;
  variant_name?: string;
  toppings?: { topping_id: number; quantity: number; name: string }[];
  notes?: string;
}

type ComboLine = Pick<CartLine, 'combo_id' | 'combo_selections'> & { combo_items?: ComboComponent[] };

export function componentsForLine(line: ComboLine, catalog: ComboCatalog): ComboComponent[] {
  if (line.combo_items?.length) return line.combo_items;
  const combo = catalog.combos.find(({ id }) => id === line.combo_id);
  // A combo that is no longer in the catalog gives an empty list, not an error.
  if (!combo) return [];
  const model = createModel(combo, catalog, line.combo_selections);
  return model.payload().map(selection => {
    const row = model.byId.get(selection.combo_item_id)!;
    // Chosen variants that went off sale are still named. Deleted ones drop out of the name,
    // although `variant_ids` below keeps their ids.
    const variants = variantsFor(row, catalog, selection).filter(({ id }) => selection.variant_ids.includes(id));
    return {
      combo_item_id: selection.combo_item_id,
      item_id: row.item_id,
      item_name: nameFor(row, catalog),
      quantity: unitsOf(row, selection),
      option_id: selection.option_id,
      variant_ids: selection.variant_ids,
      option_name: catalog.options.find(({ id }) => id === selection.option_id)?.name ?? '',
      variant_name: joined(variants.map(({ name }) => name)),
      toppings: namedToppings(row, selection, catalog),
      notes: selection.notes,
    };
  });
}
