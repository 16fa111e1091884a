import { draw } from '../../../shared/page/html';
import { type CountedCategory, model, parentId } from './category-rows';
import { type CategoryTable, tableOf } from './category-table';

export interface CategoryReorder {
  parent_category_id: number | null;
  category_ids: number[];
  /** As the list was read: the service refuses an order that rests on an older one. */
  expected_category_ids: number[];
}

interface MountedTree extends CategoryTable {
  onExpand?: (id: number) => void;
  onReorder?: (order: CategoryReorder, movedId: number) => unknown;
}

/** Draws the tree into its host, in place of an earlier one, and returns the number of rows in sight. */
export function mount(host: HTMLElement, categories: readonly CountedCategory[], options: MountedTree): number {
  const { canUpdate = false, disabled = false, onExpand, onReorder } = options;
  const { rows } = model(categories, options);
  draw(host, tableOf(rows, options));
  for (const button of host.querySelectorAll<HTMLElement>('[data-expand]'))
    button.addEventListener('click', () => onExpand?.(Number(button.dataset['expand'])));
  // Also ends what an earlier drawing has bound.
  globalThis.NalvoCatalogOrder?.bind({
    container: host,
    disabled: disabled || !canUpdate,
    groupAttribute: 'categoryParentId',
    onReorder: (ids, movedId) => onReorder?.(reorderOf(categories, ids, movedId), movedId),
  });
  return rows.length;
}

/** Siblings out of sight keep their places. */
function reorderOf(categories: readonly CountedCategory[], shownIds: number[], movedId: number): CategoryReorder {
  const moved = categories.find(({ id }) => Number(id) === movedId)!;
  const parent = parentId(moved);
  const siblings = categories.filter(category => parentId(category) === parent).map(({ id }) => Number(id));
  return {
    parent_category_id: parent,
    category_ids: globalThis.NalvoCatalogOrder!.mergeVisibleOrder(siblings, shownIds),
    expected_category_ids: siblings,
  };
}
