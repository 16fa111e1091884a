import { moduleRequest, RequestError } from '../../shared/requests/module-request';
import { withinTime } from '../../shared/requests/time-limit';

const READ = 5000;
const RESTART = 15_000;

/** The process that answers, and whether it can be replaced from here. */
export interface ServerRuntimeStatus {
  instance_id: string;
  state: string;
  available: boolean;
  /** "hostinger" goes through the hosting platform. */
  mode?: string;
  pid: number;
  uptime_seconds: number;
  last_restart_error?: { code: string; message: string } | null;
  unavailable_reason?: string | null;
}

export interface RestartRequest {
  /** The process to be replaced. */
  instance_id: string;
  request_id: string;
  confirmation: 'RESTART';
  password: string;
}

const request = moduleRequest('/api/zorim/server', 'Could not read server status.');

/** Without a body it reads the status, with one it asks for the restart. `stop` ends it early. */
export async function serverRequest(stop: AbortController, body?: RestartRequest): Promise<ServerRuntimeStatus> {
  const ask = (signal: AbortSignal) => request<ServerRuntimeStatus>(body && '/restart', body, { signal });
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
