import type { Refusal } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { offlineData } from '../offline-data';
import { billOf } from '../replay/replay-changes';
import { refusedBill } from '../replay/replay-run';
import { stuckReason } from '../replay/stuck-work';
import type { Entry } from './sync-entry';

/** The bill that an entry is about, and its amount. */
export function billOfEntry(entry: Entry): Refusal['bill'] {
  if (entry.kind === 'mutation') return billOf(entry.change);
  const { localOrder } = entry.order;
  return refusedBill(rowById(offlineData()?.orders, localOrder.id) ?? localOrder);
}

/** What the service has refused and the device still keeps, in the order in which it was made. */
export async function refusedEntries(): Promise<Entry[]> {
  return (await troubledEntries()).filter(entry => refusedFor(entry) !== undefined);
}

/** That, and what all the rest waits for: somebody has to see to it. */
export async function troubledEntries(): Promise<Entry[]> {
  const [orders, mutations] = [await offlineQueuedOrders(), await offlineQueuedMutations()];
  return [
    ...orders.map((order): Entry => ({ kind: 'order', id: order.clientId, order })),
    ...mutations.map((change): Entry => ({ kind: 'mutation', id: change.mutationId, change })),
  ].filter(entry => refusedFor(entry) !== undefined || stuckReason(entry.id));
}

/** Why the service has refused it; nothing where it hasn't. */
export function refusedFor(entry: Entry): string | undefined {
  return (entry.kind === 'order' ? entry.order : entry.change).refused;
}
