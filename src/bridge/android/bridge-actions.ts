/*
 * Describes each operation of the Android app as a row in one table and turns the rows into
 * callable functions. `asks` makes a row without a payload, `sends` one that shapes its arguments
 * into a payload, and either may set a waiting time. `bridgeOperations` then binds the rows to a
 * request function given by the caller, which does the actual sending. The types of the operations
 * are derived from the same table, so a new row is at once a new typed function.
 */
import type { ReadyJson } from '../../shared/ready-json';
import type { OfflineModeStatus, OfflineSnapshot, QueuedMutation, QueuedOrder } from '../../shared/records';
import type {
  AppUpdateStatus,
  BarcodeScan,
  BarcodeScannerStatus,
  BluetoothConnection,
  BridgeCapabilities,
  CustomerDisplayContent,
  DeviceCheck,
  DrawerPulse,
  DrawerResult,
  EnqueuedMutation,
  EnqueuedOrder,
  FoundDevice,
  FullscreenStatus,
  LocalPosActions,
  LocalPosReply,
  LocalPosRequest,
  MutationQueue,
  OfflineModeOptions,
  OfflineSessionState,
  OrderNotification,
  OrderQueue,
  PermissionMap,
  PermissionName,
  PermissionResult,
  PinCheck,
  PosPeerOptions,
  PosPeerStatus,
  PrinterTarget,
  PrintJob,
  QueuePage,
  Resolution,
  ScannerOptions,
  ScanOptions,
  SnapshotReply,
  StatusReply,
  UiPackageCheck,
  UiPackageStatus,
} from '../bridge-records';

/** How an operation is sent, under its own name as the action. */
interface BridgeAction<Given extends unknown[], Reply extends object> {
  /** Without it the payload is empty. */
  payload?: (...given: Given) => object | undefined;
  /**
   * Either a fixed time or a function of the same arguments that the payload gets, for operations
   * whose wait depends on the device or the transports. Left out, undefined is passed on, and the
   * choice is up to the request function.
   */
  timeout?: Timeout<Given>;
  /** Never there: it only tells the type of the reply. */
  reply?: Reply;
}

/** In milliseconds. */
type Timeout<Given extends unknown[]> = number | ((...given: Given) => number);

/**
 * A 0 is handed on as 0 and isn't the same as leaving the time out, which hands on undefined. A
 * request function has to keep the two apart, for instance by not testing the time for truth.
 */
const NO_LIMIT = 0;
/** Reads and writes of the device's storage. */
const STORAGE = 60_000;

