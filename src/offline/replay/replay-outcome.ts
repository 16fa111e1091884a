import type { ReplayResult, StoredMutation } from '../../shared/records';
import { isPaymentOpen } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { onSignInScreen } from '../../shell/navigation/visible-screen';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { registerCatalog } from '../../subsystems';
import { activateOfflineMode } from '../copy/offline-activation';
import { renewServedShift } from '../copy/served-shift';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { workLive } from '../offline-mode';
import { offlinePendingCount, reportOfflineSessionState, takeStatus } from '../status/offline-status';
import { HeldBack } from './change-life';
import { untriedOrders } from './replay-orders';
import { type ReplayRun, synced } from './replay-run';
import { endSyncPause, pauseAfterTrouble } from './sync-pause';

/** Draws the conclusions of a run: how the register goes on, and what the cashier hears. Nothing for a late run. */
export async function concludeReplay(run: ReplayRun, notify: boolean): Promise<ReplayResult | undefined> {
  const pending = await countPending();
  if (!run.isCurrent()) return undefined;
  const { offlineMode } = state;
  if (!pending) endSyncPause();
  else if (run.trouble) pauseAfterTrouble();
  if (!offlineMode.checkoutReplay && !run.beforePreparation) await settleMode(run);

  // A shift that was started here has the service's number now, and money that was refused no longer counts.
  renewServedShift().catch(noteSilentFailure);
  if (synced(run)) {
    beginCacheGeneration();
    if (notify && !offlineMode.active) await reloadRegisterData(run);
  }
  if (notify) tellCashier(run);
  return {
    synced: synced(run),
    syncedOrders: run.syncedOrders,
    syncedMutations: run.syncedMutations,
    failed: run.failed,
    pending,
    networkFailed: run.trouble === 'network',
    authFailed: run.trouble === 'session',
  };
}

async function countPending(): Promise<number> {
  const { offlineMode } = state;
  const { mutationSaveQueue } = offlineMode;
  try {
    await mutationSaveQueue;
    const status = await globalThis.POSBridge!.getOfflineModeStatus();
    takeStatus(status);
    // A change that is just being saved counts too.
    return mutationSaveQueue === offlineMode.mutationSaveQueue ? offlinePendingCount(status) : await countPending();
  } catch {
    return (await offlineQueuedOrders()).length + (await offlineQueuedMutations()).length;
  }
}

/**
 * Without the service or a session the register works on from its copy, and also while changes of this person wait that live data
 * would lack: a bill would be paid twice, or without its items. Else it goes back to live data, unless an order came last, whose
 * table would look free. Money that was refused keeps nobody from seeing what others do: `refused-money.ts` guards its bill.
 */
async function settleMode(run: ReplayRun): Promise<void> {
  const { offlineMode } = state;
  // Nobody works here, and whoever signs in needs a register that isn't offline.
  if (run.trouble && onSignInScreen()) return;
  const orderWaits = Number(offlineMode.status?.pendingOrders) > 0 && (await untriedOrders(run)).length > 0;
  if (run.trouble || (await changesWait(run.tried))) await activateOfflineMode(new Error(offlineMode.lastError));
  // The service knows a bill that the device made by another id: its payment ends on the device.
  else if (offlineMode.active && isPaymentOpen()) return;
  else if (!orderWaits && (synced(run) || !run.refusedOrders)) return void workLive();
  void reportOfflineSessionState(offlineMode.active, offlineMode.active ? offlineMode.lastError : '');
}

/** Whether changes of this person may still go out. */
export async function changesWait(tried: ReadonlySet<string> = new Set()): Promise<boolean> {
  const { offlineMode } = state;
  const { mutationSaveQueue } = offlineMode;
  // The device also counts those of others.
  if (!Number(offlineMode.status?.pendingMutations)) return false;
  const held = new HeldBack();
  // What the service has refused isn't done, and the bill shows as it is.
  const isMissed = (change: StoredMutation) => {
    const staysBehind = change.refused !== undefined || tried.has(change.mutationId) || held.holds(change);
    if (staysBehind) held.add(change);
    return !staysBehind;
  };
  for (const order of await offlineQueuedOrders()) held.addOrder(order);
  return (await offlineQueuedMutations()).some(isMissed) || mutationSaveQueue !== offlineMode.mutationSaveQueue;
}

async function reloadRegisterData({ isCurrent }: ReplayRun): Promise<void> {
  try {
    const data = await registerCatalog.posData(true);
    if (isCurrent()) state.posData = data;
  } catch (failure) {
    noteSilentFailure(failure);
  }
}

function tellCashier(run: ReplayRun): void {
  const { syncedOrders, syncedMutations, failed, trouble } = run;
  const count = synced(run);
  if (trouble === 'session') toast(tr('Your work is saved. Sign in again to reconnect synchronization.'), 'notice');
  else if (trouble) toast(tr('Saved on this POS. Synchronization will retry automatically.'), 'notice');
  else if (count) {
    const operations = `${count} offline operation${count === 1 ? '' : 's'} synchronized`;
    const refused = failed ? ' One change needs attention.' : '';
    toast(
      `${operations} (${syncedOrders} orders, ${syncedMutations} changes).${refused}`,
      failed ? 'notice' : 'success',
    );
  } else if (failed) toast(tr('The service refused a saved change. See to it in the register status.'), 'notice');
}
