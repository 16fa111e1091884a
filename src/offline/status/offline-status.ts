import type { OfflineModeStatus } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { verifiedPosNetworkStatus } from '../../shell/request/service-reach';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { offlineBridgeAvailable } from '../device-support';
import { hasLinesPutRight } from '../replay/lines-put-right';

const REASON_LENGTH = 300;

/** Some apps answer the status alone, others put it into a reply. */
export function statusIn(reply: OfflineModeStatus & { status?: OfflineModeStatus | undefined }): OfflineModeStatus {
  return reply.status ?? reply;
}

/** Takes over what the device reports. Some of its answers bring no report: the last one then stands. */
export function takeStatus(status: OfflineModeStatus | null | undefined): void {
  if (!status) return;
  const { offlineMode } = state;
  // Its time counts from the moment it came; a report that was only added to has the old one.
  if (status.trustedNow !== offlineMode.status?.trustedNow) offlineMode.clockReceivedAt = performance.now();
  offlineMode.status = status;
  if (Number(status.localLan) === 1) state.nativeLocalLanCap = 1;
}

/** Another person or outlet comes: the last report was about somebody else's work. */
export function forgetStatus(): void {
  state.offlineMode.status = null;
}

/** The device's report of its offline mode, as last read unless `force` asks again. Never fails. */
export async function refreshOfflineModeStatus(force = false): Promise<OfflineModeStatus> {
  const { offlineMode } = state;
  const unknown = { enabled: false, networkAvailable: navigator.onLine !== false, pendingOrders: 0, failedOrders: 0 };
  if (!offlineBridgeAvailable()) return { supported: false, ...unknown };
  if (!force && offlineMode.status) return offlineMode.status;
  const { ready, getOfflineModeStatus } = globalThis.POSBridge!;
  try {
    await ready;
    const status = await verifiedPosNetworkStatus(await getOfflineModeStatus());
    takeStatus(status);
    return status;
  } catch (failure) {
    noteSilentFailure(failure, 'Offline storage is unavailable.');
    return offlineMode.status ?? { supported: true, ...unknown };
  }
}

/** Tells the device whether the register now works without the service; it reminds the cashier. Never fails. */
export async function reportOfflineSessionState(active: boolean, reason = ''): Promise<object | null> {
  const { offlineMode } = state;
  if (!offlineBridgeAvailable() || !('setOfflineSessionState' in globalThis.POSBridge!)) return null;
  try {
    const report = { active, reason: reason.slice(0, REASON_LENGTH) };
    const reply = await globalThis.POSBridge!.setOfflineSessionState(report);
    const status = await verifiedPosNetworkStatus(statusIn(reply));
    // Meanwhile the register may have gone the other way.
    if (offlineMode.active === active) takeStatus(status);
    return reply;
  } catch (failure) {
    if (!offlineMode.lastError) noteSilentFailure(failure, 'Could not update the offline reminder.');
    return null;
  }
}

/** Whether the device keeps an enabled copy of this outlet for this user, and the outlet still allows it. */
export function offlineStatusMatchesSession(status: OfflineModeStatus | null | undefined): boolean {
  const { enabled, snapshotAvailable, storeId, userId } = status ?? {};
  return (
    enabled === true &&
    snapshotAvailable === true &&
    state.cashierProfile?.behavior?.offline_mode_allowed === true &&
    sameId(storeId, state.storeId) &&
    sameId(userId, state.boot?.user.id)
  );
}

/**
 * Whether the device may keep a copy of the outlet for whoever works here. Another cashier's copy makes way once nothing is
 * on its way from it; what was refused has its own place on the device.
 */
export function mayKeepCopy(status: OfflineModeStatus | null | undefined): boolean {
  if (!status?.enabled) return false;
  const isFree = offlinePendingCount(status) <= refusedCount(status);
  return status.defaultEnabled === true || offlineStatusMatchesSession(status) || isFree;
}

/** How many operations the service has refused. */
export function refusedCount(status: OfflineModeStatus | null = state.offlineMode.status): number {
  return Number(status?.failedOrders || 0) + Number(status?.failedMutations || 0);
}

/** Whether a card or points were refused: once the guests have paid in another way, nothing is left to do. */
export function refusedCard({ refusals = [] } = state.offlineMode): boolean {
  return refusedCount() > 0 && refusals.some(({ remedies }) => remedies?.includes('drop'));
}

/** How many operations wait on the device. One with a register database doesn't count refused ones among them. */
export function offlinePendingCount(status: OfflineModeStatus | null = state.offlineMode.status): number {
  const { pendingOperations, pendingOrders = 0, pendingMutations = 0 } = status ?? {};
  return Number(pendingOperations ?? Number(pendingOrders) + Number(pendingMutations));
}

/** Of these, how many may still go out. What the service has refused stays until somebody sees to it. */
export function sendableCount(status: OfflineModeStatus | null = state.offlineMode.status): number {
  const [waiting, refused] = [offlinePendingCount(status), refusedCount(status)];
  // More than all that waits can't be among it.
  const countsApart = Number(status?.localDatabase) === 1 || refused > waiting;
  return countsApart || hasLinesPutRight() ? waiting : waiting - refused;
}
