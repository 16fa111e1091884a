/**
 * Reads JSON replies under one time limit and turns refused ones into ErrorsFailure with their
 * status. The timer and the caller end a read through the same controller, so a timeout leaves the
 * caller's controller aborted as well.
 */
const BASE = '/api/zorim/outlet-errors';
const PATIENCE = 12_000;

export class ErrorsFailure extends Error {
  constructor(
    message: string,
    readonly status?: number,
    readonly timedOut = false,
  ) {
    super(message);
  }
}

/** A read that ends by itself after twelve seconds, or when `stop` says so. */
export async function readErrors<Data>(path: string, stop: AbortController): Promise<Data> {
  let timedOut = false;
  const timer = setTimeout(() => {
    timedOut = true;
    stop.abort();
  }, PATIENCE);
  try {
    const headers = { Accept: 'application/json' };
    const reply = await fetch(BASE + path, {
      credentials: 'same-origin',
      cache: 'no-store',
      headers,
      signal: stop.signal,
    });
    const { data, error } = await reply.json();
    if (!reply.ok) throw new ErrorsFailure(error?.message || 'Unable to load outlet errors.', reply.status);
    return data;
  } catch (error) {
    // Both ends look alike to fetch; only the flag tells a timeout from a stop by the caller,
    // which is thrown on unchanged.
    throw timedOut ? new ErrorsFailure('', undefined, true) : error;
  } finally {
    clearTimeout(timer);
  }
}
