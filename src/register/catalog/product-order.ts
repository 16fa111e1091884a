/*
 * Puts items and combos into one sorted list and keeps it for as long as nothing that decides the
 * order has changed. A call first looks up what is stored for its items array and compares rows,
 * names, recommendations and places with the marks taken then. If all agree, the caller gets the
 * very same array back, so callers can tell an unchanged menu by identity; otherwise the list is
 * sorted anew and stored.
 */
import type { Combo, Item, PosData } from '../../shared/records';

/** An item or a combo of the catalog. */
export type Product = { kind: 'item'; row: Item } | { kind: 'combo'; row: Combo };

/** What the order of a row depends on. */
interface SortedRow {
  name: string;
  is_recommended?: unknown;
  sort_order?: unknown;
}

interface KnownOrder {
  items: readonly Item[];
  combos: readonly Combo[];
  /** Each row with what it was sorted by. */
  marks: readonly (SortedRow & { row: object })[];
  products: readonly Product[];
}

const posCatalogOrdering = new WeakMap<object, KnownOrder>();
/**
 * One shared empty list, because a missing list is compared by identity too: a new [] at each call
 * would never match the stored one.
 */
const NONE: readonly never[] = [];

/** The products as the outlet has sorted them, else the recommended ones first and all by name. */
export function posOrderedProducts(data: Partial<Pick<PosData, 'items' | 'combos'>>): readonly Product[] {
  const { items = NONE, combos = NONE } = data;
  const owner = data.items ?? data.combos ?? data;
  const known = posCatalogOrdering.get(owner);
  if (known?.items === items && known.combos === combos && isCurrent(known)) return known.products;

  const ofItems = items.map((row): Product => ({ kind: 'item', row }));
  const ofCombos = combos.map((row): Product => ({ kind: 'combo', row }));
  const rows: SortedRow[] = [...items, ...combos];
  // A single row with a saved place switches the whole list to saved order, and then all items
  // come before all combos.
  const products = rows.some(hasSavedPlace)
    ? [...ofItems.sort(bySavedOrder), ...ofCombos.sort(bySavedOrder)]
    : [...ofItems, ...ofCombos].sort(byDefault);
  // The values are copied since a row may be edited in place, which leaves the arrays and the row
  // objects identical.
  const marks = rows.map(row => {
    const { name, is_recommended, sort_order } = row;
    return { row, name, is_recommended, sort_order };
  });
  posCatalogOrdering.set(owner, { items, combos, marks, products });
  return products;
}

/** Asked at every repaint, of every product. */
function isCurrent({ items, combos, marks }: KnownOrder): boolean {
  if (marks.length !== items.length + combos.length) return false;
  for (const [place, mark] of marks.entries()) {
    // Marks run through the items first: with 3 items, place 4 is combos[1].
    const row: SortedRow = items[place] ?? combos[place - items.length]!;
    if (row !== mark.row || row.name !== mark.name) return false;
    if (row.is_recommended !== mark.is_recommended || row.sort_order !== mark.sort_order) return false;
  }
  return true;
}

function hasSavedPlace({ sort_order }: SortedRow): boolean {
  // Nothing is converted here: 0 is a place, while null and the text '5' are none.
  return Number.isFinite(sort_order);
}

function bySavedOrder(one: Product, other: Product): number {
  const [place, otherPlace] = [placeOf(one.row), placeOf(other.row)];
  // Equal places are caught before subtracting, as two rows without one would give Infinity -
  // Infinity, which is NaN.
  return place === otherPlace ? byDefault(one, other) : place - otherPlace;
}

function placeOf(row: SortedRow): number {
  return hasSavedPlace(row) ? (row.sort_order as number) : Number.POSITIVE_INFINITY;
}

function byDefault({ row: one }: Product, { row: other }: Product): number {
  return Number(!!other.is_recommended) - Number(!!one.is_recommended) || one.name.localeCompare(other.name);
}
