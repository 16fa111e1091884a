import type { Resolution } from '../bridge/bridge-records';
import type { OfflineModeStatus, SnapshotBinding, StoredMutation, StoredOrder } from '../shared/records';
import { sameId } from '../shared/row-by-id';
import { noteOwner } from '../shell/late-replies';
import { state } from '../shell/state';
import { offlineSnapshotBinding } from './copy/snapshot-binding';
import { offlineBridgeAvailable } from './device-support';
import { noteRefusalReason, refusalReason } from './refusal-notes';
import { stuckReason } from './replay/stuck-work';
import { takeStatus } from './status/offline-status';

/** Orders of this outlet and user that wait on the device, the oldest first. */
export async function offlineQueuedOrders(owner: SnapshotBinding = offlineSnapshotBinding()): Promise<StoredOrder[]> {
  if (!offlineBridgeAvailable()) return [];
  return entriesOf(owner, async () => {
    const { orders, status } = await globalThis.POSBridge!.getOfflineOrders();
    return { entries: orders, status };
  });
}

/** Changes of this outlet and user that wait on the device, in the order in which they were made. */
export async function offlineQueuedMutations(
  owner: SnapshotBinding = offlineSnapshotBinding(),
): Promise<StoredMutation[]> {
  if (!offlineBridgeAvailable() || !('getOfflineMutations' in globalThis.POSBridge!)) return [];
  const mutations = await entriesOf(owner, async () => {
    const { mutations, status } = await globalThis.POSBridge!.getOfflineMutations();
    return { entries: mutations, status };
  });
  return mutations.sort((a, b) => Number(a.sequence) - Number(b.sequence));
}

interface Queue<Entry> {
  entries: Entry[] | undefined;
  status: OfflineModeStatus | undefined;
}

async function entriesOf<Entry extends StoredOrder | StoredMutation>(
  owner: SnapshotBinding,
  read: () => Promise<Queue<Entry>>,
): Promise<Entry[]> {
  const sameOwner = noteOwner();
  const { entries = [], status } = await read();
  if (!sameOwner()) return [];
  takeStatus(status);
  // Entries of an older app name no user. What the rest waits for concerns whoever stands here.
  const isTheirs = (entry: Entry) =>
    !entry.userId || Number(entry.userId) === owner.userId || !!stuckReason(idOf(entry));
  return entries
    .filter(entry => Number(entry.storeId) === owner.storeId && isTheirs(entry))
    .map(entry => {
      const refused = refusalReason(idOf(entry));
      return refused === undefined ? entry : { ...entry, refused };
    });
}

/** Its name in the device's queue. */
export function idOf(entry: StoredOrder | StoredMutation): string {
  return 'clientId' in entry ? entry.clientId : entry.mutationId;
}

/** Whether everything that the device keeps, for whatever outlet, was saved by other people. */
export async function keepsOthersWorkOnly(): Promise<boolean> {
  const { orders = [] } = await globalThis.POSBridge!.getOfflineOrders();
  const { mutations = [] } = await globalThis.POSBridge!.getOfflineMutations();
  const kept = [...orders, ...mutations];
  return kept.length > 0 && kept.every(({ userId }) => userId && !sameId(userId, state.boot?.user.id));
}

/** Nothing is left to do about it: the device lets go of it, and keeps what came of it. */
export async function setSettled(kind: 'order' | 'mutation', id: string, outcome?: Resolution): Promise<void> {
  const bridge = globalThis.POSBridge!;
  const { status } = await (kind === 'order'
    ? bridge.resolveOfflineOrder(id, outcome)
    : bridge.resolveOfflineMutation(id, outcome));
  takeStatus(status);
}

/** The service won't have it. It stays on the device, for somebody to see to it. */
export async function setRefused(kind: 'order' | 'mutation', id: string, reason: string): Promise<void> {
  noteRefusalReason(id, reason);
  const bridge = globalThis.POSBridge!;
  const { status } = await (kind === 'order'
    ? bridge.failOfflineOrder(id, reason)
    : bridge.failOfflineMutation(id, reason));
  takeStatus(status);
}
