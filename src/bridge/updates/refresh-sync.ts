/*
 * Makes sure, before a refresh, that the service answers and that the work saved on the device has
 * been sent. It verifies the connection, stores the status, sends in passes, then reads the status
 * again and throws if anything sendable is left. checkCurrent follows the awaits, because user,
 * outlet or screen may change during them. In a browser without the offline bridge, the connection
 * is all that is checked.
 */
import type { OfflineModeStatus } from '../../shared/records';
import { verifiedPosNetworkStatus } from '../../shell/request/service-reach';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline } from '../../subsystems';
import { hasUnsentWork, type RefreshRun, STILL_SYNCING } from './refresh-run';

export const NOT_CONNECTED = 'POS could not reconnect. Your work is saved on this device.';

/** Says what goes on, and how far it is out of 100. */
export type RefreshProgress = (note: string, percent: number) => void;

/** Makes sure that the service can be reached and has everything that this device saved. */
export async function syncBeforePosPageRefresh(
  checkCurrent: RefreshRun['checkCurrent'],
  progress: RefreshProgress,
): Promise<void> {
  const { offlineMode } = state;
  const onDevice = offline.offlineBridgeAvailable();
  const reported = onDevice ? await globalThis.POSBridge!.getOfflineModeStatus() : {};
  const verified = await verifiedPosNetworkStatus(reported, { force: true, background: true });
  checkCurrent();
  // Comes before the return for browsers, so they too refuse to refresh without a connection.
  if (!verified.networkAvailable) throw new Error(tr(NOT_CONNECTED));
  if (!onDevice) return;

  offline.takeStatus(verified);
  if (verified.storageError) throw new Error(tr('Saved changes could not be checked. The update will wait.'));
  const saved = offline.offlinePendingCount(verified);
  progress('Syncing saved changes', 25);
  if (verified.lanPending && offline.nativeLanSupported() && offline.zazavevoRequired()) {
    await offline.refreshZazaVevoPresence({ force: true });
    checkCurrent();
  }
  await sendSavedWork(saved, checkCurrent, progress);

  // The first status is out of date once something may have been sent. Otherwise it is used again,
  // which saves a call to the bridge.
  const mayHaveChanged = saved > 0 || verified.lanPending || offlineMode.syncPromise;
  const status = mayHaveChanged ? await globalThis.POSBridge!.getOfflineModeStatus() : verified;
  checkCurrent();
  // The device's own report must not undo what was just verified, so the verified connection and
  // its quality are laid over it.
  offline.takeStatus({ ...status, networkAvailable: true, ...qualityOf(verified) });
  if (hasUnsentWork()) throw new Error(tr(STILL_SYNCING));
  // The table of a refused order would look free if the page stays after all.
  const wasOffline = offlineMode.active || status.offlineSessionActive;
  if (wasOffline && !offline.offlinePendingCount()) await offline.workLive();
}

/** Goes on as long as each pass leaves less. */
async function sendSavedWork(
  total: number,
  checkCurrent: RefreshRun['checkCurrent'],
  progress: RefreshProgress,
): Promise<void> {
  const { offlineMode } = state;
  let remaining = total;
  // A sync that somebody else began is waited for even when nothing was counted, and is joined
  // instead of starting a second one.
  while (remaining > 0 || offlineMode.syncPromise) {
    const result = await (offlineMode.syncPromise ?? offline.syncOfflineOrders({ force: true }));
    checkCurrent();
    const pending = offline.offlinePendingCount();
    const { failed, networkFailed, authFailed, deferred } = result;
    // A pass that leaves as much as before ends the loop, which would otherwise never finish. The
    // caller decides whether what remains matters.
    if (!pending || failed || networkFailed || authFailed || deferred || pending >= remaining) return;
    remaining = pending;
    progress('Syncing saved changes', 25 + Math.round((30 * (total - remaining)) / total));
  }
}

/**
 * Leaves the key out when there is no value, because spreading an undefined one would wipe the
 * quality in the newer status.
 */
function qualityOf({ networkQuality }: OfflineModeStatus): Pick<OfflineModeStatus, 'networkQuality'> {
  return networkQuality === undefined ? {} : { networkQuality };
}
