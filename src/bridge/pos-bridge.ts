/*
 * Carries requests from the page to Android and matches each reply to its request by id. A request
 * waits until its channel has started, is entered in the pending map and ends with its reply, its
 * time-out or a failed send, whichever comes first. Messages with an event name go out as the page
 * event "pos-bridge" instead. Events and failures about permissions can also open the permission
 * dialog, which asks through the same operations. Creating the bridge at once requests the
 * capabilities when the native channel exists.
 */
import { type BridgeOperations, bridgeOperations } from './bridge-actions';
import { type BridgeChannel, findChannels, PRINTER_ACTIONS } from './bridge-channels';
import type { BridgeCapabilities } from './bridge-records';
import { cloudReads } from './pending';
import { openPermissionDialog, type PermissionRequest } from './permission-dialog';
import { POSBridgeError } from './pos-bridge-error';

/** The pages' road to the Android register app. In a browser every operation fails at once. */
export interface POSBridge extends BridgeOperations {
  readonly version: 1;
  /** The page runs inside the Android register app. */
  readonly isAvailable: boolean;
  readonly printerAvailable: boolean;
  readonly appUpdateAvailable: boolean;
  /** The app's capabilities, or null without an answer. Never fails. */
  readonly ready: Promise<BridgeCapabilities | null>;
  readonly Error: typeof POSBridgeError;
  /** False when there is nothing to ask for, or no app to ask. */
  showPermissionDialog(request: PermissionRequest): boolean;
  canReadPosCloud(url: string): boolean;
  fetchPosCloudRead(url: string, options: RequestInit, abortPrimary: () => void): Promise<Response>;
}

/** What the page event "pos-bridge" carries. */
export interface BridgeEventDetail {
  type: string;
  /**
   * The same value as the type.
   */
  action: string;
  payload: Record<string, unknown>;
  source: 'android' | 'browser';
}

interface PendingRequest {
  resolve(result: object): void;
  reject(failure: POSBridgeError): void;
  /**
   * Undefined when the time-out is 0 or less; such a request waits for its reply without limit.
   */
  timer: ReturnType<typeof setTimeout> | undefined;
}

/**
 * Only v is checked on arrival. A message with an event name is an event, any other is taken for a
 * reply.
 */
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
  code?: string;
  recoverable?: boolean;
}

/** After a time-out nobody knows whether these have done their work. */
const UNCERTAIN_ACTIONS = new Set(['printReceipt', 'openCashDrawer', 'writePeripheral']);

