import type { Barcode, Category, Item, Option, PosData, Variant } from '../../shared/records';
import { lookIntoRowsLater, sameRows } from './row-check';

/** The register data, or a copy of it with only some products in `items` and all of them in `catalogItems`. */
export type GridData = PosData & { catalogItems?: Item[] };

/** The catalog's rows by their ids, as the rows hold them. */
export interface CatalogIndex {
  items: ReadonlyMap<number, Item>;
  categories: ReadonlyMap<number, Category>;
  /** By item. */
  options: ReadonlyMap<number, Option[]>;
  variants: ReadonlyMap<number, Variant[]>;
  barcodes: ReadonlyMap<number, Barcode[]>;
  variantRecords: ReadonlyMap<number, Variant>;
}

type Rows<Row> = readonly Row[] | null | undefined;

interface KnownIndex {
  rows: readonly object[];
  keys: unknown[];
  index: Map<unknown, unknown>;
}

const posCatalogIndexes = new WeakMap<readonly object[], Map<string, KnownIndex>>();

/** Rows by a field. The same index comes back as long as the list and that field of its rows stay the same. */
export function posIndexedRows<Row extends object>(
  rows: Rows<Row>,
  key?: string,
  grouped?: false,
  numeric?: boolean,
): Map<number, Row>;
export function posIndexedRows<Row extends object>(
  rows: Rows<Row>,
  key: string,
  grouped: true,
  numeric?: boolean,
): Map<number, Row[]>;
export function posIndexedRows(
  rows: Rows<object>,
  key = 'id',
  grouped = false,
  numeric = false,
): Map<unknown, unknown> {
  if (!rows) return new Map();
  const indexes = posCatalogIndexes.get(rows) ?? new Map<string, KnownIndex>();
  posCatalogIndexes.set(rows, indexes);
  const name = `${key}:${grouped}:${numeric}`;
  const known = indexes.get(name);
  if (known && sameRows(known.rows, rows)) {
    lookIntoRowsLater(known, () => hasKeys(known, key) || !indexes.delete(name));
    return known.index;
  }

  const keys = rows.map(row => fieldOf(row, key));
  const index = new Map<unknown, unknown>();
  rows.forEach((row, place) => {
    const value = numeric ? Number(keys[place]) : keys[place];
    if (Number.isNaN(value)) return;
    if (!grouped) {
      // Ids that are only alike as numbers: the first row stays.
      if (!numeric || !index.has(value)) index.set(value, row);
      return;
    }
    const group = index.get(value) as object[] | undefined;
    if (group) group.push(row);
    else index.set(value, [row]);
  });
  indexes.set(name, { rows: [...rows], keys, index });
  return index;
}

function hasKeys({ rows, keys }: KnownIndex, key: string): boolean {
  return rows.every((row, place) => Object.is(fieldOf(row, key), keys[place]));
}

function fieldOf(row: object, key: string): unknown {
  return (row as Record<string, unknown>)[key];
}

export function posCatalogIndex(data: GridData): CatalogIndex {
  return {
    items: posIndexedRows(data.catalogItems ?? data.items),
    categories: posIndexedRows(data.categories),
    options: posIndexedRows(data.options, 'item_id', true),
    variants: posIndexedRows(data.variants, 'item_id', true),
    variantRecords: posIndexedRows(data.variants),
    barcodes: posIndexedRows(data.itemBarcodes, 'item_id', true),
  };
}
