import { withinTime } from '../../shared/requests/time-limit';

const PATH = '/api/pos/sync-request';
const GIVE_UP_AFTER_MS = 4500;
const MISSING_FOR_MS = 300_000;

/** The service's leave to hand in a copy of the queues, and how large it may be. */
export interface CapturePermit {
  id: string;
  expires_at: number;
  max_chunk_bytes: number;
  max_chunks: number;
  max_entries: number;
}

export interface AppUpdateRequest {
  request_id: string;
  /** How far the service knows it to be. */
  status: 'queued' | 'waiting_for_approval' | 'applying';
  expires_at: number;
  target_version_code?: number | null;
}

/** What the service asks of this register. */
export interface ServiceRequests {
  offline_capture?: CapturePermit | null;
  data?: { request_id?: unknown } | null;
  app_update?: AppUpdateRequest | null;
}

/**
 * The line on which the service asks one register for something. It goes past `api`: nothing of it may be answered by
 * the device, kept there, or sent along with more than it needs.
 */
export interface ServiceLine {
  /** Nothing when the service has no answer. */
  ask(capture: boolean): Promise<ServiceRequests | undefined>;
  /** Nothing when the service didn't take it. */
  upload(message: object): Promise<{ data?: Record<string, unknown> } | undefined>;
  /** Fails unless the service has noted it. */
  report(result: object): Promise<void>;
}

/** `missing` hears how long a service that doesn't know the line is to be left alone. */
export function serviceLine(storeId: number, missing: (forMs: number) => void): ServiceLine {
  return {
    async ask(capture) {
      const address = `${PATH}?store_id=${storeId}&app_update=1${capture ? '&capture=1' : ''}`;
      const { status, content } = await exchange<ServiceRequests>(address);
      if (status === 404) missing(MISSING_FOR_MS);
      return content;
    },
    async upload(message) {
      const { content } = await exchange<{ data?: Record<string, unknown> }>(PATH, message);
      return content;
    },
    async report(result) {
      const { status } = await exchange(PATH, result);
      if (status !== 204) throw new Error('Register command result was not acknowledged');
    },
  };
}

function exchange<Content>(address: string, message?: object): Promise<{ status: number; content?: Content }> {
  const post = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(message) };
  const settings: RequestInit = { cache: 'no-store', credentials: 'same-origin', redirect: 'error' };
  return withinTime(GIVE_UP_AFTER_MS, async signal => {
    const reply = await fetch(address, { ...(message && post), ...settings, signal });
    const { ok, status } = reply;
    return ok && status !== 204 ? { status, content: await reply.json() } : { status };
  });
}
