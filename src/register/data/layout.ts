import type { Table, TableGroup } from '../../shared/records';
import { keptRead } from '../../shell/request/request-cache';
import { cacheKeys } from './cache-keys';
import type { KeptRead } from './kept-reads';
import type { Load } from './load';

/** The outlet's tables and their areas, as the service sends them. */
export interface TableLayout {
  tables: Table[];
  table_groups: TableGroup[];
  table_count?: number;
}

const FRESH_MS = 5000;
/** The catalog does with tables that are a little older. */
const CATALOG_GRACE_MS = 10_000;

export async function readLayout(load: Load, read: KeptRead): Promise<TableLayout> {
  if (load.ordersAlone) return { tables: [], table_groups: [], table_count: 0 };
  const key = cacheKeys.posLayout();
  const known = load.onTablet && load.view === 'catalog' && keptRead<TableLayout>(key, CATALOG_GRACE_MS);
  return known || read(key, 'pos-tables', { maxAgeMs: FRESH_MS, given: load.startup?.posLayout });
}
