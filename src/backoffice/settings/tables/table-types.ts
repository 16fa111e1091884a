/*
 * Names the kinds of table, with their labels and icons, and decides which tables a filter lets
 * through. `typeOf` settles the kind of a row, and `filtered` relies on it, so a table without a
 * stored type is still found under the kind that its size gives.
 */
import type { IconNode } from 'lucide';
import type { Table } from '../../../shared/records';
import type { TableFilters } from '../../../shell/state-fields';

export type TableType = NonNullable<Table['table_type']>;

const legs = (d: string): IconNode => [['path', { d }]];
const FLAT = 'M3 7h18M7 7v11M17 7v11';
/**
 * The bar can be appended to the same path because its capital M starts a new stroke at an
 * absolute point.
 */
const FRAMED = legs(`${FLAT}M7 12.5h10`);
const ROUND: IconNode = [['ellipse', { cx: 12, cy: 8, rx: 9, ry: 3 }], ...legs('M12 11v7M8 18h8')];

/** Round tables, and the others by their size; `guests` is what a new one is for. */
export const types: readonly { key: TableType; label: string; guests: number; shape: IconNode }[] = [
  { key: 'small', label: 'Small table', guests: 2, shape: legs(FLAT) },
  { key: 'middle', label: 'Middle table', guests: 4, shape: FRAMED },
  { key: 'big', label: 'Big table', guests: 6, shape: FRAMED },
  { key: 'round', label: 'Round table', guests: 8, shape: ROUND },
];

/** Older tables have no type: their size tells it. */
export function typeOf({ table_type, capacity = 4 }: Pick<Table, 'table_type' | 'capacity'>): TableType {
  // A stored type that isn't in the list counts as missing, so the size decides then too.
  const known = types.find(({ key }) => key === table_type);
  if (known) return known.key;
  // Up to 2 guests is 'small', 3 and 4 are 'middle', 5 and more are 'big'. 'round' is never
  // derived from the size.
  if (capacity <= 2) return 'small';
  return capacity > 4 ? 'big' : 'middle';
}

/**
 * The three conditions must all hold, and an empty one lets every row through. The order of the
 * rows stays, and the given list isn't changed.
 */
export function filtered(rows: readonly Table[], { group, query, type }: Omit<TableFilters, 'storeId'>): Table[] {
  const words = query.trim().toLowerCase();
  return rows.filter(row => {
    // The filter holds text, so the id is turned into text before comparing: 4 matches '4'.
    const isOfGroup = !group || (group === 'ungrouped' ? !row.table_group_id : String(row.table_group_id) === group);
    // Every text includes the empty string, so a blank query finds all rows, also those without a
    // code.
    const isFound = [row.name, row.code ?? ''].some(text => text.toLowerCase().includes(words));
    return isOfGroup && isFound && (!type || type === typeOf(row));
  });
}
