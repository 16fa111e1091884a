import { isOff } from '../../../shared/flags';
import type { Category } from '../../../shared/records';

/** The categories right below one; below none: the topmost. One whose parent is missing stands nowhere. */
export function childrenOf(categories: readonly Category[], parent: number | null): Category[] {
  return categories
    .filter(({ parent_category_id }) => Number(parent_category_id ?? 0) === (parent ?? 0))
    .sort((one, other) => orderOf(one) - orderOf(other) || one.name.localeCompare(other.name));
}

export function find(categories: readonly Category[], id: number | null): Category | undefined {
  return categories.find(category => Number(category.id) === id);
}

export function isEnabled({ active, delete_time }: Category): boolean {
  return !isOff(active) && !delete_time;
}

/** The place behind all others of the same parent. */
export function nextOrder(categories: readonly Category[], parent: number | null): number {
  return Math.max(0, ...childrenOf(categories, parent).map(orderOf)) + 1;
}

function orderOf({ sort_order }: Category): number {
  return Number(sort_order) || 0;
}
