/**
 * The operators' look into the database, and the changes that they make there. What is sent has the header
 * `X-Nalvo-SQL-Console: 1`, which no other page can send.
 */
export interface DatabaseRequests {
  'GET /api/zorim/database/schema': { reply: { data: DatabaseSchema } };
  'GET /api/zorim/database/tables/{table}': {
    query: 'page' | 'limit' | 'q' | 'sort' | 'direction';
    reply: { data: DatabaseTablePage };
  };
  'GET /api/zorim/database/audit': { reply: { data: DatabaseAuditEntry[] } };
  'POST /api/zorim/database/query': { sent: SqlStatement; reply: { data: SqlQueryResult } };
  'POST /api/zorim/database/preview': { sent: SqlStatement; reply: { data: SqlPreview } };
  'POST /api/zorim/database/commit': {
    sent: { preview_token: string; confirmation: string; password: string; acknowledged: boolean };
    reply: { data: SqlCommitResult };
  };
  /** Asked when the commit's own answer was lost. */
  'POST /api/zorim/database/status': {
    sent: { preview_token: string };
    reply: { data: ({ committed: true } & SqlCommitResult) | { committed: false } };
  };
  'POST /api/zorim/database/exports': { sent: { format: 'sqlite' | 'sql' }; reply: { data: DatabaseExportJob } };
  'GET /api/zorim/database/exports/{id}': { reply: { data: DatabaseExportJob } };
}

interface SqlStatement {
  sql: string;
  /** JSON as the operator typed it: a list binds by place, a record by name. */
  parameters: unknown;
}

/** The active database, as the last read found it. */
export interface DatabaseSchema {
  database: string;
  table_count: number;
  total_rows: number;
  sqlite_version: string;
  journal_mode: string;
  tables: SchemaTable[];
}

export interface SchemaTable {
  name: string;
  row_count: number;
  protected?: boolean;
  sql: string;
  /** `pk` is a column's place in the primary key, from 1; what is `hidden` is never written. */
  columns: { name: string; type: string; notnull: number; dflt_value: string | null; pk: number; hidden: number }[];
  foreign_keys: Record<string, unknown>[];
  indexes?: Record<string, unknown>[];
}

export interface DatabaseTablePage {
  table: string;
  /** Those that were served, which may differ from what was asked for. */
  page: number;
  pages: number;
  sort: string | null;
  direction: 'asc' | 'desc';
  total: number;
  columns: { name: string }[];
  rows: Record<string, unknown>[];
  truncated?: boolean;
}

export interface DatabaseAuditEntry {
  create_time: number;
  action: string;
  statement_type?: string;
  sql_text?: string;
  result_json?: string;
  ip_address?: string;
  request_id?: string;
}

export interface SqlQueryResult {
  statement_type: string;
  columns: string[];
  /** Missing for a statement without a result. */
  rows?: Record<string, unknown>[];
  row_count: number;
  duration_ms: number;
  truncated?: boolean;
}

/** A change that was rehearsed and taken back. */
export interface SqlPreview {
  preview_token: string;
  confirmation: string;
  expires_time: number;
  database: string;
  changes: number;
  total_changes: number;
  warnings?: string[];
  affected_tables: string[];
  impact?: SqlImpact[];
  schema_before?: string[];
  schema_after?: string[];
}

export interface SqlImpact {
  table: string;
  removed_or_updated: number;
  added_or_updated: number;
  before: Record<string, unknown>[];
  after: Record<string, unknown>[];
}

export interface SqlCommitResult {
  statement_type: string;
  changes: number;
  total_changes: number;
  backup_name: string;
}

export interface DatabaseExportJob {
  id: string;
  status: string;
  progress?: { phase?: string; pages_copied?: number; total_pages?: number; rows?: number; table?: string };
  bytes?: number;
  download_url?: string;
  filename?: string;
  error?: { code?: string; message?: string };
}
