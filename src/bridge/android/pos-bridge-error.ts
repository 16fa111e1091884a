interface ErrorExtras {
  details?: unknown;
  recoverable?: boolean;
}

/** Why an operation of the app failed; `message` is written for the person at the register. */
export class POSBridgeError extends Error {
  override readonly name = 'POSBridgeError';
  readonly code: string;
  readonly details: unknown;
  /** False when sending the same request again can't help. */
  readonly recoverable: boolean;

  constructor(code: string, message: string, { details = null, recoverable = true }: ErrorExtras = {}) {
    super(message);
    this.code = code;
    this.details = details;
    this.recoverable = recoverable;
  }
}