/** All that pages can ask of the app: what each operation takes, how long it may take, and what comes back. */
export const bridgeActions = {
  getCapabilities: asks<BridgeCapabilities>(),

  // offline mode and the saved session
  getOfflineModeStatus: asks<OfflineModeStatus>(),
  configureOfflineMode: sends<[options: OfflineModeOptions], StatusReply>(asGiven, STORAGE),
  setOfflineSessionState: sends<[state: OfflineSessionState], StatusReply>(asGiven, STORAGE),
  /** Fails when the PIN isn't the one that the app keeps a verifier of. */
  verifyOfflinePin: sends<[check: PinCheck], object>(asGiven, STORAGE),
  saveOfflineSnapshot: sends<[snapshot: OfflineSnapshot | ReadyJson], StatusReply>(snapshot => ({ snapshot }), STORAGE),
  getOfflineSnapshot: asks<SnapshotReply>(STORAGE),
  savePosSession: sends<[session: OfflineSnapshot | ReadyJson], object>(session => ({ session }), STORAGE),
  getPosSession: asks<{ session?: OfflineSnapshot | null }>(),
  clearPosSession: asks<object>(),

  // work that waits for the service
  enqueueOfflineOrder: sends<[entry: QueuedOrder], EnqueuedOrder>(asGiven, STORAGE),
  getOfflineOrders: sends<[page?: QueuePage], OrderQueue>(asGiven, STORAGE),
  resolveOfflineOrder: sends<[clientId: string, resolution?: Resolution], StatusReply>(
    (clientId, resolution) => ({ clientId, ...resolution }),
    STORAGE,
  ),
  failOfflineOrder: sends<[clientId: string, message: string], StatusReply>(
    (clientId, message) => ({ clientId, message }),
    STORAGE,
  ),
  enqueueOfflineMutation: sends<[entry: QueuedMutation], EnqueuedMutation>(asGiven, STORAGE),
  getOfflineMutations: sends<[page?: QueuePage], MutationQueue>(asGiven, STORAGE),
  resolveOfflineMutation: sends<[mutationId: string, resolution?: Resolution], StatusReply>(
    (mutationId, resolution) => ({ mutationId, ...resolution }),
    STORAGE,
  ),
  failOfflineMutation: sends<[mutationId: string, message: string], StatusReply>(
    (mutationId, message) => ({ mutationId, message }),
    STORAGE,
  ),
  localPosData: sends<[request: LocalPosRequest<keyof LocalPosActions>], object>(asGiven, STORAGE),

  // the registers nearby
  getPosPeerStatus: asks<PosPeerStatus>(),
  configurePosPeers: sends<[options: PosPeerOptions], PosPeerStatus>(asGiven, STORAGE),
  discoverPosPeers: asks<PosPeerStatus>(STORAGE),
  setPosPeerAlias: sends<[deviceId: string, alias: string], PosPeerStatus>(
    (deviceId, alias) => ({ deviceId, alias }),
    STORAGE,
  ),

  // updates of the pages and of the app
  getUiPackageStatus: asks<UiPackageStatus>(),
  checkUiPackageUpdate: asks<UiPackageCheck>(60_000),
  reloadUiPackage: sends<[], object>(() => ({ safe: true }), NO_LIMIT),
  getAppUpdateStatus: asks<AppUpdateStatus>(),
  checkAppUpdate: asks<AppUpdateStatus>(),
  installAppUpdate: sends<[options?: { useBrowser?: boolean }], AppUpdateStatus>(({ useBrowser = false } = {}) => ({
    useBrowser,
  })),
  deferAppUpdate: asks<AppUpdateStatus>(),
  configureAppUpdates: sends<[automatic: boolean], AppUpdateStatus>(automatic => ({ automatic: Boolean(automatic) })),
  /** Whether installing now would interrupt nobody. */
  setAppUpdateSafety: sends<[safe: boolean], AppUpdateStatus>(safe => ({ safe: Boolean(safe) })),

  // pictures of the catalog
  getImageCacheStatus: asks<{ entries?: number; pending?: number }>(),
  prefetchImages: sends<[urls: string[], options?: { force?: boolean }], { failed?: number }>(
    (urls, options) => ({ urls: Array.isArray(urls) ? urls : [], force: Boolean(options?.force) }),
    60_000,
  ),
  clearImageCache: asks<object>(60_000),

  // screen and keyboard
  getFullscreenStatus: asks<FullscreenStatus>(),
  setFullscreen: sends<[enabled: boolean], FullscreenStatus>(enabled => ({ enabled: Boolean(enabled) })),
  hideSystemKeyboard: asks<object>(),
  setKeyboardMode: sends<
    [mode: 'html' | 'android', show?: boolean, attemptId?: string | number],
    { canFallback?: boolean }
  >((mode, show = false, attemptId) => ({ mode, show, attemptId })),
  claimKeyboardFallback: sends<[attemptId: string | number], { claimed?: boolean }>(attemptId => ({ attemptId })),

  // permissions; Android's own question waits as long as the person takes
  getPermissionStatus: asks<PermissionMap>(),
  requestPermissions: sends<[permissions: PermissionName[]], PermissionResult>(
    permissions => ({ permissions }),
    NO_LIMIT,
  ),
  requestUsbPermission: sends<[device: unknown], { granted?: boolean; device?: FoundDevice }>(ofDevice, 60_000),
  openAppSettings: asks<object>(),

  // order alerts
  getOrderNotificationStatus: asks<{ granted?: boolean }>(),
  showOrderNotification: sends<[alert: OrderNotification], object>(asGiven),
  dismissQrOrderNotification: sends<
    [alert: Pick<OrderNotification, 'storeId' | 'qrRequestId' | 'qrRequestPublicId'>],
    object
  >(asGiven),
  startOrderNotificationStream: sends<[storeId: number | string, sound?: boolean], { started?: boolean }>(
    (storeId, sound = true) => ({ storeId: Number(storeId), sound: Boolean(sound) }),
  ),
  stopOrderNotificationStream: asks<object>(),

  // barcode scanners
  getBarcodeScannerStatus: asks<BarcodeScannerStatus>(),
  configureBarcodeScanner: sends<[options: ScannerOptions], BarcodeScannerStatus>(asGiven),
  startBarcodeScan: asks<BarcodeScan>(120_000),

  // printers and the cash drawer
  scanDevices: sends<[options?: ScanOptions], { devices?: FoundDevice[] }>(asGiven, scanTimeout),
  checkDevice: sends<[device: PrinterTarget], DeviceCheck>(ofDevice, device => (isBluetooth(device) ? 40_000 : 15_000)),
  pairBluetoothDevice: sends<[device: PrinterTarget], BluetoothConnection & { paired?: boolean }>(ofDevice, 60_000),
  connectBluetoothDevice: sends<[device: PrinterTarget, options?: { forceReconnect?: boolean }], BluetoothConnection>(
    (device, { forceReconnect = false } = {}) => ({ device, forceReconnect }),
    40_000,
  ),
  disconnectBluetoothDevice: sends<[device: PrinterTarget], BluetoothConnection>(ofDevice),
  getBluetoothConnectionStatus: sends<[device: PrinterTarget], BluetoothConnection>(ofDevice),
  cancelBluetoothDiscovery: asks<object>(),
  printReceipt: sends<[job: PrintJob], object>(asGiven, printerTimeout),
  openCashDrawer: sends<[pulse: DrawerPulse], DrawerResult>(asGiven, printerTimeout),
  writePeripheral: sends<[data: { device: PrinterTarget; dataBase64?: string }], object>(asGiven, printerTimeout),

  // the screen that faces the customer
  showCustomerDisplay: sends<[content: CustomerDisplayContent], object>(asGiven),
  updateCustomerDisplay: sends<[content: CustomerDisplayContent], object>(asGiven),
  closeCustomerDisplay: asks<{ closed?: boolean }>(),
};

