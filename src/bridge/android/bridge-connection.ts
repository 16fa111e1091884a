/*
 * Turns a message channel into calls that each return a promise. `request` picks a channel, waits
 * until it has started and leaves an entry in `pending` under a fresh id; a reply with that id, a
 * failed send or the timer takes the entry out and settles the promise. Messages that name an
 * event bypass `pending` and go out as the page event. Missing permissions, whether from a refused
 * request or an event, are handed to the callback given to `connectBridge`.
 */
import type { SendRequest } from './bridge-actions';
import { type BridgeChannel, findChannels, PRINTER_ACTIONS } from './bridge-channels';
import type { PermissionRequest } from './permission-dialog';
import { POSBridgeError } from './pos-bridge-error';

export interface BridgeConnection {
  /** The app answers every action. */
  readonly native: boolean;
  /** The app answers at least the printer's actions. */
  readonly printer: boolean;
  request: SendRequest;
  /** Issues the page event "pos-bridge"; false when a listener cancelled it. */
  dispatch(type: string, payload: object): boolean;
}

/** What the page event "pos-bridge" carries. */
export interface BridgeEventDetail {
  type: string;
  action: string;
  payload: Record<string, unknown>;
  source: 'android' | 'browser';
}

interface PendingRequest {
  resolve(result: object): void;
  reject(failure: POSBridgeError): void;
  /**
   * Undefined for a request without a time limit.
   */
  timer: ReturnType<typeof setTimeout> | undefined;
}

interface BridgeMessage {
  v?: unknown;
  id?: string;
  event?: string;
  payload?: Record<string, unknown>;
  ok?: boolean;
  result?: object | null;
  error?: ReplyError | null;
}

interface ReplyError extends PermissionRequest {
  code?: string | number;
  recoverable?: boolean;
}

/** After a time-out nobody knows whether these have done their work. */
const UNCERTAIN_ACTIONS = new Set(['printReceipt', 'openCashDrawer', 'writePeripheral']);

