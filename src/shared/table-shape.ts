import type { Table } from './records';

/** How a table is drawn. Big tables of no known shape are round. */
export function cashierTableShape({ table_type, capacity, max_guests }: Table): 'round' | 'square' {
  const round = table_type ? table_type === 'round' : Number(capacity || max_guests || 0) >= 6;
  return round ? 'round' : 'square';
}