/**
 * Taken from the table itself, which is why the table has no type annotation of its own: a general
 * one would lose the names and the argument types of the rows.
 */
type Actions = typeof bridgeActions;
/**
 * Reads the arguments and the reply back out of a row. The reply can be inferred only because
 * `BridgeAction` mentions it in its `reply` field, so that field must stay although no row fills
 * it.
 */
type Operation<Action> =
  Action extends BridgeAction<infer Given, infer Reply> ? (...given: Given) => Promise<Reply> : never;

/** What pages can ask of the app. Each operation fails with a `POSBridgeError`. */
export type BridgeOperations = { [Name in Exclude<keyof Actions, 'localPosData'>]: Operation<Actions[Name]> } & {
  /**
   * Declared by hand because its reply depends on the action inside the request, while a row of
   * the table can name just one reply type. It is taken out of the mapped type above so that the
   * vague `object` reply doesn't stand beside this one.
   */
  localPosData<Action extends keyof LocalPosActions>(request: LocalPosRequest<Action>): Promise<LocalPosReply<Action>>;
};

/**
 * Gets the action name, the payload and the time in milliseconds. Payload and time may each be
 * undefined. The promise it returns is what the caller of an operation receives, so its failures
 * reach the page unchanged.
 */
export type SendRequest = (action: string, payload?: object, timeout?: number) => Promise<object>;

/** One function for each row of the table. */
export function bridgeOperations(request: SendRequest): BridgeOperations {
  // The key of a row is also the action name that is sent, so renaming a key changes what the app
  // is asked for. The cast drops the separate argument types so that one loop can serve all rows.
  // As an example, `scanDevices` with the transports 'usb' and 'lan' calls `request` with
  // 'scanDevices', the same options and 30000. Since the function is async, an error thrown while
  // the payload or the time is worked out rejects the promise instead of being thrown at the
  // caller.
  const operations = Object.entries(bridgeActions as Record<string, BridgeAction<unknown[], object>>).map(
    ([name, { payload, timeout }]) => [
      name,
      async (...given: unknown[]) =>
        request(name, payload?.(...given), typeof timeout === 'function' ? timeout(...given) : timeout),
    ],
  );
  // The compiler can't check this result against `BridgeOperations`, because the entries are plain
  // arrays to it. That the two agree rests on the types being derived from the same table.
  return Object.fromEntries(operations);
}

/**
 * For operations without arguments. The row has no `payload` function, so the optional call in
 * `bridgeOperations` yields undefined and no payload is passed. The reply type must be named by
 * the caller, as nothing in the arguments reveals it.
 */
function asks<Reply extends object>(timeout?: number): BridgeAction<[], Reply> {
  return { timeout };
}

/**
 * For operations with arguments. The rows spell out both type parameters: the first gives pages
 * the names and types of the arguments, the second the reply, which can't be worked out from the
 * payload function. That function and a computed time receive the same arguments, so their
 * parameters have to agree.
 */
function sends<Given extends unknown[], Reply extends object>(
  payload: (...given: Given) => object | undefined,
  timeout?: Timeout<Given>,
): BridgeAction<Given, Reply> {
  return { payload, timeout };
}

/**
 * For operations whose single argument already has the form of the payload. The object itself is
 * handed on, neither copied nor checked. An optional argument that was left out stays undefined,
 * as with `getOfflineOrders()`.
 */
function asGiven<Data extends object | undefined>(data: Data): Data {
  return data;
}

/**
 * Puts the device under the key `device`, so a call with a LAN printer sends `{ device: {
 * transport: 'tcp', … } }` and not the bare printer.
 */
function ofDevice(device: unknown): object {
  return { device };
}

/**
 * The default lets `scanDevices()` be called without options, which gives the short time. The
 * payload is still undefined then, because the default applies to this function alone.
 */
function scanTimeout({ transports = [] }: ScanOptions = {}): number {
  // One network transport in the list is enough for the longer time: 'usb' with 'lan' gives 30000,
  // 'display' alone 15000. The names are compared exactly, so 'LAN' in capitals would get the
  // short time.
  return transports.some(name => ['lan', 'tcp', 'wifi', 'ethernet'].includes(name)) ? 30_000 : 15_000;
}

/**
 * Serves receipts, the cash drawer and raw writes, which all carry their printer under `device`. A
 * job without a device, or no job at all, gets the shorter time instead of an error.
 */
function printerTimeout(data: { device?: PrinterTarget } | undefined): number {
  return isBluetooth(data?.device) ? 60_000 : 45_000;
}

/** Bluetooth devices take longer to connect. */
function isBluetooth(device: { transport?: unknown } | undefined): boolean {
  // A missing device or transport becomes the text 'undefined', which simply doesn't match.
  // Lowering the case lets 'Bluetooth' and 'BLUETOOTH' count as well, and `checkDevice` and the
  // printer jobs depend on this for their longer waits.
  return String(device?.transport).toLowerCase() === 'bluetooth';
}
