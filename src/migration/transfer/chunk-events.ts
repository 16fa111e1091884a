/*
 * Keeps a list of what happened to single pieces and passes it to the service in batches. `failed`
 * and `recovered` both go through `add`, which logs the event and stores the list in
 * `localStorage` under a key made from the upload's id. `send` takes events off the list once the
 * service confirms them; a failed request leaves them there for a later call and does not disturb
 * the upload. `mayDefer` decides whether an upload goes on after an error, and the event tells the
 * same decision.
 */
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { TransferChunkEvent } from '../../shared/requests/service/migration/transfer';
import { logUpload, request } from './panel';
import { eventsKey, readStored, store } from './receipt';
import { FileReadError } from './request';

const MOST_PENDING = 200;
const BATCH = 20;
/**
 * Found anywhere in the code, in capitals only: `DISK_FULL` matches as well as `FULL`.
 */
const UNSAFE = /FULL|ENOSPC|EACCES|EROFS|CONFIG|UNHEALTHY|AUTH|CONFLICT|SIZE_INVALID|CHUNK_INVALID/;
const PASSING = [408, 429, 500, 502, 503, 504];

/** Whether the others can go on while this piece waits. */
export function mayDefer(error: Error): boolean {
  const { status, code = '' } = error as Partial<RequestError>;
  // Comes before the status, so a 503 whose code speaks of a full disk stops the upload although
  // 503 alone could wait.
  if (error instanceof FileReadError || UNSAFE.test(code)) return false;
  // No status is taken for a broken connection, as in `codeOf`, and may wait. So may 503, but not
  // 404.
  return status === undefined || PASSING.includes(status);
}

function codeOf(error: Error): string {
  if (error instanceof FileReadError) return 'UPLOAD_FILE_READ_FAILED';
  const { code, status } = error as Partial<RequestError>;
  return code || (status ? `UPLOAD_HTTP_${status}` : 'UPLOAD_NETWORK_ERROR');
}

/** What happened to single pieces. It waits here until the service has noted it, though the page closes meanwhile. */
export class ChunkEvents {
  private pending: TransferChunkEvent[];
  private sequence = 0;

  constructor(
    private readonly uploadId: string,
    /** Says which piece it is, for the log. */
    private readonly nameOf: (index: number) => string,
  ) {
    const stored = readStored<unknown>(localStorage, eventsKey(uploadId));
    // Events left by an earlier page come first in the next batch. A stored value that is no list
    // counts as none.
    this.pending = Array.isArray(stored) ? stored.slice(-MOST_PENDING) : [];
  }

  failed(index: number, error: Error): void {
    const { message } = error;
    const http_status = (error as Partial<RequestError>).status ?? null;
    const action = mayDefer(error) ? 'deferred_for_retry' : 'stopped_unsafe_to_skip';
    this.add(index, { code: codeOf(error), http_status, message, action }, true);
  }

  recovered(index: number, action: 'recovered' | 'recovered_from_server_checkpoint'): void {
    const message = 'The deferred chunk is now saved.';
    this.add(index, { code: 'UPLOAD_CHUNK_RECOVERED', http_status: null, message, action }, false);
  }

  /** What can't be sent now is sent with the next ones. */
  async send(): Promise<void> {
    while (this.pending.length) {
      const events = this.pending.slice(0, BATCH);
      const path = `/uploads/${encodeURIComponent(this.uploadId)}/events`;
      const reply = await request<DataOf<'POST /api/zorim/migrations/transfers/uploads/{id}/events'>>(path, {
        events,
      } satisfies SentTo<'POST /api/zorim/migrations/transfers/uploads/{id}/events'>).catch(() => null);
      // A batch counts only as a whole: if fewer are recorded than were sent, all of it stays. 45
      // events go as 20, 20 and 5.
      if (reply?.recorded !== events.length) return;
      // Cut from the list as it is now, so an event added behind the batch during the request is
      // kept.
      this.keep(this.pending.slice(events.length));
    }
  }

  private add(
    index: number,
    event: Pick<TransferChunkEvent, 'code' | 'http_status' | 'message' | 'action'>,
    isBad: boolean,
  ): void {
    const at = Date.now();
    // The sequence keeps two events of the same millisecond apart. It starts anew with each
    // instance, where the random end helps.
    const event_id = [at, index, ++this.sequence, Math.random().toString(36).slice(2, 10)].join('-');
    // With 200 waiting, a new event pushes out the oldest.
    this.keep([...this.pending, { event_id, at, chunk_index: index, ...event }].slice(-MOST_PENDING));
    logUpload(`${event.action} · ${this.nameOf(index)} · ${event.code}: ${event.message}`, isBad);
  }

  private keep(events: TransferChunkEvent[]): void {
    this.pending = events;
    store(localStorage, eventsKey(this.uploadId), events.length ? JSON.stringify(events) : null);
  }
}
