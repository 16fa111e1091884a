import type { CodedMessage, RunSummary } from './runs';

/** Captures that one installation sends straight to another. */
export interface DirectMigrationRequests {
  'GET /api/zorim/migration2/config': { reply: { data: Migration2Status } };
  'POST /api/zorim/migration2/pairs': { reply: { data: IssuedCode } };
  'POST /api/zorim/migration2/pairs/{id}/rotate': { reply: { data: IssuedCode } };
  'DELETE /api/zorim/migration2/pairs/{id}': { reply: object };
  'POST /api/zorim/migration2/jobs': {
    /** The receiver is named by its origin. */
    sent: { source_run_id: string; receiver_url: string; pairing_code: string };
    reply: object;
  };
  /** The actions are those of `JobAction`. */
  'POST /api/zorim/migration2/jobs/{id}/{action}': {
    sent: {
      /** Only when the receiver has a new one. */
      pairing_code?: string;
      /** Of a resync: the one outlet, with whatever changed there since. */
      source_shop_id?: string;
      policy?: 'upsert_conflicts';
    };
    reply: { data: { reused_pending?: boolean } };
  };
}

/** What this installation knows of both sides of a direct migration. Times are epoch milliseconds. */
export interface Migration2Status {
  /** The key that both installations share is set here. */
  configured: boolean;
  /** This PC reaches the source itself. */
  can_resync_local?: boolean;
  reports_directory: string;
  sources: CapturedSourceRun[];
  pairs: PairingRecord[];
  jobs: TransferJob[];
  operational_imports?: OperationalImport[];
}

/** A run that was prepared on this PC. */
export interface CapturedSourceRun {
  public_id: string;
  /** One text that names them. */
  companies?: string;
  outlets?: { id: string; name?: string }[];
  /** Its ids stand for outlets that have no names. */
  scope?: { shop_ids?: string[] };
  rows: number;
  status: string;
  source_capture?: RunSummary['source_capture'];
  mapping_version: string;
  updated: number;
}

export interface PairingRecord {
  id: string;
  revoked: boolean;
  expires: number;
}

/** The only reply that ever holds the whole code. */
export interface IssuedCode {
  pairing_code: string;
  expires: number;
}

export type JobAction = 'pause' | 'refresh' | 'resume' | 'resync';

export interface TransferJob {
  id: string;
  source_run_id: string;
  /** Its origin. */
  receiver: string;
  mode?: string;
  status: 'queued' | 'running' | 'paused' | 'failed' | 'completed' | 'completed_with_errors';
  /** Words joined by "_". */
  phase?: string;
  next_retry_time?: number | null;
  updated: number;
  error?: CodedMessage | null;
  /** The run on production that imports the capture. */
  imported_run_id?: string | null;
  report_url: string;
  resync_outlet?: { source_shop_id: string; name: string } | null;
  events: JobEvent[];

  snapshot_progress?: SnapshotProgress | null;
  data_bytes_sent?: number;
  total_source_bytes?: number;
  chunks_sent?: number;
  bytes_sent?: number;
  current_table?: string;
  total_rows?: number;
  source_progress?: SourceProgress | null;
  receiver_contact?: { retrying?: boolean; last_success_time?: number } | null;
  /** The last that the receiver said. */
  receiver_progress?: ReceiverProgress | null;
}

export interface JobEvent {
  level: string;
  created: number;
  code?: string;
  message: string;
  detail?: unknown;
}

export interface SnapshotProgress {
  label?: string;
  processed?: number;
  /** None until it has been counted. */
  total?: number;
  completed_tables?: number;
  total_tables?: number;
  snapshot_bytes?: number;
  update_time?: number;
  current_table?: string;
}

/** The fresh capture of a resync. */
export interface SourceProgress {
  captured_rows?: number;
  total_rows?: number;
  captured_tables?: number;
  total_tables?: number;
  status?: string;
  high_water_time?: number;
  current_table?: string;
}

export interface ReceiverProgress {
  observed_time?: number;
  status?: string;
  phase?: string;
  chunks_received?: number;
  worker?: WorkerStatus | null;
  verification_progress?: StageDetail | null;
  native?: ProductionProgress | null;
}

/** How far production is with its import. Ages are seconds at the time of the observation. */
export interface ProductionProgress {
  public_id?: string;
  status?: string;
  phase?: string;
  detail?: StageDetail | null;
  evidence?: { processed_rows?: number; total_rows?: number; completed_tables?: number; total_tables?: number } | null;
  processed_rows?: number;
  total_rows?: number;
  skipped_rows?: number;
  completed_tables?: number;
  total_tables?: number;
  /** None while it is still to come. */
  reconciliation?: string | null;
  reconciliation_findings?: VerificationFindings | null;
  observed_time?: number;
  started_time?: number;
  current_table?: string;
  heartbeat_time?: number;
  heartbeat_age_seconds?: number;
  last_progress_time?: number;
  progress_age_seconds?: number;
  last_activity_time?: number;
  activity_age_seconds?: number;
  worker?: WorkerStatus | null;
  lease_expires_time?: number;
  lease_active?: boolean;
}

export interface StageDetail {
  label?: string;
  stage?: string;
  processed?: number;
  total?: number;
  unit?: string;
  current_table?: string;
  current_file?: string;
  started_time?: number;
  table_processed?: number;
  table_total?: number;
  table_status?: string;
  operation?: string;
  operation_started_time?: number;
  last_read_ms?: number;
  pages_checked?: number;
  completed_tables?: number;
  total_tables?: number;
  failed?: number;
}

export interface WorkerStatus {
  state?: string;
  mode?: string;
  thread_id?: number | string;
  phase?: string;
  signal?: string;
  exit_code?: number;
  error?: { code?: string } | null;
}

export interface VerificationFindings {
  findings?: VerificationFinding[];
  actionable_failure_count?: number;
  failure_count?: number;
  accepted_historical_exception_count?: number;
  retry_guidance?: string;
  truncated?: boolean;
}

/** Shown with whatever else production says of it. */
export interface VerificationFinding {
  code?: string;
  table?: string;
  source_schema?: string;
  source_table?: string;
  metric?: string;
  group?: string;
  source_id?: string | number;
  invariant?: string;
  [more: string]: unknown;
}

/** A run of this installation whose outlets can open before their history is here. */
export interface OperationalImport {
  public_id: string;
  /** "blocked", "preparing" or "open"; with any other, it can be opened. */
  status: string;
  run_status: string;
  run_error?: { code?: string } | null;
  incomplete_launch?: unknown;
  companies: { id: number; name: string }[];
  stores?: { name: string }[];
  users: OperationalUser[];
  blockers?: { message: string }[];
  progress?: { completed_tables?: number; total_tables?: number };
  source_cutoff_time?: number;
}

export interface OperationalUser {
  id: number;
  company_id: number;
  name: string;
  login_identifier?: string | null;
  phone?: string | null;
  email?: string | null;
  can_issue_password?: boolean;
}
