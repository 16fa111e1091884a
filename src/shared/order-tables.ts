import type { Order } from './records';

/** Merged bills have several tables, and guests may sit at none. */
export function tablesOf({ table_id, table_ids }: Pick<Order, 'table_id' | 'table_ids'>): number[] {
  const ids = table_ids?.length ? table_ids : [table_id];
  return ids.map(Number).filter(id => id > 0);
}
