import type { BridgeEventDetail } from '../bridge/android/bridge-connection';
import type { AppUpdateStatus, PosPeerStatus } from '../bridge/bridge-records';
import { bridge, devices, offline, orders, registerCatalog } from '../subsystems';
import { toast } from './dialogs/notices';
import { noteSilentFailure } from './silent-failures';
import { page, state } from './state';
import { syncPosFullscreenControls } from './window/pos-fullscreen';

type Payload = BridgeEventDetail['payload'];

/** What each event of the Android app leads to. */
const EVENTS: Record<string, (payload: Payload) => unknown> = {
  'app-update-status': status => bridge.receiveAppUpdateStatus(status as AppUpdateStatus),
  'bluetooth-connection': status => devices.updateBluetoothPrinterState(status),
  'barcode-scanned': scan => devices.receiveNativeBarcode(scan),
  'barcode-scanner-status': status => devices.receiveBarcodeScannerStatus(status),
  'fullscreen-changed': ({ enabled }) => syncPosFullscreenControls(enabled === true),
  'permissions-changed': () => orders.syncNativeOrderStream(),
  'image-cache-cleared': fetchPicturesAgain,
  'offline-mode-status': status => noteFailure(offline.handleOfflineModeStatus(status)),
  'pos-resumed': () => void offline.resumeSavedPosWork({ wake: true }),
  'local-register-changed': () => noteFailure(offline.reloadLocalWorkingOrders()),
  'pos-peer-status': status => showNearbyRegisters(status as PosPeerStatus),
  'ui-update-ready': announcePages,
};

/** Hands the app's news to whom it concerns. */
export function dispatchBridgeEvent(event: Event): void {
  const { type, payload } = (event as CustomEvent<BridgeEventDetail>).detail;
  if (Object.hasOwn(EVENTS, type)) EVENTS[type]!(payload);
}

/** Nobody asked for it, so nobody is told; the register's status shows it. */
function noteFailure(work: Promise<unknown>): void {
  work.catch(noteSilentFailure);
}

function fetchPicturesAgain(): void {
  Object.assign(page, { nativeImagePrefetchKey: '', nativeImageManifestRevision: '' });
  try {
    localStorage.removeItem(registerCatalog.nativeImageManifestStorageKey());
  } catch {
    // What could not be stored needs no removing.
  }
  void registerCatalog.checkNativeImageManifest(true);
}

function showNearbyRegisters(status: PosPeerStatus): void {
  state.posPeers = status;
  offline.followNeighbours();
  const shown = state.route === 'pos' && state.posView === 'settings' && state.cashierSettingsTab === 'peers';
  if (shown) devices.showNearbyRegisters(status);
}

/** Newer pages came. Some registers restart into them by themselves; on the others they wait for the next start. */
function announcePages({ result, version, reloadSupported }: Payload): void {
  if (result !== 'downloaded' || (reloadSupported === true && bridge.idleUiUpdateScope())) return;
  toast(`UI update ${version} downloaded securely. It will activate automatically on the next app start.`);
}
