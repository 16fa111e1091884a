/** The process that serves everybody. */
export interface ServerRequests {
  'GET /api/zorim/server': { reply: { data: ServerRuntimeStatus } };
  'POST /api/zorim/server/restart': { sent: RestartRequest; reply: { data: ServerRuntimeStatus } };
}

/** The process that answers, and whether it can be replaced from here. */
export interface ServerRuntimeStatus {
  instance_id: string;
  /** "running", "scheduled" or "restarting". */
  state: string;
  available: boolean;
  /** "hostinger" goes through the hosting platform. */
  mode?: string;
  pid: number;
  uptime_seconds: number;
  last_restart_error?: { code: string; message: string } | null;
  unavailable_reason?: string | null;
}

interface RestartRequest {
  /** The process to be replaced. */
  instance_id: string;
  /** A new UUID for each try. */
  request_id: string;
  confirmation: 'RESTART';
  password: string;
}
