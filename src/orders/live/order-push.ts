/*
 * Holds one server-sent event stream per client and turns its messages into order events for the
 * callbacks. connect opens the stream, listen binds it, and accept drops what belongs to another
 * outlet or was heard before, saves the cursor and hands on the rest. A timer, the online event
 * and a page that becomes visible again lead to reconnect, which resumes after the saved cursor.
 * The outlet's id is kept while the line is down, and only disconnect clears it; without it
 * nothing reconnects.
 */
import { every } from '../../shared/page/every';
import type { OrderEvent } from '../../shared/records';

const CHECKED_EVERY_MS = 5000;
/**
 * Silence must exceed this, and is looked at every five seconds, so a dead line is replaced after
 * some 30 to 35 seconds.
 */
const SILENCE_MS = 30_000;
/** What a page that was hidden may have missed without noticing. */
const HIDDEN_SILENCE_MS = 15_000;
const KNOWN_EVENTS = 250;
const CURSOR = 'nalvo_order_push_cursor_';

export type OrderPushState = 'stopped' | 'unsupported' | 'connecting' | 'reconnecting' | 'live';

export interface OrderPushStatus {
  status: OrderPushState;
  store_id: number | null;
  transport: string;
  /** Where the outlet's data stands at the service. */
  revision?: { catalog?: number; orders?: number };
  /** The service no longer has all that was missed. */
  resync_required?: boolean;
}

/**
 * Only what is used of the browser's EventSource, so that another class can take its place.
 */
interface EventStream {
  addEventListener(name: string, listener: (event: Event) => void): void;
  close(): void;
}

export interface OrderPushOptions {
  EventSource?: new (url: string) => EventStream;
  storage?: Pick<Storage, 'getItem' | 'setItem'>;
  endpoint?: string;
  onOrder?: (event: OrderEvent) => void;
  onSync?: (event: OrderEvent) => void;
  onState?: (status: OrderPushStatus) => void;
  /** Tells whether the device is online. */
  events?: Pick<EventTarget, 'addEventListener'>;
  now?: () => number;
  extraQuery?: () => Record<string, unknown> | null | undefined;
}

export interface OrderPush {
  /**
   * True when a stream is open or was just opened, which does not yet mean that it is live; false
   * for an invalid outlet or without event streams.
   */
  connect(storeId: unknown): boolean;
  reconnect(): boolean;
  disconnect(): void;
  /** Hands on a made-up order, to try the alerts. */
  test(fields?: Partial<OrderEvent>): void;
  getStatus(): OrderPushStatus;
}

