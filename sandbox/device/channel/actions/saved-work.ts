/*
 * Queues the orders and changes made on this register and settles them once the service has
 * answered. An enqueue call first offers its entry to handOverOrder or handOverChange; if that
 * takes it, nothing is queued here. Otherwise checks, queue row and local records are handled in
 * one editWork call, so that they see the same state. A later resolve removes the row and takes
 * over the service's ids and records, while a refusal keeps the row under another state. Replies
 * end with an offline status that is read after the work is done.
 */
import type {
  EnqueuedMutation,
  EnqueuedOrder,
  MutationQueue,
  OrderQueue,
  QueuePage,
  Resolution,
  StatusReply,
} from '../../../../src/bridge/bridge-records';
import type { LocalChange, QueuedMutation, QueuedOrder } from '../../../../src/shared/records';
import type { WorkRow } from '../../device-database';
import { appFeatures } from './app';
import { findOrder, ORDERS, openBillOfTable, takeNews, writeChange, writeOrder } from './local-register/database';
import { handOverChange, handOverOrder } from './local-register/lan-lite';
import { deviceId, offlineStatus } from './offline-mode';
import { documentOwner } from './outlet-documents';
import { editWork, type RegisterWork, readWork } from './register-work';
import { addEntry, findEntry, refuseEntry, removeEntry, touchOf, waitingEntries } from './work-queue';

/** Whoever is signed in on this device, else the owner of the outlet's copy. */
async function marks(storeId: number) {
  const owner = (await documentOwner('pos-session')) ?? (await documentOwner('outlet-copy'));
  // The user is 0 if neither document has an owner. Callers spread these marks last, so they win
  // over fields of the same name in the queued entry.
  return { deviceId: await deviceId(), storeId: Number(storeId), userId: owner?.userId ?? 0 };
}

/** Orders and changes that wait for the service, in the order in which they were made. */
export const savedWork = {
  async enqueueOfflineOrder(queued: QueuedOrder): Promise<EnqueuedOrder> {
    const { clientId, localOrder, payload, sharedTablePlacement } = queued;
    const elsewhere = await handOverOrder(queued);
    if (elsewhere) {
      await editWork(async work => markPlaced(work, clientId));
      return { ...elsewhere, status: await offlineStatus() };
    }
    // Marks and features are read before editWork starts, because an IndexedDB transaction closes
    // itself when it waits for something other than its own requests.
    const entry = { ...queued, ...(await marks(payload.store_id)) };
    const { ownDatabase } = await appFeatures.read();
    const reply = await editWork(async (work): Promise<EnqueuedOrder> => {
      // A repeated request gets the stored entry back and adds no second row. This comes before
      // the table check, which could otherwise take the order's own bill for a conflict.
      const known = await findEntry(work, 'order', clientId);
      if (known) return { entry: known };
      const bill = sharedTablePlacement && (await openBillOfTable(work, localOrder));
      if (bill) return { tableConflict: { tableId: localOrder.table_id!, order: bill } };
      // An order with id 805 gets the touch "data.orders 805", the same form that a change to that
      // record gets.
      const touches = [touchOf({ section: ORDERS, key: String(localOrder.id) })];
      await addEntry(work, { kind: 'order', id: clientId, entry, touches });
      if (ownDatabase) await writeOrder(work, localOrder);
      markPlaced(work, clientId);
      return { entry };
    });
    return { ...reply, status: await offlineStatus() };
  },

  async getOfflineOrders(page: QueuePage): Promise<OrderQueue> {
    const { entries, total } = await pageOf('order', page);
    return { orders: entries, total, status: await offlineStatus() };
  },

  resolveOfflineOrder({ clientId, ...resolution }: { clientId: string } & Resolution): Promise<StatusReply> {
    return resolve('order', clientId, resolution);
  },

  failOfflineOrder({ clientId }: { clientId: string }): Promise<StatusReply> {
    return refuse('order', clientId);
  },

  async enqueueOfflineMutation(queued: QueuedMutation): Promise<EnqueuedMutation> {
    const { mutationId, projection = [], tablePlacement: placement, baseVersion } = queued;
    const elsewhere = await handOverChange(queued);
    if (elsewhere) return { ...elsewhere, status: await offlineStatus() };
    const marked = { ...queued, ...(await marks(queued.storeId)) };
    const reply = await editWork(async (work): Promise<EnqueuedMutation> => {
      const known = await findEntry(work, 'mutation', mutationId);
      if (known) return { entry: known };
      // Without a placement this stays undefined and the next check lets the change pass. With
      // one, the bill must exist and be unchanged: if the change was based on update_time 100 and
      // the bill now has 120, it is rejected before anything is written.
      const bill = placement && (await findOrder(work, String(placement.orderId)))?.order;
      if (placement && (!bill || bill.update_time !== baseVersion)) return { tableAppendRejected: true };
      // The number is taken after the checks, so repeats and rejected changes use none up. With 7
      // in the state, this entry gets 8 and the state keeps 8.
      const entry = { ...marked, sequence: ++work.state.sequence };
      await addEntry(work, { kind: 'mutation', id: mutationId, entry, touches: projection.map(touchOf) });
      for (const change of projection) await writeChange(work, change);
      if (placement) markPlaced(work, placement.clientId);
      return { entry };
    });
    return { ...reply, status: await offlineStatus() };
  },

  async getOfflineMutations(page: QueuePage): Promise<MutationQueue> {
    const { entries, total } = await pageOf('mutation', page);
    return { mutations: entries, total, status: await offlineStatus() };
  },

  resolveOfflineMutation({ mutationId, ...resolution }: { mutationId: string } & Resolution): Promise<StatusReply> {
    return resolve('mutation', mutationId, resolution);
  },

  failOfflineMutation({ mutationId }: { mutationId: string }): Promise<StatusReply> {
    return refuse('mutation', mutationId);
  },
};

