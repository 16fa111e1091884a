import type { SSEStreamingApi } from 'hono/streaming';

/** What a person at a terminal can make of the streams that are open. */
export interface StreamFault {
  /** Says nothing any more, for so many milliseconds; the connection stays. */
  silent?: number;
  /** Breaks every stream off in the middle of an event. */
  cut?: boolean;
}

/** The event streams that are open. */
export class EventStreams {
  private readonly open = new Set<SSEStreamingApi>();
  private silentUntil = 0;

  get isSilent(): boolean {
    return Date.now() < this.silentUntil;
  }

  add(stream: SSEStreamingApi): void {
    this.open.add(stream);
    stream.onAbort(() => void this.open.delete(stream));
  }

  async apply({ silent, cut }: StreamFault): Promise<void> {
    if (silent !== undefined) this.silentUntil = Date.now() + silent;
    if (!cut) return;
    for (const stream of this.open) {
      this.open.delete(stream);
      await stream.write('event: outlet.changed\nid: 0\ndata: {"store_id":');
      await stream.close();
    }
  }
}
