import type { OfflineModeStatus } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import type { POSBridgeError } from '../android/pos-bridge-error';
import { nativeAppUpdate, nativeAppUpdateTarget } from './app-update-state';
import { renderNativeAppUpdateStatus } from './app-update-views';
import { nativeAppUpdateCanPrepare, nativeAppUpdateSaleSafe } from './install-safety';
import { IDLE_AFTER_MS, millisecondsSinceInput } from './register-idleness';

/** Somebody wants the update now. It comes as soon as nothing is lost by it. */
export async function nativeAppUpdateInstall(): Promise<void> {
  if (!nativeAppUpdateCanPrepare()) {
    toast('Finish or save the current sale and close dialogs before installing an app update.', 'error');
    return;
  }
  const status = nativeAppUpdate.state;
  const target = status?.ready && nativeAppUpdateTarget(status);
  if (!target || nativeAppUpdate.request) return;
  nativeAppUpdate.request = {
    target,
    userId: state.boot?.user.id,
    storeId: state.storeId,
    lastInteraction: nativeAppUpdate.lastInteraction,
  };
  renderNativeAppUpdateStatus();
  await continueNativeAppUpdate();
}

/** Carries out what was asked for, or leaves it to the next check. */
export async function continueNativeAppUpdate(): Promise<void> {
  if (!nativeAppUpdate.request || nativeAppUpdate.preparing) return;
  if (!isCurrent()) {
    nativeAppUpdate.request = null;
    return;
  }
  const { checking, state: stage } = nativeAppUpdate.state!;
  if (!isFree() || checking || stage === 'installing') return;

  nativeAppUpdate.preparing = true;
  try {
    if (!(await savedWorkSent()) || !isFree() || !nativeAppUpdateSaleSafe()) return;
    nativeAppUpdate.state = await globalThis.POSBridge!.installAppUpdate();
    nativeAppUpdate.request = null;
  } catch (failure) {
    const { code, message } = failure as POSBridgeError;
    if (code === 'APK_UPDATE_BUSY') return;
    nativeAppUpdate.request = null;
    toast(message, 'error');
  } finally {
    nativeAppUpdate.preparing = false;
    renderNativeAppUpdateStatus();
  }
}

/** The request still is about this update, and by the person who works here. */
function isCurrent(): boolean {
  const { request, state: status } = nativeAppUpdate;
  if (!request || !status?.ready) return false;
  const sameOwner = request.userId === state.boot?.user.id && request.storeId === state.storeId;
  return sameOwner && request.target === nativeAppUpdateTarget(status);
}

/** Nobody went on to something else after asking, or that was a while ago. */
function isFree(): boolean {
  if (!isCurrent() || document.visibilityState !== 'visible' || !nativeAppUpdateCanPrepare()) return false;
  const untouched = nativeAppUpdate.lastInteraction === nativeAppUpdate.request!.lastInteraction;
  return untouched || millisecondsSinceInput() >= IDLE_AFTER_MS;
}

/** Sends what the device saved; false when the installation has to wait. */
async function savedWorkSent(): Promise<boolean> {
  if (!offline.offlineBridgeAvailable()) return true;
  const status = await readStatus();
  if (!status || status.storageError) return false;
  if (offline.offlinePendingCount(status) === 0 && !status.lanPending) return true;
  await offline.checkForSavedOrderSync({ wake: true });
  const after = isFree() && (await readStatus());
  return !!after && !after.storageError;
}

/** Nothing when the register was needed meanwhile. */
async function readStatus(): Promise<OfflineModeStatus | undefined> {
  const status = await globalThis.POSBridge!.getOfflineModeStatus();
  if (!isFree()) return undefined;
  offline.takeStatus(status);
  return status;
}