/**
 * With its own database and a limit, a register gets waiting entries alone, and the total counts
 * just those; otherwise refused ones are included. Offset 20 with limit 10 reads 30 rows and drops
 * the first 20.
 */
async function pageOf<Kind extends WorkRow['kind']>(kind: Kind, page: QueuePage) {
  const { ownDatabase } = await appFeatures.read();
  return readWork(work => waitingEntries(work, kind, ownDatabase, page));
}

/** What the service made of an entry: ids for records that the device made, and their new form. */
async function resolve(kind: WorkRow['kind'], id: string, resolution: Resolution): Promise<StatusReply> {
  const { mappings = {}, projection = [] } = resolution;
  await editWork(async work => {
    // A row that is already gone is no failure here, so a repeated resolution still merges its ids
    // and records.
    await removeEntry(work, kind, id);
    const known = work.state.mappings;
    for (const [group, ids] of Object.entries(mappings)) {
      const name = group as keyof typeof mappings;
      // Ids from earlier resolutions stay: { a: 1 } and then { b: 2 } give { a: 1, b: 2 }. For the
      // same key the newer id wins.
      known[name] = { ...known[name], ...ids };
    }
    for (const change of projection satisfies LocalChange[]) await takeNews(work, change);
  });
  return { status: await offlineStatus() };
}

async function refuse(kind: WorkRow['kind'], id: string): Promise<StatusReply> {
  // Unlike a resolution, this fails with OFFLINE_ENTRY_MISSING if the row is gone. The row stays
  // in the queue as refused until offerRefusedAgain sets it back to waiting.
  await editWork(work => refuseEntry(work, kind, id));
  return { status: await offlineStatus() };
}

/** The ticket that was being placed is safe now. */
function markPlaced({ state: { draft } }: RegisterWork, clientId: string): void {
  // The draft may belong to another ticket by now, or be absent, and is then left alone.
  if (draft?.clientId === clientId) draft.state = 'placed';
}
