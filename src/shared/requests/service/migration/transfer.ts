/** Migrations as sealed files: made of a run on one installation, uploaded on another. */
export interface MigrationTransferRequests {
  'GET /api/zorim/migrations/transfers/config': { reply: { data: TransferConfig } };
  'POST /api/zorim/migrations/transfers/uploads': {
    sent: { bytes: number; filename: string };
    reply: { data: TransferUpload };
  };
  'GET /api/zorim/migrations/transfers/uploads/{id}': { reply: { data: TransferUpload } };
  /** The piece alone, as bytes. */
  'POST /api/zorim/migrations/transfers/uploads/{id}/chunks/{index}': { reply: object };
  'POST /api/zorim/migrations/transfers/uploads/{id}/events': {
    /** At most 20. */
    sent: { events: TransferChunkEvent[] };
    reply: { data: { recorded?: number } };
  };
  'POST /api/zorim/migrations/transfers/uploads/{id}/complete': { reply: object };
  'POST /api/zorim/migrations/transfers/exports': {
    sent: { run_public_id: string };
    reply: { data: { export_job_id: string } };
  };
  'GET /api/zorim/migrations/transfers/exports/{id}': { reply: { data: TransferExport } };
  'GET /api/zorim/migrations/transfers/exports/{id}/download': { reply: Blob };
}

/** A package on its way to the service. */
export interface TransferUpload {
  upload_id: string;
  /** How long a piece is; the last one may be shorter. */
  chunk_bytes: number;
  completed_chunks: number[];
  received_bytes: number;
  /** There once the package has become a run. */
  import?: TransferImport | null;
  /** The last piece is there, and the verification hasn't begun. */
  preparing?: boolean;
  verification?: TransferVerification | null;
}

export interface TransferVerification {
  status?: string;
  progress?: { stage?: string; message?: string; done?: number; total?: number };
  /** The newest first. */
  logs?: { at: number; message: string }[];
  error?: { code?: string } | null;
}

export interface TransferImport {
  /** The run that the package became. */
  public_id: string;
  rows: number;
  images: number;
  companies: { name: string }[];
  outlets: unknown[];
  /** "data_transfer" when some ways of working have no counterpart yet. */
  purpose?: string;
  readiness?: { incomplete_groups?: string[] };
  database_comparison?: {
    matched_existing_database: boolean;
    new_records: number;
    changed_records: number;
    unchanged_records: number;
    missing_from_package: number;
  };
}

export interface TransferConfig {
  configured: boolean;
  /** The largest package that the service takes. */
  max_bytes?: number | null;
  database_client?: string;
  native_mysql_runtime?: boolean;
}

/** What went wrong with a piece, or right again. */
export interface TransferChunkEvent {
  event_id: string;
  at: number;
  chunk_index: number;
  code: string;
  http_status: number | null;
  message: string;
  action: 'deferred_for_retry' | 'stopped_unsafe_to_skip' | 'recovered' | 'recovered_from_server_checkpoint';
}

/** A package that is being made of a run. */
export interface TransferExport {
  export_job_id?: string;
  status: string;
  artifact?: { rows: number; bytes: number; purpose?: string } | null;
  error?: { code?: string; message?: string } | null;
}
