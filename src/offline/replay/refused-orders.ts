import { state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';
import { reportOfflineSessionState } from '../status/offline-status';
import { paintOfflineStatus } from '../status/offline-status-markup';

/**
 * Whether all that the device keeps, of whomever, is orders that the service has refused; the register then is online
 * again. They stay for their employee, but must not tie the tablet to that person for good. None of them is paid: a
 * payment would wait among the changes.
 */
export async function setRefusedOrdersAside(): Promise<boolean> {
  const { offlineMode } = state;
  if (localFirstEnabled() || !Number(offlineMode.status?.failedOrders)) return false;
  const { getOfflineOrders, getOfflineMutations } = globalThis.POSBridge!;
  const [{ orders = [], status }, { mutations = [] }] = await Promise.all([getOfflineOrders(), getOfflineMutations()]);
  const { failedOrders = 0, networkAvailable } = status ?? offlineMode.status ?? {};
  if (mutations.length || orders.length > Number(failedOrders) || !networkAvailable) return false;
  offlineMode.active = false;
  void reportOfflineSessionState(false);
  paintOfflineStatus();
  return true;
}