export function createPosBridge(): POSBridge {
  const pending = new Map<string, PendingRequest>();
  let sequence = 0;
  // The map has to exist before receive is handed over, since receive looks requests up in it.
  const { native, printer } = findChannels(receive);
  const operations = bridgeOperations(request);

  // The native channel takes every action; the printer channel steps in only without it, and only
  // for printer actions.
  async function request(action: string, payload: object = {}, timeout = 15_000): Promise<object> {
    const channel = native ?? (PRINTER_ACTIONS.has(action) ? printer : undefined);
    if (!channel)
      throw new POSBridgeError('BRIDGE_UNAVAILABLE', 'POS hardware is available only inside the Android POS app.', {
        recoverable: false,
      });
    // The time-out doesn't cover this wait: its timer starts when the request is sent. The state
    // is checked again after each wait.
    while (!channel.isStarted()) await channel.started();
    // Counted after the wait, because other requests may have been sent meanwhile. Nothing is
    // awaited between this check and the entry in the map, so the limit holds.
    if (pending.size >= channel.limit) throw new POSBridgeError('BRIDGE_BUSY', channel.busy);
    return exchange(channel, action, payload, timeout);
  }

  function exchange(channel: BridgeChannel, action: string, payload: object, timeout: number): Promise<object> {
    return new Promise((resolve, reject) => {
      const id = requestId(++sequence);
      const expire = () => take(id)?.reject(timeoutFailure(action));
      // Entered before sending, so that a reply that comes during the send finds its request.
      pending.set(id, { resolve, reject, timer: timeout > 0 ? setTimeout(expire, timeout) : undefined });
      try {
        channel.send({ v: 1, id, action, payload });
      } catch (thrown) {
        const message = (thrown as Error | undefined)?.message || 'Could not contact Android.';
        // A failed send ends the request at once instead of leaving it to the timer.
        take(id)?.reject(new POSBridgeError('BRIDGE_SEND_FAILED', message));
      }
    });
  }

  /** Whoever takes a request first, its reply or its timer, ends it. */
  function take(id: string): PendingRequest | undefined {
    const request = pending.get(id);
    pending.delete(id);
    // An unknown id or a request without a timer does no harm here: clearing undefined does
    // nothing.
    clearTimeout(request?.timer);
    return request;
  }

  function receive(received: unknown): void {
    const message = readMessage(received);
    if (!message) return;
    if (message.event) receiveEvent(message.event, message.payload ?? {});
    else receiveReply(message);
  }

  function receiveEvent(type: string, payload: Record<string, unknown>): void {
    // The page hears of the event first; a listener that calls preventDefault keeps the dialog
    // from opening.
    const wanted = dispatch(type, payload);
    if (type === 'permission-required' && wanted) showPermissionDialog(payload);
  }

  function receiveReply({ id, ok, result, error }: BridgeMessage): void {
    // A reply that comes after the time-out finds no request and is dropped, and it opens no
    // dialog either. A missing id becomes the text "undefined", which is no key of the map.
    const request = take(String(id));
    if (ok) request?.resolve(result ?? {});
    if (ok || !request) return;
    const failure = replyFailure(error ?? {});
    // The dialog comes in addition to the failure: the caller's promise is rejected without
    // waiting for the cashier's answer.
    if (failure.code.includes('PERMISSION')) showPermissionDialog(error ?? {});
    request.reject(failure);
  }

  /** False when a listener cancelled the event. */
  function dispatch(type: string, payload: object): boolean {
    // With only the printer channel the source is still "browser".
    const detail = { type, action: type, payload, source: native ? 'android' : 'browser' };
    return dispatchEvent(new CustomEvent('pos-bridge', { cancelable: true, detail }));
  }

  function showPermissionDialog(wanted: PermissionRequest): boolean {
    if (!native && !printer) return false;
    // Sent after a refusal too, so listeners have to look into the result.
    return openPermissionDialog(wanted, operations, result => dispatch('permissions-changed', result));
  }

  async function start(): Promise<BridgeCapabilities | null> {
    if (!native) return null;
    try {
      const capabilities = await request('getCapabilities', { startup: true });
      // The event goes out before the ready promise resolves, but not before createPosBridge has
      // returned, since the request is awaited.
      dispatch('ready', capabilities);
      return capabilities;
    } catch (failure) {
      const { code, message } = failure as POSBridgeError;
      dispatch('error', { code, message });
      return null;
    }
  }

  // These events are passed on under the other name only; unlike messages from a channel, they
  // never open the permission dialog. A null detail counts as empty.
  addEventListener('pos-bridge-native', event => {
    const { type, payload } = (event as CustomEvent<Partial<BridgeEventDetail> | null>).detail ?? {};
    dispatch(type || 'native-event', payload ?? {});
  });

  return Object.freeze({
    version: 1,
    isAvailable: Boolean(native),
    printerAvailable: Boolean(native ?? printer),
    appUpdateAvailable: Boolean(native ?? printer),
    ready: start(),
    Error: POSBridgeError,
    ...operations,
    showPermissionDialog,
    ...cloudReads,
  });
}

function requestId(sequence: number): string {
  // Older web views have no UUIDs.
  const random = globalThis.crypto?.randomUUID?.() ?? Math.random().toString(36).slice(2);
  // The sequence keeps the ids of one bridge apart even within the same millisecond; in base 36
  // the 35th request has "z" and the 36th "10".
  return `${Date.now().toString(36)}-${sequence.toString(36)}-${random}`;
}

/**
 * A failure counts as recoverable unless the reply says false outright; a missing value becomes
 * true.
 */
function replyFailure({ code, message, details, recoverable }: ReplyError): POSBridgeError {
  const text = message || 'Android could not complete the operation.';
  return new POSBridgeError(code || 'BRIDGE_ERROR', text, { details, recoverable: recoverable !== false });
}

function timeoutFailure(action: string): POSBridgeError {
  // Not recoverable, because a second try might print or write twice. Other actions, such as
  // getCapabilities, get the plain time-out that may be tried again.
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
  // A channel may deliver JSON text or a finished object; both are checked in the same way.
  let message = received;
  if (typeof received === 'string') {
    try {
      message = JSON.parse(received);
    } catch {
      return undefined;
    }
  }
  // The version has to be the number 1; a message with the text "1" is dropped.
  const known = typeof message === 'object' && message !== null && (message as BridgeMessage).v === 1;
  return known ? (message as BridgeMessage) : undefined;
}
