/*
 * Takes the register from the live service to its saved copy, and refuses actions that need the
 * service while it works there. A switch waits for copy writes under way, refreshes the device's
 * status, reads the snapshot and checks whose it is. Then it either enters the local register or
 * opens the copy together with the work queued on the device. Failures along the way are noted and
 * answered with false, so callers get a yes or no.
 */
import type { OfflineSnapshot } from '../../shared/records';
import { rememberedUser, signedOutOnPurpose } from '../../shell/account/remembered-user';
import { toast } from '../../shell/dialogs/notices';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { localFirstSupported, nativeLanSupported, offlineBridgeAvailable } from '../device-support';
import { zazavevoRequired } from '../lite/lite-presence';
import { enterLocalRegister } from '../local-register/register-entry';
import { refreshOfflineModeStatus, reportOfflineSessionState } from '../status/offline-status';
import { openSavedCopy } from './offline-pos-data';
import { offlineClone, readDeviceSnapshot } from './saved-outlet-copy';
import { offlineSnapshotBinding } from './snapshot-binding';

/**
 * Reported to the device when the failure behind the switch has no message.
 */
const UNAVAILABLE = 'The POS server or validated internet connection is unavailable.';

/**
 * The switch under way, if there is one. It is cleared after a refusal too, so that a later
 * failure can try again.
 */
let activation: Promise<boolean> | undefined;

/**
 * Switches to the saved copy of the outlet because of a failure; false when the register can't work without the
 * service. Callers share a switch: a second one would undo on the screen what was sold since the first.
 */
export function activateOfflineMode(reason?: unknown): Promise<boolean> {
  if (state.offlineMode.active) return Promise.resolve(true);
  activation ??= activate(reason).finally(() => {
    activation = undefined;
  });
  return activation;
}

async function activate(reason: unknown): Promise<boolean> {
  // A register that requires its main register can't go on alone where the device has no support
  // for the local network.
  const dependsOnMain = zazavevoRequired() && !nativeLanSupported();
  if (dependsOnMain || !offlineBridgeAvailable() || !mayWorkOffline()) return false;
  try {
    // A copy that is still being written would otherwise be missed, and the register would open
    // the one before it.
    await page.offlineSnapshotWrites;
    const status = await refreshOfflineModeStatus(true);
    if (!status.enabled || !status.snapshotAvailable) return false;
    const { snapshot } = await readDeviceSnapshot();
    if (!snapshot || !mayOpen(snapshot)) return false;
    if (localFirstSupported() && snapshot.localPricingProtocol === 1) {
      // A session that is already there stays; the copy's serves after a start without one.
      // mayOpen has made sure that both are of the same user.
      state.boot ??= snapshot.boot;
      state.storeId = snapshot.storeId;
      // Awaited here so that a rejection reaches the catch below and becomes false.
      return await enterLocalRegister(snapshot);
    }
    return await workOffline(snapshot, (reason as Error | undefined)?.message);
  } catch (failure) {
    noteSilentFailure(failure, 'Could not open the saved offline register.');
    return false;
  }
}

function mayWorkOffline(): boolean {
  return !signedOutOnPurpose() && state.boot?.session?.offline_allowed !== false;
}

/** Nobody gets to see the copy of another employee or outlet. */
function mayOpen({ boot, storeId, posData }: OfflineSnapshot): boolean {
  const userId = Number(boot?.user?.id);
  // What the register doesn't know yet can't contradict the copy: an outlet of null passes against
  // 7, an outlet of 8 doesn't.
  const same = (known: unknown, saved: number) => !Number(known) || Number(known) === saved;
  return (
    mayWorkOffline() &&
    userId > 0 &&
    boot.session?.offline_allowed !== false &&
    same(rememberedUser(), userId) &&
    same(state.boot?.user?.id, userId) &&
    same(state.storeId, Number(storeId)) &&
    posData?.cashierProfile?.behavior?.offline_mode_allowed === true
  );
}

async function workOffline(snapshot: OfflineSnapshot, reason = ''): Promise<boolean> {
  const owner = offlineSnapshotBinding(snapshot.boot, snapshot.storeId);
  const [orders, mutations] = await Promise.all([offlineQueuedOrders(owner), offlineQueuedMutations(owner)]);
  // Reading the queues takes time in which the cashier may sign out or change the outlet, so
  // permission is checked again before the state is touched.
  if (!mayOpen(snapshot)) return false;
  Object.assign(state, { boot: offlineClone(snapshot.boot), storeId: snapshot.storeId });
  beginCacheGeneration();
  noteSilentFailure(null, reason);
  openSavedCopy(snapshot, { orders, mutations });
  // The cashier doesn't wait for this report; the register already works from its copy by now.
  void reportOfflineSessionState(true, reason || UNAVAILABLE);
  return true;
}

/** Refuses what only the service can do while the register works without it; true when it was refused. */
export function offlineServerAction(action = 'This action'): boolean {
  if (!state.offlineMode.active) return false;
  toast(`${action} needs a live service. Saved offline operations remain safe on this device.`, 'error');
  return true;
}
