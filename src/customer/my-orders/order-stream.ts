/** An event within this time vouches for the stream. */
const FRESH_MS = 25_000;
/** Events close together are read once. */
const TOGETHER_MS = 100;

interface Listener {
  onNews(): void;
  /** It tells of changes by itself now, or no longer does. */
  onPace(isLive: boolean): void;
}

/** Tells that something happened to the guest's orders; what it is has to be read. */
export class OrderStream {
  private source: EventSource | null = null;
  private isLive = false;
  private lastEvent = 0;
  private newsTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly address: string,
    private readonly listener: Listener,
  ) {}

  get isFresh(): boolean {
    return this.isLive && Date.now() - this.lastEvent < FRESH_MS;
  }

  open(): void {
    if (this.source || document.hidden || !globalThis.EventSource) return;
    const source = new EventSource(this.address);
    this.source = source;
    const on = (event: string, work: () => void) =>
      source.addEventListener(event, () => {
        if (this.source === source) work();
      });
    const heard = () => {
      this.isLive = true;
      this.lastEvent = Date.now();
    };
    on('heartbeat', heard);
    on('connected', () => {
      heard();
      this.tellNews();
      this.listener.onPace(true);
    });
    on('orders.changed', () => {
      heard();
      this.tellNews();
    });
    on('error', () => {
      this.isLive = false;
      // The browser comes back by itself, unless it has given up.
      if (source.readyState === EventSource.CLOSED) this.drop();
      this.listener.onPace(false);
    });
  }

  drop(): void {
    clearTimeout(this.newsTimer);
    this.newsTimer = undefined;
    this.source?.close();
    this.source = null;
    this.isLive = false;
  }

  private tellNews(): void {
    this.newsTimer ??= setTimeout(() => {
      this.newsTimer = undefined;
      this.listener.onNews();
    }, TOGETHER_MS);
  }
}
