import { RequestError } from '../../shared/module-request';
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
  const { method = 'GET', body, headers, signal } = options;
  const isRunStatus = method.toUpperCase() === 'GET' && url.startsWith(RUN_STATUS);
  const reply = await fetch(isRunStatus ? neverCached(url) : url, {
    method,
    credentials: 'same-origin',
    headers: {
      Accept: 'application/json',
      ...(body !== undefined && { 'Content-Type': 'application/json' }),
      ...headers,
    },
    ...(body !== undefined && { body }),
    ...(signal && { signal }),
    ...(isRunStatus && { cache: 'no-store' }),
  });
  const { data, error } = await contentOf(reply);
  if (reply.ok) return data as Data;
  const isSignIn = url.split('?')[0]!.endsWith('/login');
  if (reply.status === 401 && error?.code !== PASSWORD_AGAIN && !isSignIn) showLogin();
  throw new RequestError(error?.message || `Request failed with HTTP ${reply.status}`, reply.status, error?.code);
}

/** An older copy of a run's status, from any cache on the way, would show it going backwards. */
function neverCached(url: string): string {
  const sequence = ++state.migration.statusRequestSequence;
  return `${url}${url.includes('?') ? '&' : '?'}_fresh=${Date.now()}-${sequence}`;
}

async function contentOf(reply: Response): Promise<{ data?: unknown; error?: { code?: string; message?: string } }> {
  if (reply.status === 204) return {};
  return (await reply.json().catch(() => null)) ?? {};
}
