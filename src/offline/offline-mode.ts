import type { OfflineSnapshot } from '../shared/records';
import { state } from '../shell/state';
import { workspace } from '../subsystems';
import { reportOfflineSessionState } from './status/offline-status';
import { paintOfflineStatus } from './status/offline-status-markup';

/* What the register works from: the service, a saved copy of the outlet, or the device's own database. */

/** Live data again. The device stops reminding the cashier that the register is offline. */
export async function workLive(): Promise<void> {
  state.offlineMode.active = false;
  paintOfflineStatus();
  const { order, cashierTableOrder } = state;
  if (order?.offline_pending || cashierTableOrder?.offline_pending) void workspace.takeDeliveredBills();
  await reportOfflineSessionState(false);
}

/** Works without the service, from this copy or on from the one in use. */
export function workFromCopy(copy: OfflineSnapshot | null = state.offlineMode.snapshot): void {
  keepCopy(copy);
  state.offlineMode.active = true;
  paintOfflineStatus();
}

/** The database serves with the service and without; only its work waits for the network. */
export function workFromDatabase(online: boolean): void {
  state.offlineMode.localFirst = true;
  state.offlineMode.active = !online;
  paintOfflineStatus();
}

/** Nobody can sign in while the register is offline. What the device saved stays, and so does its reminder. */
export function makeWayForSignIn(): void {
  state.offlineMode.active = false;
}

/** The outlet doesn't want it any more. */
export function forbidOfflineWork(): void {
  Object.assign(state.offlineMode, { active: false, localFirst: false });
  paintOfflineStatus();
}

/** Another person or outlet comes: nothing of the last one's may be used. */
export function forgetCopy(): void {
  keepCopy(null);
  noteCopyLags(false);
  state.offlineMode.active = false;
  state.offlineMode.localFirst = false;
}

/** The copy of the outlet as it is now. */
export function keepCopy(copy: OfflineSnapshot | null): void {
  state.offlineMode.snapshot = copy;
}

/** Whether the device's queue has changes that its copy lacks. */
export function noteCopyLags(lags: boolean): void {
  state.offlineMode.copyLags = lags;
}
