const BASE = '/api/zorim/server';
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

/** `status` is missing when nobody answered. */
export class ServerFailure extends Error {
  constructor(
    message: string,
    readonly status?: number,
    readonly timedOut = false,
  ) {
    super(message);
  }
}

/** Without a body it reads the status, with one it asks for the restart. `stop` ends it early. */
export async function serverRequest(stop: AbortController, body?: RestartRequest): Promise<ServerRuntimeStatus> {
  let timedOut = false;
  const timer = setTimeout(
    () => {
      timedOut = true;
      stop.abort();
    },
    body ? RESTART : READ,
  );
  try {
    const reply = await fetch(body ? `${BASE}/restart` : BASE, {
      credentials: 'same-origin',
      cache: 'no-store',
      headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
      signal: stop.signal,
    });
    return await statusOf(reply);
  } catch (error) {
    if (error instanceof ServerFailure) throw error;
    throw new ServerFailure((error as Error).message, undefined, timedOut);
  } finally {
    clearTimeout(timer);
  }
}

async function statusOf(reply: Response): Promise<ServerRuntimeStatus> {
  const { data, error } = (await reply.json().catch(() => null)) ?? {};
  if (reply.ok && data?.instance_id) return data;
  if (reply.ok) throw new ServerFailure('The server did not return its runtime status.', reply.status);
  // A wrong password leaves the session as it is.
  if (reply.status === 401 && error?.code !== 'ZORIM_RESTART_REAUTH_REQUIRED')
    document.dispatchEvent(new CustomEvent('kuvo-server-auth-required'));
  throw new ServerFailure(error?.message || 'Could not read server status.', reply.status);
}
