/** One read-only plan and the migration that carries it out: both are the same record. Times are epoch milliseconds. */
export interface MigrationRun {
  public_id: string;
  /** Ties a start to the plan that was reviewed; missing until the preview has finished. */
  plan_hash?: string | null;
  /** An initial cutover when it is missing. */
  run_mode?: RunMode;
  cycle_number?: number;
  /** The run whose next cycle this is. */
  parent_public_id?: string | null;
  status?: RunStatus | (string & {});
  create_time: number;
  update_time?: number;
  /** When the import began; none for a plan. */
  start_time?: number | null;
  completion_time?: number | null;
  include_lifetime?: boolean;
  range_start?: number | null;
  range_end?: number | null;
  scope?: Partial<MigrationPlanRequest> & { full_snapshot_refresh?: boolean };
  /** It failed for workflow gaps alone: what was captured can go on. */
  staging_refreshable?: boolean;

  source_row_count?: number;
  native_row_count?: number;
  archive_row_count?: number;
  excluded_row_count?: number;
  table_count?: number;

  tables?: PlanTable[];
  /** What was preserved of each source table. */
  source_evidence_checkpoints?: TableCheckpoint[];
  /** What was translated of each. */
  checkpoints?: TableCheckpoint[];
  errors?: RunError[];
  error?: CodedMessage | null;
  warnings?: (string | PlanWarning)[];
  live_verification?: LiveVerification | null;
  summary?: RunSummary;
}

export type RunMode = 'initial_cutover' | 'live_staging' | 'live_resync';

export type RunStatus =
  | 'draft'
  | 'inspecting'
  | 'previewing'
  | 'ready'
  | 'queued'
  | 'running'
  | 'paused'
  | 'completed'
  | 'failed'
  | 'cancelled';

export type TableMode = 'native' | 'archive' | 'excluded';

export interface CodedMessage {
  code?: string;
  message?: string;
}

export interface PlanTable {
  source_schema: string;
  source_table: string;
  migration_mode: TableMode;
  target_tables: string[];
  /** Selects the rows of the window; without one the table is taken whole. */
  date_column: string | null;
  /** None when they could not be counted. */
  selected_rows: number | null;
  status: string;
}

export interface TableCheckpoint {
  source_schema?: string;
  source_table?: string;
  status?: string;
  rows_read?: number;
  rows_failed?: number;
  update_time?: number | null;
  error_json?: string | null;
}

export interface RunError extends CodedMessage {
  source_schema?: string;
  source_table?: string;
  resolved?: boolean;
  create_time?: number;
}

export interface PlanWarning extends CodedMessage {
  table?: string;
  cause_code?: string;
  expected_rows?: number;
  actual_rows?: number;
}

export interface ProgressReport {
  label?: string;
  stage?: string;
  processed?: number;
  total?: number;
  failed?: number;
  finished?: boolean;
  current_table?: string;
  started_time?: number;
  update_time?: number;
  /** Of a preview only, like the next two. */
  completed_tables?: number;
  total_tables?: number;
  rows_hashed?: number;
}

export interface LiveVerification {
  progress?: ProgressReport;
  /** "present" while a worker is attached, "exited" after it ended. */
  worker_status?: string;
  last_interruption?: { time: number; message: string } | null;
}

/** Every member may be missing. */
export interface RunSummary {
  preview_progress?: ProgressReport;
  finalization_progress?: ProgressReport;
  order_history_finalization?: { orders?: number; completed?: number; failed?: number };
  catalog_finalization?: { items?: number; completed?: number; categories?: number; failed?: number };
  promotion_scope_finalization?: { completed?: number; failed?: number };
  cutover_readiness?: { status?: string; blocking_table_count?: number; blockers?: ReadinessBlocker[] };
  source_verification?: { mode?: string; activation_proof?: boolean; row_count?: number; table_count?: number };
  reconciliation?: Reconciliation;
  lineage?: { root_public_id?: string; parent_public_id?: string | null; activation_eligible?: boolean };
  selected?: { enterprises?: NamedSource[]; shops?: NamedSource[] };
  /** The run that took the place of a failed preview. */
  preview_retry?: { run_public_id: string };
  /** Installed from a package: its evidence stays on the PC that made it. */
  offline_transfer?: unknown;
  source_capture?: { complete?: boolean; capture_only?: boolean };
  activation?: { status?: string; policy?: string };
  operational_handover?: { status?: string };
  processing_finished_with_findings?: boolean;
  retired_by_tenant_deletion?: boolean;
}

export interface NamedSource {
  id: string;
  name?: string;
}

export interface ReadinessBlocker {
  code?: string;
  table?: string;
  domain?: string;
  reason?: string;
}

export interface Reconciliation {
  status?: string;
  rows_read?: number;
  rows_mapped?: number;
  rows_archived?: number;
  financial_controls?: { status?: string }[];
  entity_reconciliation?: {
    status?: string;
    records_checked?: number;
    invariants_checked?: number;
    failure_count?: number;
    failures?: { code?: string; table?: string; source_id?: string | number; invariant?: string }[];
    failures_truncated?: boolean;
  };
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
  cutover_fence?: { capable?: boolean; status?: string; blocker?: CodedMessage | null };
  tls?: { encrypted?: boolean; version?: string };
  latency_ms: number;
}

export interface SourceInspection {
  object_counts: { schemas: number; tables: number; columns: number };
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
  enterprise_id: string | number;
  shop_name?: string;
  code?: string;
}

export interface MigrationPlanRequest {
  enterprise_ids: string[];
  shop_ids: string[];
  run_mode: RunMode;
  include_lifetime: boolean;
  /** The window's end is excluded. */
  range_start: number | null;
  range_end: number | null;
  /** The same bounds as they were entered, "2024-01-01T00:00", meant in `timezone`. */
  range_start_local: string | null;
  range_end_local: string | null;
  timezone: string;
  target_mappings: TargetMapping[];
}

export interface TargetMapping {
  source_enterprise_id: string;
  /** None for the entry that says where the company itself goes. */
  source_shop_id: string | null;
  mapping_mode: 'create' | 'merge';
  target_company_id: number | null;
  target_store_id: number | null;
}

/** Whether an earlier run had the same scope. */
export interface ContinuationResult {
  found: boolean;
  action?: string;
  run_public_id?: string;
  status?: string;
}

export interface StartResult {
  status: string;
  already_started?: boolean;
}

/** Figures about a plan's open questions; no source rows and no merchants. */
export interface EvidenceAudit {
  public_id: string;
  status?: string;
  coverage_mode?: 'sample' | 'full';
  audit_hash?: string;
  plan_hash?: string;
  scope_fingerprint?: string;
  source_key?: string;
  error?: CodedMessage | null;
  summary?: AuditSummary;
  report?: { summary?: AuditSummary; entries?: AuditEntry[] };
}

export interface AuditSummary {
  states?: Record<string, number>;
  blockers?: Record<string, number>;
  tables_examined?: number;
  dimension_results?: number;
}

export interface AuditEntry {
  source_table: string;
  dimensions: Record<string, { state?: string; metrics?: { rows_examined?: number }; blockers?: string[] }>;
}

/** How the console's own reading of a run's status goes, which says nothing about the run. */
export interface MigrationPollStatus {
  /** The run that was read last. */
  runId?: string;
  lastSuccess?: number;
  pending?: boolean;
  startedTime?: number;
  error?: string | null;
}
