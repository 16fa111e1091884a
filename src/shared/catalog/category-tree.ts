import type { Category } from '../records';

/** A category with how deep it lies. */
export type CategoryTreeRow = Category & { _depth: number };

/** All categories in the order in which they are shown: each one right below its parent. */
export function categoryTreeRows(categories: readonly Category[], isSorted = false): CategoryTreeRow[] {
  const children = childrenByParent(categories);
  if (!isSorted) for (const siblings of children.values()) siblings.sort(bySavedOrder);
  const rows: CategoryTreeRow[] = [];
  const listed = new Set<number>();
  const list = (category: Category, depth: number) => {
    const id = Number(category.id);
    if (listed.has(id)) return;
    listed.add(id);
    rows.push({ ...category, _depth: depth });
    for (const child of children.get(id) ?? []) list(child, depth + 1);
  };
  for (const root of children.get(NO_PARENT) ?? []) list(root, 0);
  // What is left has lost its parent, or lies in a ring.
  for (const category of categories) list(category, 0);
  return rows;
}

/** The id of a category and of all below it. */
export function categoryBranchIds(categories: readonly Category[], id: number | string): Set<number> {
  const children = childrenByParent(categories);
  const branch = new Set([Number(id)]);
  for (const member of branch) for (const child of children.get(member) ?? []) branch.add(Number(child.id));
  return branch;
}

/** The topmost category above this one. */
export function categoryRootId(categories: readonly Category[], id: number | string): number | null {
  const root = categoryPath(categories, id)[0];
  return root ? Number(root.id) : null;
}

/** "Drinks / Coffee / Iced" */
export function categoryPathLabel(categories: readonly Category[], id: number | string): string {
  return categoryPath(categories, id)
    .map(({ name }) => name)
    .join(' / ');
}

/** From the topmost category down to this one. */
export function categoryPath(categories: readonly Category[], id: number | string): Category[] {
  const byId = new Map(categories.map(category => [Number(category.id), category]));
  const path = new Set<Category>();
  let category = byId.get(Number(id));
  while (category && !path.has(category)) {
    path.add(category);
    category = byId.get(parentOf(category));
  }
  return [...path].reverse();
}

const NO_PARENT = 0;

function parentOf(category: Category): number {
  const parent = Number(category.parent_category_id);
  return Number.isInteger(parent) && parent > 0 ? parent : NO_PARENT;
}

function childrenByParent(categories: readonly Category[]): Map<number, Category[]> {
  const children = new Map<number, Category[]>();
  for (const category of categories) {
    const parent = parentOf(category);
    const siblings = children.get(parent);
    if (siblings) siblings.push(category);
    else children.set(parent, [category]);
  }
  return children;
}

function bySavedOrder(one: Category, other: Category): number {
  return (Number(one.sort_order) || 0) - (Number(other.sort_order) || 0) || one.name.localeCompare(other.name);
}
