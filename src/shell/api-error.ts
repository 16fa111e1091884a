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
