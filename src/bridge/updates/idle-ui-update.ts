import { $ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import type { POSBridge } from '../android/pos-bridge';
import type { POSBridgeError } from '../android/pos-bridge-error';
import { nativeAppUpdate } from './app-update-state';
import { nativeAppUpdateIdle } from './install-safety';
import { beginPosPageRefresh, endPosPageRefresh } from './page-refresh-guard';
import { reportInstalledUiVersion, SIGNED_UI_VERSION } from './ui-version-report';

const CHECK_EVERY_MS = 300_000;
const RELOAD_EVERY_MS = 60_000;

/** Outlets whose registers restart into newer pages by themselves, each as company id, ":" and outlet id. */
export const idleUiUpdateScopes = (): string[] =>
  (document.documentElement.dataset['posIdleUiUpdateScopes'] ?? '').split(/\s+/).filter(Boolean);

/** The outlet at work, if it is one of them and could go on without the service; else empty. */
export function idleUiUpdateScope(): string {
  const { boot, storeId, route } = state;
  const scope = `${boot?.user.company_id}:${storeId}`;
  const shown = route === 'pos' && document.visibilityState === 'visible' && navigator.onLine !== false;
  return shown && boot?.session?.offline_allowed === true && idleUiUpdateScopes().includes(scope) ? scope : '';
}

/** The page may be replaced now without anybody noticing. */
function idleUiReloadSafe(scope: string): boolean {
  if (!scope || idleUiUpdateScope() !== scope || !nativeAppUpdateIdle()) return false;
  const { active, localCatchup, localPreparePromise, syncPromise, pullingLan } = state.offlineMode;
  const working = active || localCatchup || localPreparePromise || syncPromise || pullingLan;
  const fetching = page.qrCatchUpPending || page.qrPrintCatchUpPending;
  const drawing = $('#main-content[aria-busy="true"]') || $('#pos-lock-screen');
  return !working && !fetching && !drawing;
}

let checking = false;
let nextCheck = 0;
let nextReload = 0;

/** Looks for newer pages, and restarts into them. What fails is tried again at a later check. */
export async function checkIdleUiUpdate(): Promise<void> {
  const scope = idleUiUpdateScope();
  const bridge = globalThis.POSBridge;
  if (!scope || !bridge?.isAvailable || checking) return;
  checking = true;
  try {
    const version = await waitingVersion(scope, bridge);
    if (version && (await mayReload(scope, bridge))) await reloadInto(version, scope, bridge);
  } catch {
    // Nobody waits for it.
  } finally {
    checking = false;
  }
}

/** The version to restart into; nothing while there is none or the register is needed. */
async function waitingVersion(scope: string, bridge: POSBridge): Promise<string | undefined> {
  let status = await bridge.getUiPackageStatus();
  if (idleUiUpdateScope() !== scope) return undefined;
  void reportInstalledUiVersion(scope, status.activeVersion);
  if (!status.updateEnabled || status.reloadSupported !== true || status.checking || !idleUiReloadSafe(scope))
    return undefined;

  const attempted = localStorage.getItem(attemptKey(scope));
  if (!status.downloadedVersion || status.downloadedVersion === attempted) {
    if (Date.now() < nextCheck) return undefined;
    nextCheck = Date.now() + CHECK_EVERY_MS;
    status = await bridge.checkUiPackageUpdate();
  }
  const { downloadedVersion = '', activeVersion, lastError } = status;
  const isNew = SIGNED_UI_VERSION.test(downloadedVersion) && ![activeVersion, attempted].includes(downloadedVersion);
  const ready = isNew && !status.checking && !lastError && Date.now() >= nextReload;
  return ready && idleUiReloadSafe(scope) ? downloadedVersion : undefined;
}

/** Nothing that only this device has may be lost, and the app must not begin an update of its own. */
async function mayReload(scope: string, bridge: POSBridge): Promise<boolean> {
  const { networkAvailable, pendingOperations, lanPending } = await bridge.getOfflineModeStatus();
  if (networkAvailable !== true || pendingOperations !== 0 || lanPending || !idleUiReloadSafe(scope)) return false;
  if (!nativeAppUpdate.supported) return true;
  const status = await bridge.setAppUpdateSafety(false);
  return status?.state !== 'installing' && idleUiReloadSafe(scope);
}

/** A version that could not be started isn't tried again, unless the app was only busy. */
async function reloadInto(version: string, scope: string, bridge: POSBridge): Promise<void> {
  const key = attemptKey(scope);
  localStorage.setItem(key, version);
  nextReload = Date.now() + RELOAD_EVERY_MS;
  beginPosPageRefresh();
  try {
    await bridge.reloadUiPackage();
  } catch (failure) {
    endPosPageRefresh();
    const busy = (failure as POSBridgeError).code === 'POS_RELOAD_BUSY';
    if (busy && localStorage.getItem(key) === version) localStorage.removeItem(key);
  }
}

const attemptKey = (scope: string) => `kuvo.pos.ui-reload.v1.${scope}`;
