import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** A refusal, answered with the body that the pages read: {"error": {code, message, details}}. */
export class ServiceError extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
    readonly details: unknown = null,
  ) {
    super(message);
  }

  get body(): { error: { code: string; message: string; details: unknown } } {
    return { error: { code: this.code, message: this.message, details: this.details } };
  }
}

export function notFound(what: string): ServiceError {
  return new ServiceError(404, 'NOT_FOUND', `${what} was not found.`);
}
