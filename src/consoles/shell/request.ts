import { type RequestError, requestJson } from '../../shared/requests/module-request';
import { state } from './state';

interface RequestOptions {
  method?: string;
  /** JSON text. */
  body?: string;
  headers?: Record<string, string>;
  signal?: AbortSignal;
}

/** The service wants the password once more; the session goes on. */
const PASSWORD_AGAIN = 'ZORIM_SQL_REAUTH_REQUIRED';
const RUN_STATUS = '/api/zorim/migrations/runs';

let showLogin = (): void => {};

/** Says what happens when a reply tells that nobody is signed in any more. */
export function onSessionEnd(show: () => void): void {
  showLogin = show;
}

/** All requests of the console's own views: resolves with the reply's `data`. */
export async function api<Data = unknown>(url: string, options: RequestOptions = {}): Promise<Data> {
  const isRunStatus = (options.method ?? 'GET').toUpperCase() === 'GET' && url.startsWith(RUN_STATUS);
  const request = { ...options, failure: 'Request failed with HTTP {status}' };
  const { session } = state;
  try {
    const { data } = await requestJson<{ data: Data }>(isRunStatus ? neverCached(url) : url, request);
    return data;
  } catch (error) {
    const { status, code } = error as RequestError;
    const isSignIn = url.split('?')[0]!.endsWith('/login');
    // Somebody may be signing in already, or have done so.
    const isCurrent = session === state.session;
    if (status === 401 && code !== PASSWORD_AGAIN && !isSignIn && isCurrent) showLogin();
    throw error;
  }
}

/** An older copy of a run's status, from any cache on the way, would show it going backwards. */
function neverCached(url: string): string {
  const sequence = ++state.migration.statusRequestSequence;
  return `${url}${url.includes('?') ? '&' : '?'}_fresh=${Date.now()}-${sequence}`;
}
