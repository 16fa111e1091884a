import { messageText } from '../../shared/ready-json';
import { POSBridgeError } from './pos-bridge-error';

/** A way into the Android app. */
export interface BridgeChannel {
  /** At most so many requests may wait for their reply; the next one is told why it can't be sent. */
  readonly limit: number;
  readonly busy: string;
  /** A failure may come late: a large request is passed on in a step of its own. */
  send(request: object): void | Promise<void>;
  isStarted(): boolean;
  /** Waits for the app to say that it has started, which the caller then checks again. */
  started(): Promise<void>;
}

export interface BridgeChannels {
  /** Carries every action. */
  native?: BridgeChannel;
  /** Carries those of `PRINTER_ACTIONS` when there is nothing better. */
  printer?: BridgeChannel;
}

type Receive = (message: unknown) => void;

/** An object of the app's own, so `request` must be called on it. */
interface InjectedChannel {
  request(text: string): void;
}

declare global {
  var __POSNativeBridge:
    | { postMessage(text: string): void; onmessage: ((message: { data: unknown }) => void) | null }
    | undefined;
  var __KuvoPosCompatibility: InjectedChannel | undefined;
  var __KuvoPosToken: string | undefined;
  var KuvoPosCompatibilityReply: Receive | undefined;
  var __KuvoPrinterBridge: InjectedChannel | undefined;
  var __KuvoPrinterToken: string | undefined;
  var KuvoPrinterReply: Receive | undefined;
}

export const PRINTER_ACTIONS: ReadonlySet<string> = new Set([
  'getCapabilities',
  'getPermissionStatus',
  'requestPermissions',
  'requestUsbPermission',
  'openAppSettings',
  'scanDevices',
  'checkDevice',
  'pairBluetoothDevice',
  'connectBluetoothDevice',
  'disconnectBluetoothDevice',
  'getBluetoothConnectionStatus',
  'cancelBluetoothDiscovery',
  'printReceipt',
  'openCashDrawer',
  'writePeripheral',
  'getAppUpdateStatus',
  'checkAppUpdate',
  'installAppUpdate',
  'deferAppUpdate',
  'configureAppUpdates',
  'setAppUpdateSafety',
]);

const NATIVE_LIMITS = { limit: 16, busy: 'The local register is saving data. Retry this operation.' };
const PRINTER_LIMITS = { limit: 8, busy: 'Wait for the current Android printer operation.' };

/** Finds the channels that the app has put into the page and lets their messages in. */
export function findChannels(receive: Receive): BridgeChannels {
  return { native: fullChannel(receive) ?? compatibilityChannel(receive), printer: printerChannel(receive) };
}

function fullChannel(receive: Receive): BridgeChannel | undefined {
  const injected = globalThis.__POSNativeBridge;
  if (!injected) return undefined;
  injected.onmessage = message => receive(message.data);
  return {
    ...NATIVE_LIMITS,
    send: request => pass(messageText(request), text => injected.postMessage(text)),
    isStarted: () => true,
    started: () => Promise.resolve(),
  };
}

/** A text of megabytes is passed on in a step of its own, so that presses are answered before. */
function pass(text: string, send: (text: string) => void): void | Promise<void> {
  if (text.length < 500_000) return send(text);
  return new Promise<void>(later => setTimeout(later, 0)).then(() => send(text));
}

function compatibilityChannel(receive: Receive): BridgeChannel | undefined {
  const injected = globalThis.__KuvoPosCompatibility;
  if (!injected) return undefined;
  globalThis.KuvoPosCompatibilityReply = receive;
  return {
    ...NATIVE_LIMITS,
    send: request => {
      const withToken = { ...request, token: globalThis.__KuvoPosToken };
      return pass(messageText(withToken), text => injected.request(text));
    },
    isStarted: () => Boolean(globalThis.__KuvoPosToken),
    started: () =>
      eventWithin(15_000, 'kuvo-pos-compat-ready', {
        late: () =>
          new POSBridgeError('BRIDGE_STARTING', 'The local register is still starting. Try again in a moment.'),
      }),
  };
}

function printerChannel(receive: Receive): BridgeChannel | undefined {
  const injected = globalThis.__KuvoPrinterBridge;
  if (!injected) return undefined;
  globalThis.KuvoPrinterReply = receive;
  const isStarted = () => Boolean(globalThis.__KuvoPrinterToken);
  let waiting: Promise<void> | undefined;
  return {
    ...PRINTER_LIMITS,
    send: request => injected.request(JSON.stringify({ ...request, token: globalThis.__KuvoPrinterToken })),
    isStarted,
    started() {
      waiting ??= eventWithin(8_000, 'kuvo-printer-ready', {
        when: isStarted,
        late: () =>
          new POSBridgeError(
            'PRINTER_BRIDGE_STARTING',
            'The Android printer connection is still starting. Try again in a moment.',
          ),
      }).finally(() => {
        waiting = undefined;
      });
      return waiting;
    },
  };
}

interface EventWait {
  /** Events that come before this holds don't count. */
  when?: () => boolean;
  late: () => Error;
}

function eventWithin(limit: number, name: string, { when = () => true, late }: EventWait): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      removeEventListener(name, check);
    };
    const check = () => {
      if (!when()) return;
      stop();
      resolve();
    };
    const timer = setTimeout(() => {
      stop();
      reject(late());
    }, limit);
    addEventListener(name, check);
  });
}
