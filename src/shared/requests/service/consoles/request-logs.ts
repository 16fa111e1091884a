/**
 * Types a reader's way through the request log: a filtered page of short rows first, then one
 * entry in full. `LogDetail` has no `id`, only a textual `request_id`, so a page must keep the id
 * it asked with. Both shapes leave error fields optional.
 */
export interface RequestLogRequests {
  'GET /api/zorim/logs': {
    /** Times in milliseconds; `failure=true` leaves out what went well. */
    query: 'page' | 'limit' | 'search' | 'method' | 'from' | 'to' | 'failure';
    reply: { data: LogsReply };
  };
  'GET /api/zorim/logs/{id}': { reply: { data: LogDetail } };
}

export interface LogsReply {
  total: number;
  page: number;
  pages: number;
  rows: LogRow[];
}

export interface LogRow {
  id: number;
  start_time: number;
  status_code: number;
  method: string;
  path: string;
  duration_ms: number;
  ip_address?: string;
  user_name?: string | null;
  error_message?: string;
  error_function?: string;
  error_file?: string;
  error_line?: number;
  error_code?: string;
}

export interface LogDetail {
  request_id: string;
  start_time: number;
  status_code: number;
  duration_ms: number;
  method: string;
  path: string;
  ip_address?: string;
  city_name?: string;
  region_name?: string;
  region_code?: string;
  user_name?: string | null;
  user_id?: number | null;
  company_id?: number | null;
  error_function?: string;
  error_file?: string;
  error_line?: number;
  error_column?: number;
  error_code?: string;
  /**
   * Its shape isn't promised, so narrow it before reading anything from it.
   */
  query?: unknown;
  error_message?: string;
  error_stack?: string;
  /**
   * Each line carries its own number: find the failing one by comparing with `line`, not by index.
   */
  source_context?: { file: string; line: number; lines: { number: number; text: string }[] };
  user_agent?: string | null;
  referer?: string | null;
}
