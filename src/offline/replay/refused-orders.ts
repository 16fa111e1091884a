import { state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';
import { workLive } from '../offline-mode';

/**
 * Whether all that the device keeps, of whomever, is orders that the service has refused. None of them is paid: a
 * payment would wait among the changes.
 */
export async function keepsOnlyRefusedOrders(): Promise<boolean> {
  const { offlineMode } = state;
  if (localFirstEnabled() || !Number(offlineMode.status?.failedOrders)) return false;
  const { getOfflineOrders, getOfflineMutations } = globalThis.POSBridge!;
  const [{ orders = [], status }, { mutations = [] }] = await Promise.all([getOfflineOrders(), getOfflineMutations()]);
  const { failedOrders = 0, networkAvailable } = status ?? offlineMode.status ?? {};
  return !mutations.length && orders.length <= Number(failedOrders) && !!networkAvailable;
}

/** Goes online again. Refused orders stay for their employee, but must not tie the tablet to that person for good. */
export function setRefusedOrdersAside(): void {
  void workLive();
}
