import type {
  EnqueuedMutation,
  EnqueuedOrder,
  MutationQueue,
  OrderQueue,
  QueuePage,
  Resolution,
  StatusReply,
} from '../../../../src/bridge/bridge-records';
import type { QueuedMutation, QueuedOrder } from '../../../../src/shared/records';
import { DeviceFault } from '../device-fault';
import { appFeatures } from './app';
import { applyChange, openBillOfTable, putOrder } from './local-register/database';
import { deviceId, offlineStatus } from './offline-mode';
import { documentOwner } from './outlet-documents';
import { type Kept, type RegisterWork, registerWork, waiting } from './work-queue';

/** Whoever is signed in on this device, else the owner of the outlet's copy. */
async function marks(storeId: number) {
  const owner = (await documentOwner('pos-session')) ?? (await documentOwner('outlet-copy'));
  return { deviceId: await deviceId(), storeId: Number(storeId), userId: owner?.userId ?? 0 };
}

/** Orders and changes that wait for the service, in the order in which they were made. */
export const savedWork = {
  async enqueueOfflineOrder(entry: QueuedOrder): Promise<EnqueuedOrder> {
    const marked = { ...entry, ...(await marks(entry.payload.store_id)) };
    const { ownDatabase } = await appFeatures.read();
    const reply = await registerWork.edit((work): EnqueuedOrder => {
      const known = work.orders.find(({ clientId }) => clientId === entry.clientId);
      if (known) return { entry: known };
      const bill = entry.sharedTablePlacement && openBillOfTable(work, entry.localOrder);
      if (bill) return { tableConflict: { tableId: entry.localOrder.table_id!, order: bill } };
      work.orders.push(marked);
      if (ownDatabase) putOrder(work, entry.localOrder);
      markPlaced(work, entry.clientId);
      return { entry: marked };
    });
    return { ...reply, status: await offlineStatus() };
  },

  async getOfflineOrders(page: QueuePage): Promise<OrderQueue> {
    const { entries, total } = await pageOf(work => work.orders, page);
    return { orders: entries, total, status: await offlineStatus() };
  },

  resolveOfflineOrder({ clientId, ...resolution }: { clientId: string } & Resolution): Promise<StatusReply> {
    return settle(work => {
      work.orders = work.orders.filter(entry => entry.clientId !== clientId);
      takeOver(work, resolution);
    });
  },

  failOfflineOrder({ clientId, message }: { clientId: string; message: string }): Promise<StatusReply> {
    return settle(work =>
      refuse(
        work.orders.find(entry => entry.clientId === clientId),
        message,
      ),
    );
  },

  async enqueueOfflineMutation(entry: QueuedMutation): Promise<EnqueuedMutation> {
    const marked = { ...entry, ...(await marks(entry.storeId)) };
    const reply = await registerWork.edit((work): EnqueuedMutation => {
      const known = work.mutations.find(({ mutationId }) => mutationId === entry.mutationId);
      if (known) return { entry: known };
      const { tablePlacement: placement, baseVersion } = entry;
      const bill = placement && work.databaseOrders[placement.orderId]?.order;
      if (placement && (!bill || bill.update_time !== baseVersion)) return { tableAppendRejected: true };
      const stored = { ...marked, sequence: ++work.sequence };
      work.mutations.push(stored);
      for (const change of entry.projection ?? []) applyChange(work, change, { madeHere: true });
      if (placement) markPlaced(work, placement.clientId);
      return { entry: stored };
    });
    return { ...reply, status: await offlineStatus() };
  },

  async getOfflineMutations(page: QueuePage): Promise<MutationQueue> {
    const { entries, total } = await pageOf(work => work.mutations, page);
    return { mutations: entries, total, status: await offlineStatus() };
  },

  resolveOfflineMutation({ mutationId, ...resolution }: { mutationId: string } & Resolution): Promise<StatusReply> {
    return settle(work => {
      work.mutations = work.mutations.filter(entry => entry.mutationId !== mutationId);
      takeOver(work, resolution);
    });
  },

  failOfflineMutation({ mutationId, message }: { mutationId: string; message: string }): Promise<StatusReply> {
    return settle(work =>
      refuse(
        work.mutations.find(entry => entry.mutationId === mutationId),
        message,
      ),
    );
  },
};

async function settle(change: (work: RegisterWork) => void): Promise<StatusReply> {
  await registerWork.edit(change);
  return { status: await offlineStatus() };
}

async function pageOf<Entry>(queueOf: (work: RegisterWork) => Kept<Entry>[], { offset = 0, limit }: QueuePage) {
  const { ownDatabase } = await appFeatures.read();
  const queue = waiting(queueOf(await registerWork.read()), ownDatabase);
  return { entries: queue.slice(offset, limit === undefined ? undefined : offset + limit), total: queue.length };
}

function refuse(entry: { refused?: string } | undefined, message: string): void {
  if (!entry) throw new DeviceFault('OFFLINE_ENTRY_MISSING', 'This entry is no longer on the device.');
  entry.refused = message;
}

/** What the service made of an entry: ids for records that the device made, and their new form. */
function takeOver(work: RegisterWork, { mappings = {}, projection = [] }: Resolution): void {
  for (const [group, ids] of Object.entries(mappings)) {
    const name = group as keyof typeof mappings;
    work.mappings[name] = { ...work.mappings[name], ...ids };
  }
  for (const change of projection) applyChange(work, change, { madeHere: false });
}

/** The ticket that was being placed is safe now. */
function markPlaced(work: RegisterWork, clientId: string): void {
  if (work.draft?.clientId === clientId) work.draft.state = 'placed';
}
