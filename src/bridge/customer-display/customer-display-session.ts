import type { POSBridge } from '../android/pos-bridge';
import type { CustomerDisplayContent, CustomerDisplaySnapshot } from '../bridge-records';
import {
  type CustomerDisplayInput,
  normalizeCustomerSnapshot,
  publishCustomerView,
  readCustomerView,
} from './customer-snapshot';
import type { DisplayAssignment } from './display-assignment';
import { displayUrl, openDisplay, type ScreenDescription, type ScreenHost } from './display-screens';

type DisplayBridge = Pick<
  POSBridge,
  'isAvailable' | 'scanDevices' | 'showCustomerDisplay' | 'updateCustomerDisplay' | 'closeCustomerDisplay'
>;

/** The register's window. */
export interface DisplayHost extends ScreenHost {
  readonly localStorage?: Storage;
  readonly BroadcastChannel?: typeof BroadcastChannel;
  readonly POSBridge?: DisplayBridge;
  /** All that some apps offer of the bridge. */
  readonly __KuvoCustomerDisplay?: { publish(content: string): unknown };
}

export interface CustomerDisplaySession {
  update(storeKey: string, config: Partial<DisplayAssignment>, data: CustomerDisplayInput): CustomerDisplaySnapshot;
  open(
    storeKey: string,
    config: Partial<DisplayAssignment>,
    screen?: ScreenDescription | null,
  ): Promise<unknown> | Window | null;
  /** Back to idle, and the display closed. Never fails. */
  clear(): Promise<void>;
  /** Settles when the app has answered all that was sent so far. */
  flush(): Promise<void>;
}

declare global {
  var __KuvoCustomerDisplay: DisplayHost['__KuvoCustomerDisplay'];
}

/** Keeps one display fed: the newest bill counts, and nothing of an old outlet arrives after its end. */
export function createCustomerSession(
  host: DisplayHost,
  notify: (text: string, tone: 'error') => void,
): CustomerDisplaySession {
  let owner = '';
  let shown: CustomerDisplaySnapshot | undefined;
  let opened: Window | null = null;
  let waiting: CustomerDisplayContent | undefined;
  /** Rises with each end of a display, so that what was meant for it is not sent to the next. */
  let generation = 0;
  let lastError = '';
  /** The app has a bill on its display. */
  let showsBill = false;
  let requests: Promise<unknown> = Promise.resolve();

  const bridge = () => (host.POSBridge?.isAvailable ? host.POSBridge : undefined);
  const throughApp = () => Boolean(bridge() ?? host.__KuvoCustomerDisplay?.publish);

  /** The app gets one request after another; a failed one doesn't stop the next. */
  function inTurn<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    const turn = requests.then(work);
    requests = turn.catch(() => undefined);
    return turn;
  }

  function send(action: 'showCustomerDisplay' | 'updateCustomerDisplay', content: CustomerDisplayContent): unknown {
    return bridge()?.[action](content) ?? host.__KuvoCustomerDisplay?.publish(JSON.stringify(content));
  }

  function contentFor(config: Partial<DisplayAssignment>, data: CustomerDisplaySnapshot): CustomerDisplayContent {
    const displayId = /^android:(\d+)$/.exec(config.screen_key ?? '')?.[1];
    return {
      path: displayUrl('customer_review', owner),
      ...(displayId && { displayId: Number(displayId) }),
      data,
    };
  }

  function takeOver(storeKey: string): void {
    if (owner && owner !== storeKey) void clear();
    owner = storeKey;
  }

  async function sendNewest(sentFor: number): Promise<void> {
    if (sentFor !== generation || !waiting) return;
    const content = waiting;
    waiting = undefined;
    try {
      await send('updateCustomerDisplay', content);
      lastError = '';
      showsBill = content.data.stage !== 'idle';
    } catch (failure) {
      const { message } = failure as Error;
      if (sentFor !== generation || message === lastError) return;
      lastError = message;
      notify(`Customer display: ${message}`, 'error');
    }
  }

  function update(
    storeKey: string,
    config: Partial<DisplayAssignment>,
    data: CustomerDisplayInput,
  ): CustomerDisplaySnapshot {
    takeOver(storeKey);
    if (shown && !showsBill && staysIdle(shown, data)) return shown;
    shown = publishCustomerView(storageOf(host), host.BroadcastChannel, storeKey, data);
    if (throughApp()) {
      // Bills that come in while one is on its way replace each other.
      const sentFor = generation;
      if (!waiting) void inTurn(() => sendNewest(sentFor));
      waiting = contentFor(config, shown);
    }
    return shown;
  }

  function open(
    storeKey: string,
    config: Partial<DisplayAssignment>,
    screen?: ScreenDescription | null,
  ): Promise<unknown> | Window | null {
    takeOver(storeKey);
    if (throughApp()) {
      const content = contentFor(config, readCustomerView(storageOf(host), storeKey));
      return inTurn(() => send('showCustomerDisplay', content));
    }
    opened = openDisplay(host, { purpose: config.purpose ?? '', storePublicId: storeKey, screen });
    return opened;
  }

  async function clear(): Promise<void> {
    if (owner) publishCustomerView(storageOf(host), host.BroadcastChannel, owner, idleLike(shown));
    owner = '';
    shown = undefined;
    showsBill = false;
    waiting = undefined;
    generation++;
    try {
      opened?.close();
    } catch {
      // It is gone already.
    }
    opened = null;
    if (!throughApp()) return;
    const close = () =>
      bridge()?.closeCustomerDisplay() ??
      host.__KuvoCustomerDisplay?.publish(JSON.stringify({ data: { stage: 'idle' } }));
    await inTurn(close).catch(() => undefined);
  }

  return { update, open, clear, flush: () => requests.then(() => undefined) };
}

/** One idle picture after another would say nothing new. */
function staysIdle(shown: CustomerDisplaySnapshot, data: CustomerDisplayInput): boolean {
  const next = normalizeCustomerSnapshot(data);
  return (
    shown.stage === 'idle' &&
    next.stage === 'idle' &&
    shown.store_name === next.store_name &&
    shown.store_logo_url === next.store_logo_url
  );
}

function idleLike(shown: CustomerDisplaySnapshot | undefined): CustomerDisplayInput {
  return { stage: 'idle', store_name: shown?.store_name, store_logo_url: shown?.store_logo_url };
}

function storageOf(host: DisplayHost): Storage | undefined {
  try {
    return host.localStorage;
  } catch {
    // Closed to this page.
    return undefined;
  }
}
