/*
 * Sends the studio's requests and registers an AbortController for each while it runs, so that
 * resetSource can stop them all.
 */
import { moduleRequest, RequestError } from '../../shared/requests/module-request';
import type { Studio } from './studio';

const FAILURE = 'Could not load QR artwork data.';

/** Asks the service. Whoever chooses another outlet, or leaves, stops it. */
export async function api<Data>({ base, controllers }: Studio, path: string, body?: object): Promise<Data> {
  const stop = new AbortController();
  controllers.add(stop);
  try {
    return await moduleRequest(base, FAILURE)<Data>(path, body, { signal: stop.signal });
  } catch (error) {
    // Comes first: a stopped request must surface as an AbortError, which sayFailure passes over,
    // and not as the general failure below.
    stop.signal.throwIfAborted();
    if (!(error instanceof RequestError)) throw new Error(FAILURE);
    if (error.status === 401) document.dispatchEvent(new Event('kuvo-qr-auth-required'));
    throw error;
  } finally {
    controllers.delete(stop);
  }
}
