import { state } from '../../shell/state';
import { offlineQueuedMutations } from '../device-queues';
import { localFirstEnabled } from '../device-support';
import { workLive } from '../offline-mode';
import { refusedCount } from '../status/offline-status';
import { isSetAside } from './stuck-work';

/**
 * Whether all that the device keeps, of whomever, is orders that the service has refused, and what somebody has set aside. None
 * of the orders is paid: a payment would wait among the changes.
 */
export async function keepsOnlyRefusedOrders(): Promise<boolean> {
  const { offlineMode } = state;
  if (localFirstEnabled() || !refusedCount()) return false;
  const { getOfflineOrders, getOfflineMutations } = globalThis.POSBridge!;
  const [{ orders = [], status }, { mutations = [] }] = await Promise.all([getOfflineOrders(), getOfflineMutations()]);
  const { failedOrders = 0, networkAvailable } = status ?? offlineMode.status ?? {};
  const isAside = mutations.every(({ mutationId }) => isSetAside(mutationId));
  return isAside && orders.length <= Number(failedOrders) && !!networkAvailable;
}

/** Whether somebody has set aside all changes of this employee that the device keeps. */
export async function keepsOnlyWhatIsAside(): Promise<boolean> {
  const changes = await offlineQueuedMutations();
  return changes.length > 0 && changes.every(({ mutationId }) => isSetAside(mutationId));
}

/** Goes online again. Refused orders stay for their employee, but must not tie the tablet to that person for good. */
export function setRefusedOrdersAside(): void {
  void workLive();
}
