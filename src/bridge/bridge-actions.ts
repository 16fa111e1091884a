/*
 * Turns a table of operations into the functions that pages call. The interface fixes the
 * arguments and answers, `bridgeActions` says how each call is packed and how long it may take,
 * and `bridgeOperations` joins that table to a send function. A call builds its payload and its
 * time limit from the same arguments, then returns the promise of `request` as it is. Nothing is
 * kept between calls, and a new operation needs both a signature and a row.
 */
import type { OfflineModeStatus, OfflineSnapshot } from '../shared/records';
import type {
  BridgeCapabilities,
  CustomerDisplayContent,
  DrawerPulse,
  PermissionMap,
  PermissionName,
  PermissionResult,
  PrinterTarget,
  PrintJob,
} from './bridge-records';

/** What pages can ask of the app. Each operation fails with a `POSBridgeError`. */
export interface BridgeOperations {
  getCapabilities(): Promise<BridgeCapabilities>;
  getOfflineModeStatus(): Promise<OfflineModeStatus>;
  configureOfflineMode(options: { enabled: boolean; snapshot?: OfflineSnapshot; pin?: string }): Promise<StatusReply>;
  verifyOfflinePin(check: { pin: string; userId: number; storeId: number }): Promise<object>;
  setOfflineSessionState(session: { active: boolean; reason: string }): Promise<StatusReply>;
  saveOfflineSnapshot(snapshot: OfflineSnapshot): Promise<StatusReply>;
  getOfflineSnapshot(): Promise<SavedSnapshot>;
  savePosSession(session: OfflineSnapshot): Promise<object>;
  clearPosSession(): Promise<object>;
  /** The device's register database, and its link to the main register; `action` names the operation. */
  localPosData(request: { action: 'lan-proxy'; request: LanRequest }): Promise<{ httpStatus: number; body: unknown }>;
  configurePosPeers(options: { enabled: boolean; [field: string]: unknown }): Promise<object>;

  getPermissionStatus(): Promise<PermissionMap>;
  /**
   * Waits for a person's answer, so it is sent without a time limit and may stay pending for long.
   */
  requestPermissions(permissions: PermissionName[]): Promise<PermissionResult>;

  printReceipt(job: PrintJob): Promise<object>;
  openCashDrawer(pulse: DrawerPulse): Promise<{ pulsed?: boolean; reason?: string }>;

  getFullscreenStatus(): Promise<{ enabled: boolean; mode?: string; persistent?: boolean }>;
  setFullscreen(enabled: boolean): Promise<{ enabled: boolean; mode?: string }>;
  stopOrderNotificationStream(): Promise<object>;

  showCustomerDisplay(content: CustomerDisplayContent): Promise<object>;
  updateCustomerDisplay(content: CustomerDisplayContent): Promise<object>;
  closeCustomerDisplay(): Promise<{ closed?: boolean }>;
}

/** A request that the main register sends on. */
export interface LanRequest {
  method: string;
  path: string;
  body: Record<string, unknown>;
  headers: Record<string, string>;
}

/** The new status, alone or among other fields. */
export type StatusReply = OfflineModeStatus & { status?: OfflineModeStatus };

/**
 * Either field may be absent or null, so an answer alone doesn't mean that there is a snapshot.
 */
export interface SavedSnapshot {
  snapshot?: OfflineSnapshot | null;
  status?: OfflineModeStatus | null;
}

/** How an operation is sent, under its own name as the action. */
interface BridgeAction<Arguments extends unknown[]> {
  /** Without it the payload is empty. */
  payload?: (...given: Arguments) => object | undefined;
  /** In milliseconds; `NO_LIMIT` waits as long as the person takes. */
  timeout?: number | ((...given: Arguments) => number);
}

/**
 * Must be written out in a row: a row without `timeout` passes undefined, which leaves the limit
 * to `request`.
 */
const NO_LIMIT = 0;
const STORAGE = 60_000;
/**
 * Hands on the caller's own object, neither copied nor checked.
 */
const asGiven = <Data extends object>(data: Data) => data;

/**
 * The mapped type demands a row for each operation and ties the row's functions to that
 * operation's arguments, so a forgotten or misspelt name doesn't compile. Operations that take a
 * bare value wrap it in a named field: `setFullscreen(true)` sends `{ enabled: true }`.
 */
export const bridgeActions: {
  [Name in keyof BridgeOperations]: BridgeAction<Parameters<BridgeOperations[Name]>>;
} = {
  getCapabilities: {},
  getOfflineModeStatus: {},
  configureOfflineMode: { payload: asGiven, timeout: STORAGE },
  verifyOfflinePin: { payload: asGiven, timeout: STORAGE },
  setOfflineSessionState: { payload: asGiven, timeout: STORAGE },
  saveOfflineSnapshot: { payload: snapshot => ({ snapshot }), timeout: STORAGE },
  getOfflineSnapshot: { timeout: STORAGE },
  savePosSession: { payload: session => ({ session }), timeout: STORAGE },
  clearPosSession: {},
  localPosData: { payload: asGiven, timeout: STORAGE },
  configurePosPeers: { payload: asGiven, timeout: STORAGE },

  getPermissionStatus: {},
  requestPermissions: { payload: permissions => ({ permissions }), timeout: NO_LIMIT },

  printReceipt: { payload: asGiven, timeout: printerTimeout },
  openCashDrawer: { payload: asGiven, timeout: printerTimeout },

  getFullscreenStatus: {},
  setFullscreen: { payload: enabled => ({ enabled }) },
  stopOrderNotificationStream: {},

  showCustomerDisplay: { payload: asGiven },
  updateCustomerDisplay: { payload: asGiven },
  closeCustomerDisplay: {},
};

/**
 * Payload and timeout can both arrive as undefined, as they do for `clearPosSession`.
 */
type SendRequest = (action: string, payload?: object, timeout?: number) => Promise<object>;

/** One function for each row of the table. */
export function bridgeOperations(request: SendRequest): BridgeOperations {
  // The cast drops the argument types of the single rows, which `Object.entries` can't keep. For
  // example, `openCashDrawer` with a Bluetooth device becomes `request('openCashDrawer', pulse,
  // 60000)`.
  const operations = Object.entries(bridgeActions as Record<string, BridgeAction<unknown[]>>).map(
    ([name, { payload, timeout }]) => [
      name,
      (...given: unknown[]) =>
        request(name, payload?.(...given), typeof timeout === 'function' ? timeout(...given) : timeout),
    ],
  );
  // The compiler doesn't compare this object with the interface; the match rests on the type of
  // `bridgeActions`.
  return Object.fromEntries(operations);
}

/**
 * Has to stay a function declaration: the table above refers to it while the module loads, when a
 * `const` down here would not be set yet.
 */
function printerTimeout({ device }: { device: PrinterTarget }): number {
  return isBluetooth(device) ? 60_000 : 45_000;
}

/** Bluetooth devices take longer to connect. */
function isBluetooth(device: { transport?: unknown } | undefined): boolean {
  // `String` turns a missing device or transport into the text "undefined", so such a target gets
  // the shorter limit instead of throwing. Upper and lower case count the same.
  return String(device?.transport).toLowerCase() === 'bluetooth';
}
