import type { PlacementDraft } from '../../../../src/bridge/bridge-records';
import type { LocalChange, LocalIdMappings, Order, StoredMutation, StoredOrder } from '../../../../src/shared/records';
import { deviceRecord } from '../../device-record';

/** Refused by the service, with its reason; the entry stays until it is resolved. */
export type Kept<Entry> = Entry & { refused?: string };

export interface DatabaseOrder {
  order: Order;
  /** The watermark of the last change that was made here. */
  changedAt: number;
}

/** What the register made without the service, and the database that it works from: saved together or not at all. */
export interface RegisterWork {
  orders: Kept<StoredOrder>[];
  mutations: Kept<StoredMutation>[];
  /** The number of the last change. */
  sequence: number;

  /** Rises with every write. */
  watermark: number;
  /** By id. */
  databaseOrders: Record<string, DatabaseOrder>;
  /** Changes to the saved copy since it was committed, other than those of orders. */
  changes: { change: LocalChange; at: number; madeHere: boolean }[];
  mappings: LocalIdMappings;
  draft: PlacementDraft | null;
}

export const registerWork = deviceRecord<RegisterWork>('register-work', {
  orders: [],
  mutations: [],
  sequence: 0,
  watermark: 0,
  databaseOrders: {},
  changes: [],
  mappings: {},
  draft: null,
});

/**
 * A register that works from its own database sets refused entries aside; one that works from the saved copy keeps them
 * in line, so that nothing passes them.
 */
export function waiting<Entry>(entries: Kept<Entry>[], ownDatabase: boolean): Kept<Entry>[] {
  return ownDatabase ? entries.filter(({ refused }) => refused === undefined) : entries;
}

export interface QueueCounts {
  pendingOrders: number;
  pendingMutations: number;
  pendingOperations: number;
  failedOrders: number;
  failedMutations: number;
}

/** What the app said last, for the tray: it need not read the whole queue. */
export const reportedCounts = deviceRecord<QueueCounts | null>('reported-counts', null);
let reported = '';

export async function queueCounts(ownDatabase: boolean): Promise<QueueCounts> {
  const { orders, mutations } = await registerWork.read();
  const refused = (entries: Kept<unknown>[]) => entries.filter(entry => entry.refused !== undefined).length;
  const [pendingOrders, pendingMutations] = [
    waiting(orders, ownDatabase).length,
    waiting(mutations, ownDatabase).length,
  ];
  const counts = {
    pendingOrders,
    pendingMutations,
    pendingOperations: pendingOrders + pendingMutations,
    failedOrders: refused(orders),
    failedMutations: refused(mutations),
  };
  if (reported !== JSON.stringify(counts)) await reportedCounts.change(() => counts);
  reported = JSON.stringify(counts);
  return counts;
}
