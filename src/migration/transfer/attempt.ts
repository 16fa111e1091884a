/*
 * Sends the pieces of a file that the service does not have yet, one after the other, and keeps
 * the bar and the log in step. `sendMissing` walks through the indexes once: a piece whose failure
 * may wait goes into `deferred`, while another error is thrown and ends the walk. `retryDeferred`
 * then asks the service what it holds and sends the rest again. Both stop at `panel.paused`, which
 * the attempt also sets itself after too many failures in a row. The saved bytes are kept in
 * `panel.uploadDone`.
 */
import type { DataOf } from '../../shared/requests/module-request';
import type { TransferUpload } from '../../shared/requests/service/migration/transfer';
import { ChunkEvents, mayDefer } from './chunk-events';
import { logUpload, megabytes, panel, reportUpload, request, showBar, tell } from './panel';
import { checkReadable } from './request';

const MOST_FAILURES = 3;
const REDRAW = 1000;

/** One try at sending what the service lacks of a file, piece by piece. */
export class UploadAttempt {
  /** Pieces that failed and may be tried again later, in that order. */
  readonly deferred = new Set<number>();
  readonly events: ChunkEvents;
  readonly path: string;
  private readonly done: Set<number>;
  private readonly size: number;
  private readonly count: number;
  /** In a row. */
  private failures = 0;
  private lastReport = 0;

  constructor(
    private readonly file: File,
    { upload_id, chunk_bytes, completed_chunks, received_bytes }: TransferUpload,
  ) {
    this.path = sessionPath(upload_id);
    this.size = chunk_bytes;
    this.count = Math.ceil(file.size / chunk_bytes);
    this.done = new Set(completed_chunks);
    this.events = new ChunkEvents(upload_id, index => `chunk ${this.place(index)} · bytes ${this.range(index)}`);
    // The service's count is the base. `markDone` adds to it only for pieces that are not in
    // `done`, so those listed as completed are not counted twice.
    showReceived(received_bytes);
  }

  /** It gave up by itself: nobody asked it to stop. */
  get hasFailed(): boolean {
    return this.failures >= MOST_FAILURES;
  }

  /** Whether it came through without being stopped on the way. */
  async sendMissing(): Promise<boolean> {
    for (let index = 0; index < this.count; index++) {
      if (panel.paused) return false;
      if (!this.done.has(index)) await this.send(index);
    }
    // The walk came to its end, which does not mean that everything is saved: pieces may still
    // wait in `deferred`, and the last one may have set the pause itself. `hasFailed` tells the
    // latter.
    return true;
  }

  /** A piece whose reply was lost may be there all the same. */
  async retryDeferred(): Promise<void> {
    const { completed_chunks } = await request<DataOf<'GET /api/zorim/migrations/transfers/uploads/{id}'>>(this.path);
    for (const index of completed_chunks) {
      this.markDone(index);
      // `delete` is true only for a piece that had been put off, so pieces saved at the first go
      // bring no event. The event waits for the next `events.send()`.
      if (this.deferred.delete(index)) this.events.recovered(index, 'recovered_from_server_checkpoint');
    }
    // The copy fixes what this round tries: one attempt for each piece, and one that fails again
    // stays in `deferred`.
    for (const index of [...this.deferred]) {
      if (panel.paused) return;
      await this.send(index);
    }
  }

  private async send(index: number): Promise<void> {
    const { file, deferred, events } = this;
    tell(`Uploading ${percentSaved()}% · ${file.name}`);
    try {
      // The piece is read inside the `try`, so a file that can't be read any more is noted like a
      // failed request.
      await request(`${this.path}/chunks/${index}`, await this.read(index));
    } catch (error) {
      events.failed(index, error as Error);
      // Sent before the error may leave this method, so that a failure which ends the walk is
      // passed on as well.
      await events.send();
      if (!mayDefer(error as Error)) throw error;
      return this.putOff(index);
    }
    const wasDeferred = deferred.delete(index);
    this.markDone(index);
    // Two failures, a saved piece and another failure leave the count at 1, not 3.
    this.failures = 0;
    if (wasDeferred) events.recovered(index, 'recovered');
    await events.send();
    this.tellSaved(index);
  }

  /**
   * The browser reads the piece itself as it sends it: bytes that went through the page would fill its memory for a
   * while.
   */
  private async read(index: number): Promise<Blob> {
    const piece = this.file.slice(...this.bounds(index));
    await checkReadable(piece);
    return piece;
  }

  private putOff(index: number): void {
    this.deferred.add(index);
    this.failures++;
    reportUpload(
      'running',
      `Chunk ${index + 1} is deferred. Continuing other chunks; ${this.deferred.size} await retry.`,
    );
    if (!this.hasFailed) return;
    panel.paused = true;
    tell(
      'Three consecutive chunks failed. Saved chunks and detailed logs are retained; resume when the connection or server is available.',
      true,
    );
  }

  private markDone(index: number): void {
    // `retryDeferred` passes in every completed piece, also those whose bytes are in the sum
    // already.
    if (this.done.has(index)) return;
    this.done.add(index);
    const [from, to] = this.bounds(index);
    showReceived(panel.uploadDone + to - from);
  }

  private tellSaved(index: number): void {
    const event = `Chunk ${this.place(index)} saved · bytes ${this.range(index)} · ${percentSaved()}% uploaded.`;
    logUpload(event);
    const isWhole = panel.uploadDone >= panel.uploadTotal;
    // At most one report a second, except for the last piece: held back, it would leave the note
    // short of the full size.
    if (!isWhole && Date.now() - this.lastReport < REDRAW) return;
    this.lastReport = Date.now();
    reportUpload('running', savedNote(), event);
  }

  private bounds(index: number): [from: number, to: number] {
    // The end is exclusive, as `slice` takes it, and cut at the file's size. With pieces of 10
    // bytes and a file of 25, index 2 gives [20, 25], which `range` shows as 20–24.
    return [index * this.size, Math.min((index + 1) * this.size, this.file.size)];
  }

  private place(index: number): string {
    return `${index + 1} / ${this.count}`;
  }

  private range(index: number): string {
    const [from, to] = this.bounds(index);
    return `${from}–${to - 1}`;
  }
}

export function sessionPath(uploadId: string): string {
  return `/uploads/${encodeURIComponent(uploadId)}`;
}

export function savedNote(): string {
  return `${megabytes(panel.uploadDone)} / ${megabytes(panel.uploadTotal)} MB saved.`;
}

function showReceived(bytes: number): void {
  panel.uploadDone = bytes;
  showBar(percentSaved());
}

function percentSaved(): number {
  // Rounded down, so that 99.9 reads as 99 and 100 appears only when all bytes are saved.
  return Math.floor((panel.uploadDone / panel.uploadTotal) * 100);
}
