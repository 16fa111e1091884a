import type { OfflineModeState, OfflineSnapshot, ReplayResult } from '../../shared/records';
import { isPaymentOpen } from '../../shell/dialogs/dialogs';
import { noteOwner } from '../../shell/late-replies';
import { state } from '../../shell/state';
import { belongsHere } from '../copy/snapshot-document';
import { localFirstEnabled, localFirstSupported, offlineBridgeAvailable } from '../device-support';
import { syncLocalRegister } from '../local-register/sync-loop';
import { offlinePendingCount, refusedCount } from '../status/offline-status';
import { renewPassed } from './renewed-changes';
import { sendChanges } from './replay-changes';
import { sendOrders } from './replay-orders';
import { concludeReplay } from './replay-outcome';
import { type End, type ReplayRun, synced } from './replay-run';
import { pausedWork } from './sync-pause';
import { runSync } from './sync-run';
import { withSessionRecovery } from './sync-session';

export interface ReplayOptions {
  /** Tell the cashier how it went. */
  notify?: boolean;
  /** Don't wait for the pause after a failure. */
  force?: boolean;
  /** A short run ahead of a register database, which yields to everything that the cashier does. */
  beforePreparation?: boolean;
}

/** Sends what the device saved to the service: first the orders, then the changes in their order. */
export async function syncOfflineOrders(options: ReplayOptions = {}): Promise<ReplayResult> {
  const { notify = false, force = false, beforePreparation = false } = options;
  if (localFirstEnabled()) return syncLocalRegister({ force });
  if (!offlineBridgeAvailable()) return { synced: 0, failed: 0, pending: 0 };

  const { offlineMode, storeId, boot } = state;
  const userId = boot?.user?.id;
  const paused = force ? undefined : pausedWork();
  const run = newRun(beforePreparation, !paused);
  if (paused === 'all' || !storeId || !userId || boot.session?.offline_allowed === false || run.isPaused())
    return deferred();
  if (!offlineMode.syncPromise && hasDatabase()) {
    const replayable = run.isCurrent() && (await hasLegacyOrderSnapshot(offlineMode, storeId, userId));
    if (run.isPaused()) return deferred();
    if (!replayable) return (await holdsOwnRegister(force)) ? syncLocalRegister({ force }) : deferred();
  }
  return runSync(() => replay(run, notify));
}

async function replay(run: ReplayRun, notify: boolean): Promise<ReplayResult> {
  const end = await sendSavedWork(run);
  return (end !== 'deferred' && (await concludeReplay(run, notify))) || deferred();
}

/** Goes on as long as the cashier makes more of it: live data may only come back when nothing is missing there. */
async function sendSavedWork(run: ReplayRun): Promise<End | undefined> {
  const { offlineMode } = state;
  if (offlinePendingCount() || refusedCount()) await renewPassed(run.retries);
  for (;;) {
    const { mutationSaveQueue } = offlineMode;
    const before = synced(run);
    const end = (await sendOrders(run)) ?? (await sendChanges(run));
    await offlineMode.mutationSaveQueue;
    const more = synced(run) > before || offlineMode.mutationSaveQueue !== mutationSaveQueue;
    if (end || !more) return end;
  }
}

function newRun(beforePreparation: boolean, retries: boolean): ReplayRun {
  const { offlineMode } = state;
  const sameOwner = noteOwner();
  const database = hasDatabase();
  const databaseTakesOver = () =>
    database && ((!beforePreparation && !!offlineMode.localPreparePromise) || localFirstEnabled());
  const isCurrent = () => sameOwner() && !databaseTakesOver();
  const isPaused = () => offlineMode.checkoutReplay === true || (beforePreparation && cashierIsBusy());
  const request = withSessionRecovery(isCurrent);
  const nothingYet = { syncedOrders: 0, syncedMutations: 0, failed: 0, refusedMutations: 0, refusedOrders: 0 };
  return { request, isCurrent, isPaused, beforePreparation, retries, tried: new Set(), ...nothingYet };
}

function cashierIsBusy(): boolean {
  const { posPendingWrites, submittingOrder, checkoutOpening } = state;
  return posPendingWrites > 0 || !!submittingOrder || !!checkoutOpening || isPaymentOpen();
}

function deferred(): ReplayResult {
  return { synced: 0, pending: offlinePendingCount(), deferred: true };
}

function hasDatabase(): boolean {
  return Number(state.offlineMode.status?.localDatabase) === 1;
}

/** The outlet may have forbidden offline work since: what was sold until then still has to arrive. */
async function holdsOwnRegister(force: boolean): Promise<boolean> {
  const isWanted = offlinePendingCount() > 0 || (force && refusedCount() > 0);
  if (!localFirstSupported() || !isWanted) return false;
  const { available, header } = await globalThis.POSBridge!.localPosData({ action: 'manifest' });
  return available === true && header?.localPricingProtocol === 1 && belongsHere(header as unknown as OfflineSnapshot);
}

/** Whether the device's register database still holds a saved copy of offline mode, whose work can be sent this way. */
async function hasLegacyOrderSnapshot(
  { status, active }: OfflineModeState,
  storeId: number,
  userId: number,
): Promise<boolean> {
  const bridge = globalThis.POSBridge;
  const own = Number(status?.storeId) === storeId && Number(status?.userId) === userId;
  const waits = active || offlinePendingCount(status) > 0;
  if (!status?.snapshotAvailable || !own || !waits || !bridge || !('localPosData' in bridge)) return false;
  const { available, header } = await bridge.localPosData({ action: 'manifest' });
  return (
    available === true &&
    !header?.localPricingProtocol &&
    Number(header?.storeId) === storeId &&
    Number(header?.boot?.user?.id) === userId &&
    header?.boot?.session?.offline_allowed !== false
  );
}
