/*
 * Puts items and combos into one selling order and remembers it for as long as the rows stay the
 * same. A call first compares the rows with the remembered ones; on a match it returns the same
 * array and leaves a closer look at the sorted fields for later. Callers may therefore rely on the
 * array's identity, and must not sort or change it.
 */
import type { Combo, Item, PosData } from '../../../shared/records';
import { lookIntoRowsLater, sameRows } from '../row-check';

/** An item or a combo of the catalog. */
export type Product = { kind: 'item'; row: Item } | { kind: 'combo'; row: Combo };

/** What the order of a row depends on. */
interface SortedRow {
  name: string;
  is_recommended?: unknown;
  sort_order?: unknown;
}

interface KnownOrder {
  itemRows: readonly Item[];
  comboRows: readonly Combo[];
  /** What each row was sorted by. */
  marks: readonly SortedRow[];
  products: readonly Product[];
}

const posCatalogOrdering = new WeakMap<object, KnownOrder>();
const NONE: readonly never[] = [];

/** The products as the outlet has sorted them, else the recommended ones first and all by name. */
export function posOrderedProducts(data: Partial<Pick<PosData, 'items' | 'combos'>>): readonly Product[] {
  const { items = NONE, combos = NONE } = data;
  // The list itself is the key and not the wrapper, so a fresh copy of the data around the same
  // `items` still finds its order.
  const owner = data.items ?? data.combos ?? data;
  const known = posCatalogOrdering.get(owner);
  if (known && sameRows(known.itemRows, items) && sameRows(known.comboRows, combos)) {
    // Edits inside a row are found only here: this call still returns the old order, and the next
    // one sorts again.
    lookIntoRowsLater(known, () => isSorted(known) || !posCatalogOrdering.delete(owner));
    return known.products;
  }

  const ofItems = items.map((row): Product => ({ kind: 'item', row }));
  const ofCombos = combos.map((row): Product => ({ kind: 'combo', row }));
  const rows: SortedRow[] = [...items, ...combos];
  const products = rows.some(hasSavedPlace)
    ? [...ofItems.sort(bySavedOrder), ...ofCombos.sort(bySavedOrder)]
    : [...ofItems, ...ofCombos].sort(byDefault);
  const marks = rows.map(({ name, is_recommended, sort_order }) => ({ name, is_recommended, sort_order }));
  // Copies, since the live arrays may have rows replaced or added later and would then be compared
  // with themselves.
  posCatalogOrdering.set(owner, { itemRows: [...items], comboRows: [...combos], marks, products });
  return products;
}

function isSorted({ itemRows, comboRows, marks }: KnownOrder): boolean {
  const rows: SortedRow[] = [...itemRows, ...comboRows];
  return rows.every(({ name, is_recommended, sort_order }, place) => {
    const mark = marks[place]!;
    return name === mark.name && is_recommended === mark.is_recommended && sort_order === mark.sort_order;
  });
}

function hasSavedPlace({ sort_order }: SortedRow): boolean {
  // Doesn't convert, so '1' as text, null and NaN all count as no place.
  return Number.isFinite(sort_order);
}

function bySavedOrder(one: Product, other: Product): number {
  const [place, otherPlace] = [placeOf(one.row), placeOf(other.row)];
  // Equal places are caught first, because Infinity minus Infinity is NaN and no usable result for
  // a sort.
  return place === otherPlace ? byDefault(one, other) : place - otherPlace;
}

function placeOf(row: SortedRow): number {
  return hasSavedPlace(row) ? (row.sort_order as number) : Number.POSITIVE_INFINITY;
}

function byDefault({ row: one }: Product, { row: other }: Product): number {
  return Number(!!other.is_recommended) - Number(!!one.is_recommended) || one.name.localeCompare(other.name);
}
