import type { StoredMutation, StoredOrder } from '../../shared/records';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import type { Entry } from './sync-entry';

/** What the service has refused and the device still keeps, in the order in which it was made. */
export async function refusedEntries(): Promise<Entry[]> {
  const isRefused = ({ refused }: StoredOrder | StoredMutation) => refused !== undefined;
  const orders = (await offlineQueuedOrders()).filter(isRefused);
  const mutations = (await offlineQueuedMutations()).filter(isRefused);
  return [
    ...orders.map((order): Entry => ({ kind: 'order', id: order.clientId, order })),
    ...mutations.map((change): Entry => ({ kind: 'mutation', id: change.mutationId, change })),
  ];
}
