/** A failure as the app reports it. */
export class DeviceFault extends Error {
  readonly code: string;
  readonly details: unknown;
  readonly recoverable: boolean;

  constructor(code: string, message: string, { details = null as unknown, recoverable = true } = {}) {
    super(message);
    this.code = code;
    this.details = details;
    this.recoverable = recoverable;
  }
}
