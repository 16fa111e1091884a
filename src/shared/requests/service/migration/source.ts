/*
 * Types alone, with nothing left at run time: each key joins an HTTP method and an address, and
 * the `reply` under it is the JSON body, with its content in `data`. Configuration and targets are
 * read with GET, while the test and the inspection of the source are POSTs. Many fields are
 * optional, so a reader has to tell an absent flag from one that is false.
 */
import type { CodedMessage, TableMode } from './runs';

/** What the service allows of a migration, and what it finds in the earlier system. */
export interface MigrationSourceRequests {
  'GET /api/zorim/migrations/config': { reply: { data: MigrationConfig } };
  'GET /api/zorim/migrations/targets': { reply: { data: MigrationTargets } };
  'POST /api/zorim/migrations/source/test': { reply: { data: SourceTestResult } };
  'POST /api/zorim/migrations/source/inspect': { reply: { data: SourceInspection } };
}

/** What the service allows of a migration. */
export interface MigrationConfig {
  adapter_version?: string;
  source_configured?: boolean;
  enabled?: boolean;
  commit_enabled?: boolean;
  source_frozen?: boolean;
  approved_plan_hash_configured?: boolean;
  money_scale_verified?: boolean;
  timestamp_semantics_verified?: boolean;
  cutover_fence?: { capable?: boolean; status?: string };
  ssl_mode?: string;
  /**
   * May come as text, so convert it before calculating: "100" + 1 gives "1001", not 101.
   */
  money_divisor?: number | string;
  interactive_cutover_gates_ready?: boolean;
  cutover_gates_ready?: boolean;
  /** The key that offline packages are sealed with is set. */
  transfer_configured?: boolean;
}

export interface MigrationTargets {
  stores: { id: number; company_id: number; name: string; merge_eligible?: boolean }[];
}

export interface SourceTestResult {
  server_version: string;
  session_read_only?: boolean;
  account_read_only?: boolean;
  /**
   * `blocker` can be absent as well as null; a check against null alone lets undefined through.
   */
  cutover_fence?: { capable?: boolean; status?: string; blocker?: CodedMessage | null };
  tls?: { encrypted?: boolean; version?: string };
  latency_ms: number;
}

export interface SourceInspection {
  object_counts: { schemas: number; tables: number; columns: number };
  /**
   * Has the same key type as `migration_mode` below, so a table's mode finds its count directly.
   */
  modes: Record<TableMode, number>;
  fingerprint: string;
  tables: {
    schema_name: string;
    table_name: string;
    migration_mode: TableMode;
    target_tables: string[];
    date_column: string | null;
    estimated_rows: number;
  }[];
  tenants: { enterprises: SourceEnterprise[]; shops: SourceShop[] };
}

export interface SourceEnterprise {
  id: string | number;
  enterprise_name?: string;
  enterprise_code?: string;
}

export interface SourceShop {
  id: string | number;
  /**
   * Matches the `id` of a `SourceEnterprise`. Either side may be text or a number, and 7 === "7"
   * is false, so bring both to one type before comparing.
   */
  enterprise_id: string | number;
  shop_name?: string;
  code?: string;
}
