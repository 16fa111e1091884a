/*
 * Keeps the picks of one combo in a single map from component id to selection, which all methods
 * share. `createModel` fills it from a saved line, then adds fixed components that are missing.
 * The methods that change picks check the group's maximum first; the minimum is left to `valid`,
 * since a combo is incomplete while it is being put together. Price, validity and payload are
 * worked out from the map at each call, so nothing has to be refreshed after a change.
 */
import { type ChoiceGroup, choiceGroups, isFixed } from '../../../shared/catalog/combo-groups';
import { deepCopy } from '../../../shared/deep-copy';
import { comboAdditions } from '../../../shared/prices/combo-price';
import type { Combo, ComboItem, ComboSelection, Item, ItemTopping, Variant } from '../../../shared/records';
import { type ComboCatalog, defaultSelection, itemFor, toppingsFor, variantsFor } from './component-choices';

export type Selection = Required<ComboSelection>;

/** What is in one combo so far. A pick is one choice of a component; it can deliver several units. */
export interface ComboModel {
  readonly rows: readonly ComboItem[];
  readonly groups: readonly ChoiceGroup[];
  readonly byId: ReadonlyMap<number, ComboItem>;
  /** By component, in the order in which they were picked. */
  readonly selected: Map<number, Selection>;
  itemFor(row: ComboItem): Item | undefined;
  variantsFor(row: ComboItem): Variant[];
  toppingsFor(row: ComboItem): ItemTopping[];

  /** Picks in a group. */
  count(group: ChoiceGroup): number;
  /** These change the choices and tell whether they could; fixed components stay as they are. */
  add(id: number): boolean;
  remove(id: number): boolean;
  setQuantity(id: number, picks: number): boolean;
  clear(): void;

  /** What the choices add to the combo's price. */
  delta(): number;
  valid(): boolean;
  payload(): Selection[];
}

export function createModel(combo: Combo, catalog: ComboCatalog, existing: readonly ComboSelection[] = []): ComboModel {
  // A combo can be here before its components are.
  const rows = combo.items ?? [];
  const groups = choiceGroups(rows);
  const byId = new Map(rows.map(row => [Number(row.id), row]));
  const selected = new Map<number, Selection>();
  for (const saved of existing) {
    const id = Number(saved.combo_item_id);
    const row = byId.get(id);
    // The order of the spreads matters: defaults fill only what the saved selection lacks. The
    // copy keeps later changes, such as a higher quantity, out of the ticket line. Saved
    // quantities are not checked against the group here; `valid` does that.
    if (row) selected.set(id, { ...defaultSelection(row, catalog), ...deepCopy(saved), combo_item_id: id });
  }
  // Runs after the saved selections, so that a fixed component keeps its saved choices.
  for (const [id, row] of byId) if (isFixed(row) && !selected.has(id)) selected.set(id, defaultSelection(row, catalog));

  // Undefined for fixed and unknown ids, which is how the methods below refuse both.
  const groupOf = (id: number) => groups.find(group => group.items.includes(byId.get(id)!));
  const count = (group: ChoiceGroup) =>
    group.items.reduce((sum, row) => sum + (selected.get(Number(row.id))?.quantity ?? 0), 0);

  return {
    rows,
    groups,
    byId,
    selected,
    itemFor: row => itemFor(row, catalog),
    // The current selection goes along, so the list can depend on what is already chosen.
    variantsFor: row => variantsFor(row, catalog, selected.get(Number(row.id))),
    toppingsFor: row => toppingsFor(row, catalog, selected.get(Number(row.id))),
    count,

    add(id) {
      const group = groupOf(id);
      if (!group || count(group) >= group.required) return false;
      const selection = selected.get(id);
      if (selection) selection.quantity += 1;
      else selected.set(id, defaultSelection(byId.get(id)!, catalog));
      return true;
    },
    remove: id => !!groupOf(id) && selected.delete(id),
    setQuantity(id, picks) {
      const group = groupOf(id);
      const selection = selected.get(id);
      if (!group || !selection || !Number.isInteger(picks) || picks < 1) return false;
      // The component's own picks are taken out before the new number goes in: with 1 of at most
      // 3, setting 3 gives 1 - 1 + 3 = 3 and passes, while 4 doesn't.
      if (count(group) - selection.quantity + picks > group.required) return false;
      selection.quantity = picks;
      return true;
    },
    clear() {
      // Goes by the groups instead of emptying the map, because fixed components belong to no
      // group and have to stay.
      for (const group of groups) for (const row of group.items) selected.delete(Number(row.id));
    },

    delta: () => comboAdditions(rows, [...selected.values()], catalog),
    // A combo without components would pass the check of its groups, as there are none; hence the
    // test of the length.
    valid: () =>
      rows.length > 0 && groups.every(group => count(group) >= group.minimum && count(group) <= group.required),
    // A copy, so that a ticket line doesn't change with further picks.
    payload: () => deepCopy([...selected.values()]),
  };
}
