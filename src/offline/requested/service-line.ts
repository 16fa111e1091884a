import type { ReplyTo, SentTo } from '../../shared/requests/service';
import type { CapturePart, SyncResult, UpdateResult } from '../../shared/requests/service/registers';
import { withinTime } from '../../shared/requests/time-limit';

const PATH = '/api/pos/sync-request';
const GIVE_UP_AFTER_MS = 4500;
const MISSING_FOR_MS = 300_000;

type Asked = ReplyTo<'GET /api/pos/sync-request'>;
type Message = SentTo<'POST /api/pos/sync-request'>;
type Receipt = ReplyTo<'POST /api/pos/sync-request'>;

/**
 * The line on which the service asks one register for something. It goes past `api`: nothing of it may be answered by
 * the device, kept there, or sent along with more than it needs.
 */
export interface ServiceLine {
  /** Nothing when the service has no answer. */
  ask(capture: boolean): Promise<Partial<Asked> | undefined>;
  /** Nothing when the service didn't take it. */
  upload(message: CapturePart): Promise<Receipt | undefined>;
  /** Fails unless the service has noted it. */
  report(result: SyncResult | UpdateResult): Promise<void>;
}

/** `missing` hears how long a service that doesn't know the line is to be left alone. */
export function serviceLine(storeId: number, missing: (forMs: number) => void): ServiceLine {
  return {
    async ask(capture) {
      const address = `${PATH}?store_id=${storeId}&app_update=1${capture ? '&capture=1' : ''}`;
      const { status, content } = await exchange<Asked>(address);
      if (status === 404) missing(MISSING_FOR_MS);
      return content;
    },
    async upload(message) {
      const { content } = await exchange<Receipt>(PATH, message);
      return content;
    },
    async report(result) {
      const { status } = await exchange(PATH, result);
      if (status !== 204) throw new Error('Register command result was not acknowledged');
    },
  };
}

function exchange<Content>(address: string, message?: Message): Promise<{ status: number; content?: Content }> {
  const post = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(message) };
  const settings: RequestInit = { cache: 'no-store', credentials: 'same-origin', redirect: 'error' };
  return withinTime(GIVE_UP_AFTER_MS, async signal => {
    const reply = await fetch(address, { ...(message && post), ...settings, signal });
    const { ok, status } = reply;
    return ok && status !== 204 ? { status, content: await reply.json() } : { status };
  });
}
