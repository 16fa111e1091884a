import { type DataOf, moduleRequest, RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { ServerRuntimeStatus } from '../../shared/requests/service/consoles/server';
import { withinTime } from '../../shared/requests/time-limit';

const READ = 5000;
const RESTART = 15_000;

const request = moduleRequest('/api/zorim/server', 'Could not read server status.');

/** Without a body it reads the status, with one it asks for the restart. `stop` ends it early. */
export async function serverRequest(
  stop: AbortController,
  body?: SentTo<'POST /api/zorim/server/restart'>,
): Promise<ServerRuntimeStatus> {
  const ask = (signal: AbortSignal) =>
    request<DataOf<'GET /api/zorim/server' | 'POST /api/zorim/server/restart'>>(body && '/restart', body, { signal });
  try {
    const status = await withinTime(body ? RESTART : READ, ask, stop);
    if (status?.instance_id) return status;
  } catch (error) {
    const { status, code } = error as RequestError;
    // A wrong password leaves the session as it is.
    if (status === 401 && code !== 'ZORIM_RESTART_REAUTH_REQUIRED')
      document.dispatchEvent(new CustomEvent('kuvo-server-auth-required'));
    throw error;
  }
  throw new RequestError('The server did not return its runtime status.', 200, undefined);
}
