/** The service refused a request. */
export class ApiError extends Error {
  override readonly name = 'ApiError';
  readonly status: number;
  /** Upper-case words joined by "_"; absent when the service gave none. */
  readonly code?: string;
  /** The whole reply. */
  readonly payload: ErrorReply;
  /** The service can't read its data now; saved data may stand in. */
  posReadUnavailable?: boolean;
  /** Milliseconds to wait before asking again. */
  retryAfterMs?: number;

  constructor(status: number, payload?: ErrorReply | null) {
    super(payload?.error?.message || 'Request failed.');
    this.status = status;
    this.payload = payload ?? {};
    if (payload?.error?.code) this.code = payload.error.code;
  }
}

export interface ErrorReply {
  error?: { code?: string; message?: string; details?: unknown };
  [field: string]: unknown;
}

const DATABASE_AWAY = ['MYSQL_CONNECTION_UNHEALTHY', 'MYSQL_CONNECTION_LOST', 'MYSQL_WORKER_FAILED', 'MYSQL_CLOSED'];
const LONGEST_PAUSE_S = 60;

/** A refused reply as the failure that callers get. */
export function apiErrorOf(
  method: string,
  { status, body, headers }: { status: number; body: unknown; headers?: Headers },
): ApiError {
  const error = new ApiError(status, body as ErrorReply | null);
  const { code = '' } = error;
  if (method === 'GET' && status === 500 && DATABASE_AWAY.includes(code)) error.posReadUnavailable = true;
  const pause = Number(headers?.get('Retry-After'));
  if (code === 'ORDER_SNAPSHOT_DEFERRED' && pause > 0 && Number.isFinite(pause))
    error.retryAfterMs = Math.min(pause, LONGEST_PAUSE_S) * 1000;
  return error;
}
