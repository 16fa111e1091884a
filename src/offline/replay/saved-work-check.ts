/*
 * Decides when the device's saved work may go out. A check refreshes the device's status, verifies
 * that the service answers, and then either queues the register database's sync or hands on to the
 * step that sends saved orders or returns to live data. After each wait the code looks again
 * whether the same owner's register is still meant, since the answer may come back to another
 * screen. Callers share one running check through state.offlineMode.savedSyncCheck.
 */
import type { OfflineModeStatus } from '../../shared/records';
import { isPaymentOpen } from '../../shell/dialogs/dialogs';
import { noteOwner } from '../../shell/late-replies';
import { verifiedPosNetworkStatus } from '../../shell/request/service-reach';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { localFirstEnabled, offlineBridgeAvailable } from '../device-support';
import { queueLocalSync } from '../local-register/sync-loop';
import { workFromDatabase, workLive } from '../offline-mode';
import {
  offlinePendingCount,
  refreshOfflineModeStatus,
  reportOfflineSessionState,
  takeStatus,
} from '../status/offline-status';
import { syncOfflineOrders } from './saved-order-replay';
import { endTroublePause } from './sync-pause';
import { recoverOfflineSyncSession } from './sync-session';

export interface SyncCheckOptions {
  /** Start without waiting for the pause after a failure. */
  wake?: boolean;
  /** Ask the service even when the device reports nothing to do. */
  verifyServer?: boolean;
}

/** Finds out whether the service can be reached, and then sends what the device saved. Never fails. */
export async function checkForSavedOrderSync(options: SyncCheckOptions = {}): Promise<void> {
  const { offlineMode } = state;
  const isCurrent = watchedRegister();
  if (!state.boot?.user || !state.storeId || !offlineBridgeAvailable() || !isCurrent()) return;
  // A call during a running check joins it, and its own options are dropped: a wake that comes
  // then does not end the pause.
  offlineMode.savedSyncCheck ??= check(options, isCurrent)
    .catch(failure => {
      if (isCurrent()) noteSilentFailure(failure);
    })
    .finally(() => {
      offlineMode.savedSyncCheck = null;
    });
  await offlineMode.savedSyncCheck;
}

/** Whether it still is the same person's register, and on the screen. */
function watchedRegister(): () => boolean {
  const sameOwner = noteOwner();
  return () => sameOwner() && state.boot?.session?.offline_allowed !== false && registerIsShown();
}

function registerIsShown(): boolean {
  return state.route === 'pos' && document.visibilityState === 'visible';
}

async function check({ wake, verifyServer = false }: SyncCheckOptions, isCurrent: () => boolean): Promise<void> {
  const { offlineMode } = state;
  const status = await refreshOfflineModeStatus(true);
  // Read before the status is replaced below, as that may change what counts as offline.
  const wasOffline = offlineMode.active || status.offlineSessionActive === true;
  if (!isCurrent() || status.storageError) return;
  if (!verifyServer && !wasOffline && offlinePendingCount(status) === 0) return;

  const verified = await verifiedPosNetworkStatus(status, { background: true, force: verifyServer });
  if (!isCurrent() || !verified.networkAvailable) return;
  const connected = { networkAvailable: true, networkQuality: verified.networkQuality };
  takeStatus({ ...offlineMode.status, ...connected });
  if (!localFirstEnabled()) {
    if (wake) endTroublePause();
    // A check that was asked to verify the service leaves the redraw to its caller.
    await syncSavedOrdersWhenConnected(offlineMode.status!, { render: !verifyServer });
    return;
  }

  workFromDatabase(true);
  if (verifyServer && wasOffline) {
    await reportOfflineSessionState(false);
    if (!isCurrent()) return;
    // The device's answer to the report may have replaced the status, so the verified network is
    // entered once more.
    takeStatus({ ...offlineMode.status, ...connected });
  }
  if (offlinePendingCount() > 0) queueLocalSync(100, { wake });
}

/** Sends what the device saved, or just goes back to live data when nothing waits; never while the cashier is busy. */
export async function syncSavedOrdersWhenConnected(
  status: OfflineModeStatus,
  { render = true }: { render?: boolean } = {},
): Promise<void> {
  const { offlineMode } = state;
  const sameOwner = noteOwner();
  const isCurrent = () => sameOwner() && state.route === 'pos';
  if (!isConnected(status) || !isIdle() || !(offlineMode.active || offlinePendingCount(status) > 0)) return;

  // Evaluated twice, before and after the session is renewed: a sale saved in between has to be
  // sent before live data returns.
  const nothingWaits = () => offlineMode.active && offlinePendingCount() === 0 && !offlineMode.status?.lanPending;
  if (nothingWaits()) {
    const renewed = await recoverOfflineSyncSession();
    if (!renewed || !isCurrent() || !nothingWaits() || offlineMode.status?.storageError || !isIdle()) return;
    void workLive();
    if (render) orders.refreshPosFromLiveEvent();
    return;
  }

  const wasActive = offlineMode.active;
  const result = await syncOfflineOrders();
  const { networkFailed, authFailed, deferred, synced } = result;
  // Leaving offline mode calls for a redraw even when nothing was sent.
  const changed = synced > 0 || wasActive !== offlineMode.active;
  if (!render || !isCurrent() || networkFailed || authFailed || deferred || !changed) return;
  // Callers that joined the same run get the same result object, and one redraw is enough for it.
  // An open payment or checkout is left as it stands.
  if (result === offlineMode.lastRenderedSyncResult || state.checkoutOpening || isPaymentOpen()) return;
  offlineMode.lastRenderedSyncResult = result;
  orders.refreshPosFromLiveEvent();
}

function isConnected({ networkAvailable, storageError }: OfflineModeStatus): boolean {
  return networkAvailable === true && !storageError;
}

/** A sale is never mixed with what was saved before. */
function isIdle(): boolean {
  const { boot, storeId, checkoutOpening, submittingOrder, posPendingWrites, posRefreshing } = state;
  const known = !!boot?.user && !!storeId;
  const busy = checkoutOpening || submittingOrder || posPendingWrites > 0 || posRefreshing || isPaymentOpen();
  return known && registerIsShown() && !busy;
}
