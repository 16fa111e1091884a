/*
 * Runs a catch-up of the local register and its QR orders when the global KuvoLocalMaintenance
 * finds that one is due. This code only gathers the facts for that decision: times, connection,
 * visibility and whether the register is busy. The time of the last check lives on
 * state.offlineMode.
 */
import { isDialogOpen } from '../../shell/dialogs/dialogs';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { offline, orders } from '../../subsystems';
import { nativeAppUpdate } from './app-update-state';

/** What the browser tells about the connection, where it does. */
interface Connection {
  saveData?: boolean;
  effectiveType?: string;
}

const SLOW = ['slow-2g', '2g', '3g'];

/** Lets an idle register catch up with what the service has learnt from others. */
export async function maintainLocalRegister(): Promise<void> {
  if (!globalThis.KuvoLocalMaintenance || !state.boot?.user || state.route !== 'pos') return;
  const { offlineMode } = state;
  const now = Date.now();
  const due = globalThis.KuvoLocalMaintenance.due({
    now,
    // Until the first one is on record, nothing is due.
    lastCheck: offlineMode.lastMaintenanceCheck ?? now,
    lastInput: nativeAppUpdate.lastInteraction,
    local: offline.localFirstEnabled(),
    online: offlineMode.status?.networkAvailable === true,
    visible: document.visibilityState === 'visible',
    slow: connectionIsSlow(),
    busy: isBusy(),
    mainReachable: offline.zazavevoRequired() && page.zazavevoPresence.status?.mainReachable === true,
  });
  if (!due) return;
  // Noted before the work starts, so a pass that fails counts as a check too and isn't repeated at
  // once.
  offlineMode.lastMaintenanceCheck = now;
  try {
    // One after the other: when this fails, the QR orders are left for a later pass.
    await offline.catchUpLocalRegister();
    await orders.catchUpQrOrders();
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

/**
 * A browser that tells nothing about its connection counts as fast, since an empty type is not
 * among the slow ones.
 */
function connectionIsSlow(): boolean {
  const { connection } = navigator as Navigator & { connection?: Connection };
  return connection?.saveData === true || SLOW.includes(connection?.effectiveType ?? '');
}

/**
 * Sales, open dialogs and any sync or catch-up already under way all count, so that maintenance
 * doesn't run on top of them.
 */
function isBusy(): boolean {
  const { submittingOrder, checkoutOpening, posPendingWrites, offlineMode } = state;
  const { localCatchup, localPreparePromise, syncing, syncPromise, catchupRetry } = offlineMode;
  const selling = submittingOrder || checkoutOpening || posPendingWrites > 0 || isDialogOpen();
  return !!(selling || localCatchup || localPreparePromise || syncing || syncPromise || catchupRetry);
}
