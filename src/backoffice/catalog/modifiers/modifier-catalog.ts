import { draw } from '../../../shared/page/html';
import { filtered } from './modifier-filter';
import { rail } from './modifier-rail';
import type { Modifier, ModifierOptions } from './modifier-records';
import { table } from './modifier-table';

/** The new order of an item's variants, or of all toppings, and that as the list was read. */
export type ModifierReorder =
  | { item_id: number; variant_ids: number[]; expected_variant_ids: number[] }
  | { topping_ids: number[]; expected_topping_ids: number[] };

interface ModifierList {
  railHost: HTMLElement;
  tableHost: HTMLElement;
  records: readonly Modifier[];
  options: ModifierOptions;
  onSelect: (value: string) => void;
  onNewGroup: () => void;
  onEditGroup: (id: number) => void;
  onReorder: (order: ModifierReorder, movedId: number) => unknown;
}

const NOT_THE_ROW = 'a, button, input, select, textarea, label, [contenteditable], .row-actions';

/** Draws the groups and the records that they leave, and returns how many those are. */
export function mount(list: ModifierList): number {
  const { railHost, tableHost, records, options, onReorder } = list;
  const { type, canUpdate = false, disabled = false } = options;
  const shown = filtered(records, options);
  draw(railHost, rail(options));
  draw(tableHost, table(shown, options));
  // The hosts stay while what is in them is drawn again: these take the place of earlier ones.
  railHost.onclick = event => pressRail(event.target as Element, list);
  tableHost.onclick = canUpdate ? openRow : null;
  // Also ends what an earlier drawing has bound.
  globalThis.NalvoCatalogOrder?.bind({
    container: tableHost,
    disabled: disabled || !canUpdate,
    ...(type === 'variants' && { groupAttribute: 'modifierItem' }),
    onReorder: (ids, movedId) => onReorder(reorderOf(type, records, ids, movedId), movedId),
  });
  return shown.length;
}

function pressRail(target: Element, { onSelect, onNewGroup, onEditGroup }: ModifierList): void {
  const button = target.closest<HTMLElement>('button');
  if (!button) return;
  const { group, editGroup } = button.dataset;
  if (group !== undefined) onSelect(group);
  else if (editGroup) onEditGroup(Number(editGroup));
  else onNewGroup();
}

/** A press beside its buttons is meant for the row, unless it marks text. */
function openRow(event: MouseEvent): void {
  const target = event.target as Element;
  const row = target.closest('[data-modifier-id]');
  if (!row || event.button || event.defaultPrevented || target.closest(NOT_THE_ROW)) return;
  const selection = document.getSelection();
  if (selection?.toString() && row.contains(selection.anchorNode)) return;
  row.querySelector<HTMLElement>('[data-edit-resource]')?.click();
}

/** Records out of sight keep their places. */
function reorderOf(
  type: ModifierOptions['type'],
  records: readonly Modifier[],
  shownIds: number[],
  movedId: number,
): ModifierReorder {
  const item = Number(records.find(({ id }) => Number(id) === movedId)?.item_id);
  const scope = type === 'variants' ? records.filter(({ item_id }) => Number(item_id) === item) : records;
  const expected = scope.map(({ id }) => Number(id));
  const ids = globalThis.NalvoCatalogOrder!.mergeVisibleOrder(expected, shownIds);
  return type === 'variants'
    ? { item_id: item, variant_ids: ids, expected_variant_ids: expected }
    : { topping_ids: ids, expected_topping_ids: expected };
}
