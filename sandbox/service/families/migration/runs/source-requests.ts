/*
 * Answers what the service allows and what the old system holds. The configuration and the
 * connection test are mostly fixed values, while targets come from the stored outlets and the
 * inspection is computed from the old companies and tables. The inspection takes the clock once
 * and passes that time on, so its tables and row counts describe the same moment.
 */
import { createHash } from 'node:crypto';
import type { TableMode } from '../../../../../src/shared/requests/service/migration/runs';
import type {
  MigrationConfig,
  MigrationTargets,
  SourceInspection,
  SourceTestResult,
} from '../../../../../src/shared/requests/service/migration/source';
import { type Family, newRoutes, type Service } from '../../../service';
import { isFreeOutlet } from './free-outlets';
import { OLD_COMPANIES } from './old-companies';
import { selectedTables, sourceTables } from './source-tables';

const BASE = '/api/zorim/migrations';
const COLUMNS_A_TABLE = 17;

/**
 * Holds the part of the answer that stays the same; `transfer_configured` is added on request.
 */
const CONFIG: MigrationConfig = {
  adapter_version: 'vorn-8 · 4.2.0',
  source_configured: true,
  enabled: true,
  commit_enabled: true,
  source_frozen: false,
  approved_plan_hash_configured: false,
  money_scale_verified: true,
  timestamp_semantics_verified: true,
  cutover_fence: { capable: true, status: 'ready' },
  ssl_mode: 'REQUIRED',
  money_divisor: 100,
  interactive_cutover_gates_ready: true,
  cutover_gates_ready: false,
};

/** What the service allows, and what it finds in the old system. */
export const migrationSource: Family = service =>
  newRoutes()
    .get(`${BASE}/config`, () => {
      // Read on request rather than on loading, because the key may be put into the environment
      // after this module was loaded.
      const transfer_configured = !!process.env.NALVO_MIGRATION_TRANSFER_SECRET;
      return { data: { ...CONFIG, transfer_configured } satisfies MigrationConfig };
    })
    .get(`${BASE}/targets`, () => ({ data: targets(service) }))
    .post(`${BASE}/source/test`, () => {
      const data: SourceTestResult = {
        server_version: '8.0.36',
        session_read_only: true,
        account_read_only: true,
        cutover_fence: { capable: true, status: 'ready' },
        tls: { encrypted: true, version: 'TLSv1.3' },
        latency_ms: 23,
      };
      return { data };
    })
    .post(`${BASE}/source/inspect`, () => ({ data: inspection(service.now()) }));

function targets(service: Service): MigrationTargets {
  // Whether an outlet can be merged into is asked anew each time, as it depends on the service's
  // present records.
  const stores = service.records.list('stores').map(store => ({
    id: store.id,
    company_id: store.company_id!,
    name: String(store['name']),
    merge_eligible: isFreeOutlet(service, store),
  }));
  return { stores };
}

function inspection(at: number): SourceInspection {
  const tables = sourceTables(at);
  // The widest scope there is. With `include_lifetime` the window runs from 0 to `at` before the
  // local bounds or the zone are looked at, so these may stay empty here.
  const everything = {
    enterprise_ids: OLD_COMPANIES.map(({ id }) => id),
    shop_ids: OLD_COMPANIES.flatMap(({ shops }) => shops.map(({ id }) => id)),
    include_lifetime: true,
    range_start_local: null,
    range_end_local: null,
    timezone: '',
  };
  // `selectedTables` maps the list that `sourceTables` gives for the same time, so both have the
  // same order and `rows[place]` below belongs to the table at that place. Filtering or sorting
  // one of them alone would mix up the estimates.
  const rows = selectedTables(everything, at);
  const count = (mode: TableMode) => tables.filter(table => table.mode === mode).length;
  // The fingerprint covers names and their order, not rows or columns. Monthly tables carry their
  // month in the name, so it changes when the kept months move on.
  const names = tables.map(({ schema, name }) => `${schema}.${name}`);
  return {
    object_counts: {
      schemas: new Set(tables.map(({ schema }) => schema)).size,
      tables: tables.length,
      columns: tables.length * COLUMNS_A_TABLE,
    },
    modes: { native: count('native'), archive: count('archive'), excluded: count('excluded') },
    fingerprint: createHash('sha256').update(names.join()).digest('hex'),
    tables: tables.map(({ schema, name, mode, targets, date }, place) => ({
      schema_name: schema,
      table_name: name,
      migration_mode: mode,
      target_tables: targets,
      date_column: date,
      estimated_rows: rows[place]!.selected_rows ?? 0,
    })),
    tenants: {
      enterprises: OLD_COMPANIES.map(({ id, name, code }) => ({ id, enterprise_name: name, enterprise_code: code })),
      shops: OLD_COMPANIES.flatMap(({ id, shops }) =>
        shops.map(shop => ({ id: shop.id, enterprise_id: id, shop_name: shop.name, code: shop.code })),
      ),
    },
  };
}
