import type { StoredMutation } from '../../shared/records';
import { state } from '../../shell/state';
import { offlineQueuedMutations } from '../device-queues';
import { localFirstEnabled } from '../device-support';
import { refusedCount } from '../status/offline-status';
import { movesMoney } from './change-life';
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
  return mutations.every(mayStayBehind) && orders.length <= Number(failedOrders) && !!networkAvailable;
}

/** Whether the device keeps no change of this employee but what was set aside and no bill lacks. */
export async function keepsOnlyWhatIsAside(): Promise<boolean> {
  return (await offlineQueuedMutations()).every(mayStayBehind);
}

/** The next cashier would ask guests again for money that was taken, or for too little where their bill lacks something. */
function mayStayBehind(change: StoredMutation): boolean {
  return isSetAside(change.mutationId) && !/\/orders\//.test(change.request.path) && !movesMoney(change);
}
