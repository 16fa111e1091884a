import type { Table } from '../../../shared/records';
import type { TableFilters } from '../../../shell/state-fields';

export type TableType = NonNullable<Table['table_type']>;

/** Round tables, and the others by their size; `guests` is what a new one is for. */
export const types: readonly { key: TableType; label: string; guests: number }[] = [
  { key: 'small', label: 'Small table', guests: 2 },
  { key: 'middle', label: 'Middle table', guests: 4 },
  { key: 'big', label: 'Big table', guests: 6 },
  { key: 'round', label: 'Round table', guests: 8 },
];

/** Older tables have no type: their size tells it. */
export function typeOf({ table_type, capacity = 4 }: Pick<Table, 'table_type' | 'capacity'>): TableType {
  const known = types.find(({ key }) => key === table_type);
  if (known) return known.key;
  if (capacity <= 2) return 'small';
  return capacity > 4 ? 'big' : 'middle';
}

export function filtered(rows: readonly Table[], { group, query, type }: Omit<TableFilters, 'storeId'>): Table[] {
  const words = query.trim().toLowerCase();
  return rows.filter(row => {
    const isOfGroup = !group || (group === 'ungrouped' ? !row.table_group_id : String(row.table_group_id) === group);
    const isFound = [row.name, row.code ?? ''].some(text => text.toLowerCase().includes(words));
    return isOfGroup && isFound && (!type || type === typeOf(row));
  });
}
