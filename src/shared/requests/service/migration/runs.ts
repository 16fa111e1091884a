/**
 * Planning, starting and following migrations. Plans and full refreshes ask with `Prefer: respond-async`: the answer comes
 * at once, and the rows are counted after it.
 */
export interface MigrationRunRequests {
  'GET /api/zorim/migrations/runs': { reply: { data: MigrationRun[] } };
  'GET /api/zorim/migrations/runs/{id}': { reply: { data: MigrationRun } };
  'POST /api/zorim/migrations/continuation': { sent: MigrationPlanRequest; reply: { data: ContinuationResult } };
  'POST /api/zorim/migrations/plans': { sent: AskedPlan; reply: { data: MigrationRun } };
  'POST /api/zorim/migrations/runs/{id}/resync': {
    sent: { mode: 'full_refresh' | 'final_cutover' };
    /** The next cycle. */
    reply: { data: MigrationRun };
  };
  /** Only the plan that was reviewed is started. */
  'POST /api/zorim/migrations/runs/{id}/start': { sent: { plan_hash: string }; reply: { data: StartResult } };
  'POST /api/zorim/migrations/runs/{id}/capture': { sent: { plan_hash: string }; reply: object };
  'POST /api/zorim/migrations/runs/{id}/pause': { reply: object };
  'POST /api/zorim/migrations/runs/{id}/resume': { reply: object };
  'POST /api/zorim/migrations/runs/{id}/cancel': { reply: object };
  /** Whether what was staged can be taken away. */
  'GET /api/zorim/migrations/runs/{id}/reset': { reply: { data: CleaningAssessment } };
  'POST /api/zorim/migrations/runs/{id}/reset': { sent: { confirmation: string }; reply: object };
}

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
  scope?: Partial<Omit<MigrationPlanRequest, 'run_mode' | LocalBounds>> & { full_snapshot_refresh?: boolean };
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

/** A preview that is made again leaves out the bounds as they were entered. */
type AskedPlan = Omit<MigrationPlanRequest, LocalBounds> & Partial<Pick<MigrationPlanRequest, LocalBounds>>;
type LocalBounds = 'range_start_local' | 'range_end_local';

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

interface CleaningAssessment {
  eligible: boolean;
  blockers?: { message?: string }[];
  /** What the operator has to type. */
  confirmation_phrase: string;
}
