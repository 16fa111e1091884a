/*
 * Brings the register back after a restart from what the device saved, before the service is asked
 * for anything. The saved session is completed from the device's snapshot where possible, checked
 * against the remembered user, and only then put into the shared state. Next it is settled whether
 * the register goes on from its local database, offline from the saved copy, or live. The register
 * is opened last, because what happens after opening depends on that choice.
 */
import type { OfflineModeStatus, OfflineSnapshot } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { rememberedUser, rememberUser, signedOutOnPurpose } from '../../shell/account/remembered-user';
import { androidPosHost } from '../../shell/android-host';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { orders, registerCatalog } from '../../subsystems';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { localFirstAllowed, localFirstEnabled, localFirstSupported } from '../device-support';
import { enterLocalRegister } from '../local-register/register-entry';
import { makeWayForSignIn } from '../offline-mode';
import { changesWait } from '../replay/replay-outcome';
import { resumeSavedPosWork } from '../replay/sync-triggers';
import {
  offlinePendingCount,
  offlineStatusMatchesSession,
  reportOfflineSessionState,
  takeStatus,
} from '../status/offline-status';
import { withNewestBills } from './newest-bills';
import { openSavedCopy } from './offline-pos-data';
import { openRegister } from './register-opening';
import { readDeviceSnapshot, sanitizeOfflineSnapshot } from './saved-outlet-copy';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';
import { belongsHere } from './snapshot-document';

/** Reopens the register session that the app saved, without asking the service; false when there is none. */
export async function restoreApkSession(status: OfflineModeStatus): Promise<boolean> {
  const bridge = globalThis.POSBridge;
  if (!androidPosHost() || !bridge || !('getPosSession' in bridge) || signedOutOnPurpose()) return false;
  // The remembered user comes first; the user in the status counts only if the status says that a
  // session is available. A result of 0 means nobody is known.
  const userId = Number(rememberedUser()) || (status.sessionAvailable === true ? Number(status.userId) : 0);
  if (!userId) return false;
  const { session } = await bridge.getPosSession();
  const saved = sanitizeOfflineSnapshot((await completeCopyOf(session, status)) ?? session);
  // Up to here nothing has been changed, so a session that doesn't fit leaves the state as it was.
  if (!saved || !reopensFor(saved, userId)) return false;

  rememberUser(userId);
  takeOver(localFirstSupported() ? saved : withNewestBills(saved), status);
  // This must come after takeOver, which sets the state and the status, and before reopenRegister,
  // which reads whether the offline mode is active.
  if (state.posData && localFirstSupported() && status.snapshotAvailable) await enterLocalRegister(saved);
  else if (!localFirstSupported() && (await worksOffline(status))) await goOnOffline();
  await reopenRegister(status);
  return true;
}

/** The session that the app keeps beside a register database has no register data of its own. */
async function completeCopyOf(
  session: OfflineSnapshot | null | undefined,
  status: OfflineModeStatus,
): Promise<OfflineSnapshot | undefined> {
  // Answering undefined makes the caller fall back to the session as it was saved.
  if (!session || !localFirstSupported() || !status.snapshotAvailable) return undefined;
  const { snapshot } = await readDeviceSnapshot();
  // Nothing keeps it up to date while the register may not work from it.
  if (!localFirstAllowed(snapshot?.posData?.cashierProfile)) return undefined;
  if (!snapshot || !registerCatalog.posViewDataReady(snapshot.posData, true)) return undefined;
  const owner = ({ boot, storeId }: OfflineSnapshot) => offlineSnapshotBinding(boot, storeId);
  // Beside it, the session follows what its person may do.
  return offlineBindingsMatch(owner(session), owner(snapshot)) ? { ...snapshot, boot: session.boot } : undefined;
}

/**
 * Only an explicit false forbids the reopening; a session that says nothing about offline work
 * passes. The saved outlet must still be among the user's stores.
 */
function reopensFor({ boot, storeId, posData }: OfflineSnapshot, userId: number): boolean {
  return (
    Number(boot?.user?.id) === userId &&
    boot.session?.offline_allowed !== false &&
    !!posData &&
    boot.stores?.some(({ id }) => sameId(id, storeId))
  );
}

function takeOver({ boot, storeId, posData }: OfflineSnapshot, status: OfflineModeStatus): void {
  // Incomplete register data is left out of the state as null, while the cashier profile is kept.
  const ready = registerCatalog.posViewDataReady(posData, true);
  const { cashierProfile } = posData;
  beginCacheGeneration();
  Object.assign(state, { boot, storeId, cashierProfile, posData: ready ? posData : null });
  takeStatus(status);
  makeWayForSignIn();
}

async function worksOffline(status: OfflineModeStatus): Promise<boolean> {
  if (!offlineStatusMatchesSession(status)) return false;
  // An unknown network state doesn't count as cut off. With the network there and no offline
  // session, two pending entries that were both refused let the register start live, while one
  // that may still go out keeps it offline.
  const cutOff = status.networkAvailable === false || status.offlineSessionActive === true;
  return cutOff || (offlinePendingCount(status) > 0 && (await mayStillGoOut()));
}

/** Live data would lack it. What was refused, and what waits for that, keeps nobody from seeing what others do. */
async function mayStillGoOut(): Promise<boolean> {
  const orders = await offlineQueuedOrders();
  // One order without a refusal is enough; the queued changes are looked at only when there is
  // none.
  return orders.some(({ refused }) => refused === undefined) || (await changesWait());
}

async function goOnOffline(): Promise<void> {
  const { snapshot } = await readDeviceSnapshot();
  // Without a copy that belongs here the offline mode isn't opened, and the register goes on with
  // what takeOver has set.
  if (!belongsHere(snapshot)) return;
  const orders = await offlineQueuedOrders();
  openSavedCopy(snapshot, { orders, mutations: await offlineQueuedMutations() });
}

async function reopenRegister(status: OfflineModeStatus): Promise<void> {
  const { posData: data, cache, offlineMode } = state;
  // Set only when there is complete data to show, and cleared once openRegister runs its callback.
  state.apkResumePending = registerCatalog.posViewDataReady(data, true);
  page.posViewDataContext =
    data && state.apkResumePending
      ? { data, cache, storeId: state.storeId!, userId: state.boot!.user.id, offline: offlineMode.active }
      : null;
  await openRegister(() => {
    state.apkResumePending = false;
    // What is on the screen is as old as the session: since then, the office and other registers have gone on.
    if (offlineMode.active || localFirstEnabled()) return;
    // Only a live register gets here: offline or with the local database, the saved data remains
    // what it works from.
    beginCacheGeneration();
    orders.refreshPosFromLiveEvent();
  });

  // Work can be waiting even when the register came up live, such as changes that were refused, so
  // the pending count is looked at again.
  const waits = offlineMode.active || status.offlineSessionActive === true || offlinePendingCount(status) > 0;
  if (offlineMode.active && status.networkAvailable === false)
    void reportOfflineSessionState(true, 'The saved cashier resumed without an internet connection.');
  // Sending waits until the register has been painted, and nothing here waits for its outcome.
  if (waits) registerCatalog.afterPosPaint(() => void resumeSavedPosWork({ wake: true }));
}
