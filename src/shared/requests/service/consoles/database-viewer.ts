/** What the system's owner sees of the data, and can't change there. */
export interface DatabaseViewerRequests {
  'GET /api/debug/schema': { reply: { data: ViewerSchema } };
  'GET /api/debug/tables/{table}/rows': {
    query: 'page' | 'limit' | 'q' | 'sort' | 'direction';
    reply: { data: ViewerRows };
  };
  'POST /api/debug/query': { sent: { sql: string }; reply: { data: ViewerResult } };
}

export interface ViewerSchema {
  database: string;
  journal_mode: string;
  environment: string;
  table_count: number;
  relation_count: number;
  total_rows: number;
  server_version?: string;
  sqlite_version?: string;
  generated_time: number | string;
  tables: ViewerTable[];
  relations: { from_table: string; to_table: string }[];
}

export interface ViewerTable {
  name: string;
  row_count: number;
  columns: { name: string; type?: string; pk: boolean }[];
  foreign_keys: { from: string }[];
}

/** Null, a text, a number, a truth value, or a list or record. */
export type ViewerRow = Record<string, unknown>;

export interface ViewerRows {
  rows: ViewerRow[];
  columns: { name: string }[];
  page: number;
  pages: number;
  total: number;
  sort?: string | null;
  direction: 'asc' | 'desc';
}

export interface ViewerResult {
  columns: string[];
  rows: ViewerRow[];
  row_count: number;
  duration_ms: number;
  truncated: boolean;
}