/** Pairs requests with their replies and passes the app's events on to the page. */
export function connectBridge(permissionMissing: (wanted: PermissionRequest) => void): BridgeConnection {
  const pending = new Map<string, PendingRequest>();
  let sequence = 0;
  const { native, printer } = findChannels(receive);

  async function request(action: string, payload: object = {}, timeout = 15_000): Promise<object> {
    // The full channel takes everything. Without it, only the printer's actions have a way out.
    const channel = native ?? (PRINTER_ACTIONS.has(action) ? printer : undefined);
    if (!channel)
      throw new POSBridgeError('BRIDGE_UNAVAILABLE', 'POS hardware is available only inside the Android POS app.', {
        recoverable: false,
      });
    // Asked again after each wait, since a channel may wake its waiters before it can send. The
    // request's own time limit starts only after this.
    while (!channel.isStarted()) await channel.started();
    // Counted after the wait, with no `await` before `exchange` adds its entry, so requests that
    // wake together are still counted one by one. With a limit of 16 the 17th is refused.
    if (pending.size >= channel.limit) throw new POSBridgeError('BRIDGE_BUSY', channel.busy);
    return exchange(channel, action, payload, timeout);
  }

  function exchange(channel: BridgeChannel, action: string, payload: object, timeout: number): Promise<object> {
    return new Promise((resolve, reject) => {
      const id = requestId(++sequence);
      const expire = () => take(id)?.reject(timeoutFailure(action));
      // Stored before sending, so that even a reply given from within `send` finds its entry. A
      // timeout of 0 sets no timer.
      pending.set(id, { resolve, reject, timer: timeout > 0 ? setTimeout(expire, timeout) : undefined });
      const fail = (thrown: unknown) => {
        const message = (thrown as Error | undefined)?.message || 'Could not contact Android.';
        take(id)?.reject(new POSBridgeError('BRIDGE_SEND_FAILED', message));
      };
      // A send can fail by throwing at once or by rejecting later. Both end in `fail`; otherwise
      // the entry would stay and use up one place of the limit.
      try {
        channel.send({ v: 1, id, action, payload })?.catch(fail);
      } catch (thrown) {
        fail(thrown);
      }
    });
  }

  /** Whoever takes a request first, its reply or its timer, ends it. */
  function take(id: string): PendingRequest | undefined {
    const request = pending.get(id);
    pending.delete(id);
    // `clearTimeout` ignores undefined, so an unknown id or a request without a timer needs no
    // check.
    clearTimeout(request?.timer);
    return request;
  }

  function receive(received: unknown): void {
    const message = readMessage(received);
    if (!message) return;
    // An event name wins over an id: a message with both settles no request.
    if (message.event) receiveEvent(message.event, message.payload ?? {});
    else receiveReply(message);
  }

  function receiveEvent(type: string, payload: Record<string, unknown>): void {
    // The page hears of it first, and a listener that calls `preventDefault` keeps
    // `permissionMissing` from running.
    const wanted = dispatch(type, payload);
    if (type === 'permission-required' && wanted) permissionMissing(payload);
  }

  function receiveReply({ id, ok, result, error }: BridgeMessage): void {
    const request = take(String(id));
    // A null or absent result becomes an empty record, so callers can read its fields without a
    // check.
    if (ok) request?.resolve(result ?? {});
    // A refusal for a request that has already ended stops here and so asks for no permission.
    if (ok || !request) return;
    const failure = replyFailure(error ?? {});
    request.reject(failure);
    // Part of the code is enough, as in LAN_PERMISSION_REQUIRED. The request has failed all the
    // same; a later grant doesn't send it again.
    if (failure.code.includes('PERMISSION')) permissionMissing(error ?? {});
  }

  function dispatch(type: string, payload: object): boolean {
    const detail = { type, action: type, payload, source: native ? 'android' : 'browser' };
    return dispatchEvent(new CustomEvent('pos-bridge', { cancelable: true, detail }));
  }

  addEventListener('pos-bridge-native', event => {
    // A `CustomEvent` made without a detail has null there, which ends as type "native-event" with
    // an empty payload.
    const { type, payload } = (event as CustomEvent<Partial<BridgeEventDetail> | null>).detail ?? {};
    dispatch(type || 'native-event', payload ?? {});
  });

  return { native: Boolean(native), printer: Boolean(native ?? printer), request, dispatch };
}

function requestId(sequence: number): string {
  // Older web views have no UUIDs.
  const random = globalThis.crypto?.randomUUID?.() ?? Math.random().toString(36).slice(2);
  // The counter keeps ids of the same millisecond apart; the 36th request has "10" in the middle.
  return `${Date.now().toString(36)}-${sequence.toString(36)}-${random}`;
}

/**
 * Only an explicit false makes a failure final. The code becomes text because `receiveReply`
 * searches it with `includes`: 20 turns into "20", and an absent code into BRIDGE_ERROR.
 */
function replyFailure({ code, message, details, recoverable }: ReplyError): POSBridgeError {
  const text = message || 'Android could not complete the operation.';
  // Some failures of Android have a number.
  return new POSBridgeError(String(code || 'BRIDGE_ERROR'), text, { details, recoverable: recoverable !== false });
}

function timeoutFailure(action: string): POSBridgeError {
  if (UNCERTAIN_ACTIONS.has(action))
    return new POSBridgeError(
      'PRINT_DELIVERY_UNCERTAIN',
      'Printer confirmation timed out. Check the printed paper before trying again.',
      { details: { deliveryUncertain: true }, recoverable: false },
    );
  return new POSBridgeError('BRIDGE_TIMEOUT', `Android did not finish ${action} in time.`);
}

/** Nothing for what isn't a message of this protocol. */
function readMessage(received: unknown): BridgeMessage | undefined {
  let message = received;
  if (typeof received === 'string') {
    try {
      message = JSON.parse(received);
    } catch {
      return undefined;
    }
  }
  // `typeof null` is "object" as well, so null is ruled out before `v` is read. The text "7"
  // parses well but is dropped here.
  const known = typeof message === 'object' && message !== null && (message as BridgeMessage).v === 1;
  return known ? (message as BridgeMessage) : undefined;
}
