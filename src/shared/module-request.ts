interface RequestOptions {
  /** "POST" with a body, "GET" without one, unless said otherwise. */
  method?: string;
  signal?: AbortSignal;
}

/** A refusal of the service. A broken connection stays the browser's own error. */
export class RequestError extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly code: string | undefined,
  ) {
    super(message);
  }
}

/**
 * The small request of a view with a script of its own: never an old copy, and the service's own words on failure.
 * `failure` is told when it has none, or when its reply broke off.
 */
export function moduleRequest(base: string, failure: string) {
  return async <Data>(path = '', body?: object, { method, signal }: RequestOptions = {}): Promise<Data> => {
    const reply = await fetch(base + path, {
      credentials: 'same-origin',
      cache: 'no-store',
      headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
      ...(method && { method }),
      ...(signal && { signal }),
    });
    const content = reply.status === 204 ? {} : await reply.json().catch(() => null);
    if (reply.ok && content) return content.data as Data;
    const { message, code } = content?.error ?? {};
    throw new RequestError(message || failure, reply.status, code);
  };
}
