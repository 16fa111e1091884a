/** What the service asks of the process that works on the console's copy of the database. */

export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;
/** A list binds by place, a record by name. */
export type Parameters = SqlValue[] | SqlRow;

export interface TableSchema {
  name: string;
  row_count: number;
  /** Only the service itself writes it. */
  protected: boolean;
  sql: string;
  columns: { name: string; type: string; notnull: number; dflt_value: string | null; pk: number; hidden: number }[];
  foreign_keys: { id: number; table: string; from: string; to: string; on_update: string; on_delete: string }[];
  indexes: { name: string; unique: number; origin: string; partial: number }[];
}

export interface QueryResult {
  columns: string[];
  rows: SqlRow[];
  truncated: boolean;
}

/** Rows of one table before and after a change. */
export interface Impact {
  table: string;
  removed_or_updated: number;
  added_or_updated: number;
  before: SqlRow[];
  after: SqlRow[];
}

export interface Rehearsal {
  changes: number;
  total_changes: number;
  affected_tables: string[];
  impact: Impact[];
  schema_before?: string[];
  schema_after?: string[];
  /** Of all rows that the change touches: the commit refuses when they differ by then. */
  digest: string;
}

export interface Statement {
  sql: string;
  parameters: Parameters;
}

export interface TakenTable {
  table: string;
  rows: Record<string, unknown>[];
}

/** What can be asked, with its answer. */
export interface Work {
  take: [{ names: string[]; tables: TakenTable[] }, null];
  schema: [null, { tables: TableSchema[]; sqlite_version: string; journal_mode: string }];
  read: [Statement & { limit: number }, QueryResult];
  rehearse: [Statement, Rehearsal];
  commit: [Statement & { digest: string; backup: string }, { changes: number; total_changes: number }];
  export: [{ format: 'sqlite' | 'sql'; file: string }, null];
}

export type WorkName = keyof Work;

export interface Order<Name extends WorkName = WorkName> {
  file: string;
  name: Name;
  given: Work[Name][0];
}

export type Answer = { done: unknown } | { failed: string } | { progress: ExportProgress };

export interface ExportProgress {
  phase: 'queued' | 'snapshot' | 'verifying' | 'dumping' | 'ready';
  pages_copied?: number;
  total_pages?: number;
  rows?: number;
  table?: string;
}
