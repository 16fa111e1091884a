import { requestJson } from '../../shared/requests/module-request';
import { pageText } from '../../shared/screen/company-request';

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

export interface RowsReply {
  rows: ViewerRow[];
  columns: { name: string }[];
  page: number;
  pages: number;
  total: number;
  sort?: string | null;
  direction: 'asc' | 'desc';
}

export interface QueryReply {
  columns: string[];
  rows: ViewerRow[];
  row_count: number;
  duration_ms: number;
  truncated: boolean;
}

/** With a body it sends, without one it reads. */
export async function viewerRequest<Data>(path: string, body?: object): Promise<Data> {
  const headers = { 'Accept-Language': globalThis.VezERIR18a?.lang ?? 'en' };
  const failure = pageText('Request failed.');
  const { data } = await requestJson<{ data: Data }>(`/api/debug/${path}`, { body, headers, failure });
  return data;
}
