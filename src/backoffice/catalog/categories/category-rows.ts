/*
 * Turns a flat list of categories into the rows of a tree, in the order they are drawn. `model`
 * groups the categories by parent, adds up the items of each branch, finds the ids that a search
 * keeps, and then walks down from the roots. Ids pass through `Number` before they serve as keys,
 * so that 5 and '5' are the same category.
 */
import type { Category } from '../../../shared/records';

/** As the catalog's list has it. */
export type CountedCategory = Category & { item_count?: number };

export interface CategoryRow extends CountedCategory {
  _depth: number;
  /**
   * True in the rows that `model` returns, since the others are left out.
   */
  _visible: boolean;
  _hasChildren: boolean;
  /**
   * During a search this tells whether a child is among the found, not what was opened by hand.
   */
  _expanded: boolean;
  /** Its own items and those of all categories below it. */
  total_count: number;
}

export interface TreeView {
  /** The ids of the categories that show what lies below them. */
  expanded?: Iterable<number>;
  /**
   * While this has more than blanks, `expanded` no longer decides what is in sight.
   */
  query?: string;
}

interface CategoryModel {
  rows: CategoryRow[];
  byId: Map<number, CountedCategory>;
  totals: Map<number, number>;
}

/**
 * Null, a missing value, zero and text that is no number all give null, as NaN > 0 is false too.
 */
export function parentId({ parent_category_id }: Category): number | null {
  const parent = Number(parent_category_id);
  return parent > 0 ? parent : null;
}

/**
 * A missing or unreadable count is 0, and so is a negative one: '4' gives 4, -2 gives 0.
 */
export function directCount({ item_count }: CountedCategory): number {
  return Math.max(0, Number(item_count) || 0);
}

export function secondName({ bilingual_name, name_zh }: Category): string {
  return bilingual_name || name_zh || '';
}

/** The rows of the tree that are in sight, from top to bottom. */
export function model(
  categories: readonly CountedCategory[],
  { expanded = [], query = '' }: TreeView = {},
): CategoryModel {
  const byId = new Map(categories.map(category => [Number(category.id), category]));
  const children = childrenByParent(categories, byId);
  const totals = totalCounts(categories, children);
  const found = query.trim() ? withAncestors(categories, byId, query) : null;
  const open = new Set([...expanded].map(Number));
  const rows: CategoryRow[] = [];
  const reached = new Set<number>();

  const walk = (category: CountedCategory, depth: number, isInSight: boolean) => {
    const id = Number(category.id);
    // Ends the walk in a circle of parents, and keeps the last loop from listing a category twice.
    if (reached.has(id)) return;
    reached.add(id);
    const below = children.get(id) ?? [];
    const isExpanded = found ? below.some(child => found.has(Number(child.id))) : open.has(id);
    const row = {
      ...category,
      _depth: depth,
      _visible: found ? found.has(id) : isInSight,
      _hasChildren: below.length > 0,
      _expanded: isExpanded,
      total_count: totals.get(id)!,
    };
    if (row._visible) rows.push(row);
    // Goes below hidden rows too: their descendants must count as reached, or the last loop would
    // put them at the top, in sight.
    for (const child of below) walk(child, depth + 1, isInSight && isExpanded);
  };
  for (const root of children.get(null) ?? []) walk(root, 0, true);
  // Those left over name each other as parents.
  for (const category of categories) walk(category, 0, true);
  return { rows, byId, totals };
}

/** One whose parent isn't in the list stands at the top. */
function childrenByParent(categories: readonly CountedCategory[], byId: ReadonlyMap<number, unknown>) {
  const children = new Map<number | null, CountedCategory[]>();
  for (const category of categories) {
    const parent = parentId(category);
    const place = parent !== null && byId.has(parent) ? parent : null;
    const siblings = children.get(place);
    if (siblings) siblings.push(category);
    else children.set(place, [category]);
  }
  // Without a usable sort_order a category counts as 0, and equal ones go by id: ids 4, 9 and 7
  // with orders 1, 0 and 0 come out as 7, 9, 4.
  const order = ({ sort_order }: Category) => Number(sort_order) || 0;
  for (const siblings of children.values())
    siblings.sort((one, other) => order(one) - order(other) || Number(one.id) - Number(other.id));
  return children;
}

/**
 * Adds up from the bottom and keeps each total, so that no branch is summed twice. A category with
 * 2 items of its own and children with 3 and 4 gets 9.
 */
function totalCounts(
  categories: readonly CountedCategory[],
  children: ReadonlyMap<number | null, readonly CountedCategory[]>,
): Map<number, number> {
  const totals = new Map<number, number>();
  const above = new Set<number>();
  const count = (category: CountedCategory): number => {
    const id = Number(category.id);
    // `above` holds the path down to here; an id that comes up again on its own path adds nothing,
    // which ends a circle.
    if (above.has(id)) return 0;
    const known = totals.get(id);
    if (known !== undefined) return known;
    above.add(id);
    const total = (children.get(id) ?? []).reduce((sum, child) => sum + count(child), directCount(category));
    above.delete(id);
    totals.set(id, total);
    return total;
  };
  for (const category of categories) count(category);
  return totals;
}

/** The ids of those that a search finds, and of all above them. */
function withAncestors(
  categories: readonly CountedCategory[],
  byId: ReadonlyMap<number, CountedCategory>,
  query: string,
): Set<number> {
  const needle = query.trim().toLowerCase();
  const found = new Set<number>();
  for (const category of categories) {
    if (!`${category.name} ${secondName(category)}`.toLowerCase().includes(needle)) continue;
    let next: CountedCategory | undefined = category;
    // An id found earlier already brought its ancestors along, so the climb can stop there. This
    // also ends a circle of parents.
    while (next && !found.has(Number(next.id))) {
      found.add(Number(next.id));
      next = byId.get(parentId(next) ?? 0);
    }
  }
  return found;
}