/** Keeps one stream of an outlet's events open, and hands on each event once. */
export function createOrderPush(options: OrderPushOptions = {}): Readonly<OrderPush> {
  const { onOrder, onSync, onState, endpoint = '/api/order-events', now = Date.now, events = globalThis } = options;
  const Stream = options.EventSource ?? globalThis.EventSource;
  // Kept across reconnections, since a resumed stream may repeat events.
  const seen = new Set<string>();
  let stream: EventStream | null = null;
  let storeId: number | null = null;
  let status: OrderPushState = 'stopped';
  let lastActivity = 0;
  let watchdog: (() => void) | undefined;

  const getStatus = (): OrderPushStatus => ({ status, store_id: storeId, transport: 'self-hosted-sse' });
  const isSilentFor = (time: number) => now() - lastActivity > time;

  // The status is set before the callback runs, so a listener that asks getStatus gets the new
  // one. The details are added to that one report and not kept.
  function report(next: OrderPushState, details: object = {}): void {
    status = next;
    onState?.({ ...getStatus(), ...details });
  }

  function closeStream(): void {
    stream?.close();
    stream = null;
  }

  function disconnect(): void {
    closeStream();
    storeId = null;
    watchdog?.();
    watchdog = undefined;
    report('stopped');
  }

  function connect(asked: unknown): boolean {
    const outlet = Number(asked);
    // '7' is accepted as 7; 'abc', 0 and 1.5 are not, and end a stream that is open.
    const isOutlet = Number.isInteger(outlet) && outlet >= 1;
    if (!isOutlet || !Stream) {
      disconnect();
      if (isOutlet) report('unsupported');
      return false;
    }
    if (stream && storeId === outlet) return true;
    // Has to be asked before the id is overwritten. After disconnect the id is null, so the same
    // outlet counts as a first connection.
    const isAgain = storeId === outlet;
    closeStream();
    storeId = outlet;
    stream = new Stream(`${endpoint}?${queryOf(outlet)}`);
    // A new stream gets the full time of silence; with the old stamp the next check would replace
    // it at once.
    lastActivity = now();
    report(isAgain ? 'reconnecting' : 'connecting');
    listen(stream);
    // One timer serves all streams until disconnect stops it. While offline there is no stream, so
    // it does nothing.
    watchdog ??= every(CHECKED_EVERY_MS, null, () => {
      if (stream && isSilentFor(SILENCE_MS)) reconnect();
    });
    return true;
  }

  function reconnect(): boolean {
    if (!storeId) return false;
    // Without this, connect would find a stream for the same outlet and leave it as it is.
    closeStream();
    return connect(storeId);
  }

  // Built anew for each stream, so extraQuery and the cursor are as they stand at that moment.
  function queryOf(outlet: number): URLSearchParams {
    const query = new URLSearchParams({ store_id: String(outlet) });
    for (const [name, value] of Object.entries(options.extraQuery?.() ?? {})) if (value) query.set(name, String(value));
    const cursor = readCursor(outlet);
    if (cursor) query.set('last_event_id', cursor);
    return query;
  }

  function listen(current: EventStream): void {
    const on = (name: string, handle: (message: MessageEvent<string>) => void, isActivity = true) =>
      current.addEventListener(name, message => {
        // A stream that was replaced may still have something to say.
        if (stream !== current) return;
        // Any message counts, even one whose data is dropped later. An error does not, as it is no
        // sign of life.
        if (isActivity) lastActivity = now();
        handle(message as MessageEvent<string>);
      });
    on('open', () => report('live'));
    // The browser opens it again by itself.
    on('error', () => report('reconnecting'), false);
    on('connected', ({ data }) => report('live', fieldsOf(data)));
    // It only renews the time of the last activity.
    on('heartbeat', () => undefined);
    on('revision', ({ data }) => {
      const fields = fieldsOf(data);
      if (Number(fields?.store_id) === storeId && fields?.revision) report('live', fields);
    });
    for (const name of ['qr.requested', 'order.created', 'order.updated'] as const)
      on(name, message => accept(name, message, onOrder));
    on('outlet.changed', message => accept('outlet.changed', message, onSync));
  }

  function accept(name: OrderEvent['event_type'], message: MessageEvent<string>, hand: OrderPushOptions['onOrder']) {
    const fields = fieldsOf(message.data);
    if (!fields || !storeId || Number(fields.store_id) !== storeId) return;
    const id = String(message.lastEventId || fields.event_id || '').trim();
    // With an id the key is like '7:a1'; without one it is like '7:order.updated:3:5', so the same
    // order with another update time is new.
    if (!isNew([storeId, ...(id ? [id] : [name, fields.order_id, fields.update_time])].join(':'))) return;
    if (id) saveCursor(storeId, id);
    // The checked values come after the fields and so win over what the data says.
    hand?.({ ...fields, store_id: storeId, event_type: name, event_id: id || null });
  }

  function isNew(key: string): boolean {
    if (seen.has(key)) return false;
    seen.add(key);
    // The oldest key goes first: with the 251st event the first is forgotten and would be handed
    // on again.
    if (seen.size > KNOWN_EVENTS) seen.delete(seen.values().next().value!);
    return true;
  }

  // Storage may be forbidden or missing. The stream then starts without a cursor.
  function readCursor(outlet: number): string | null {
    try {
      return (options.storage ?? sessionStorage).getItem(CURSOR + outlet);
    } catch {
      return null;
    }
  }

  function saveCursor(outlet: number, id: string): void {
    try {
      (options.storage ?? sessionStorage).setItem(CURSOR + outlet, id);
    } catch {
      // It is only missing after a reload.
    }
  }

  // Goes straight to onOrder, past the check for repetition and the cursor, and works without a
  // connection.
  function test(fields: Partial<OrderEvent> = {}): void {
    const time = now();
    onOrder?.({
      event_type: 'order.test',
      event_id: `test-${time}`,
      store_id: Number(storeId),
      order_id: null,
      order_number: 'TEST-NOTIFICATION',
      channel: 'pickup',
      sales_source: 'test',
      status: 'confirmed',
      item_count: 3,
      grand_total: 75_000,
      create_time: time,
      update_time: time,
      ...fields,
    });
  }

  events.addEventListener('offline', () => {
    if (!storeId) return;
    // The outlet stays known, so that the online event can connect to it again.
    closeStream();
    report('reconnecting');
  });
  events.addEventListener('online', () => void reconnect());
  globalThis.document?.addEventListener('visibilitychange', () => {
    // A live stream that has been quiet for more than 15 seconds is replaced as soon as the page
    // is seen, without waiting for the timer.
    const isBehind = status !== 'live' || isSilentFor(HIDDEN_SILENCE_MS);
    if (document.visibilityState === 'visible' && storeId && isBehind) reconnect();
  });
  return Object.freeze({ connect, reconnect, disconnect, test, getStatus });
}

function fieldsOf(text: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(text);
    // Valid JSON such as null or a plain number holds no fields and is treated like broken text.
    return value && typeof value === 'object' ? (value as Record<string, unknown>) : undefined;
  } catch {
    return undefined;
  }
}
