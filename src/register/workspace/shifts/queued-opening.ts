/*
 * Looks through the changes waiting on the device for a shift that this person opened and has not
 * closed. The queue is read page by page and in order, because an opening is noted first and a
 * later close takes it out again. What is left at the end is the answer, or null.
 */
import type { RegisterShift, SnapshotBinding, StoredMutation } from '../../../shared/records';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cashierShiftBelongsTo } from './shift-records';

const PAGE = 50;
/**
 * Matches only negative ids, which are those of shifts opened on the device.
 */
const CLOSE = /^\/api\/register-shifts\/(-\d+)\/close$/;

/** A shift that this person opened on the device, while the service doesn't list it yet. */
export async function recoverQueuedCashierShift(
  rows: readonly RegisterShift[],
  binding: SnapshotBinding,
  isCurrent: () => boolean,
): Promise<RegisterShift | null> {
  const bridge = globalThis.POSBridge;
  const hasQueue = !!bridge && 'getOfflineMutations' in bridge;
  if (offline.localFirstEnabled() || !hasQueue || !offline.offlineBindingsMatch(binding, binding)) return null;
  if (!offline.offlineStatusMatchesSession(state.offlineMode.status)) return null;

  const known = new Set(rows.filter(row => cashierShiftBelongsTo(row, binding)).map(({ id }) => id));
  // A map keeps the order of insertion, so the first opening still left is the one returned.
  const opened = new Map<number, RegisterShift>();
  for (let offset = 0; ; ) {
    const { mutations = [], total = 0 } = await bridge.getOfflineMutations({ offset, limit: PAGE });
    // Checked after each page, since the person or store may change during the wait.
    if (!isCurrent()) return null;
    for (const entry of mutations) followShift(entry, binding, known, opened);
    offset += mutations.length;
    // Without paged queues the first read is the only one. An empty page also ends the loop, as
    // the offset would no longer move.
    if (!state.offlineMode.status?.pagedQueues || !mutations.length || offset >= Number(total)) break;
  }
  return opened.values().next().value ?? null;
}

/** Notes an opening, and forgets it once its close waits as well. */
function followShift(
  { mutationId, storeId, userId, request, optimistic }: StoredMutation,
  binding: SnapshotBinding,
  known: Set<number>,
  opened: Map<number, RegisterShift>,
): void {
  if (Number(storeId) !== binding.storeId || (userId && Number(userId) !== binding.userId)) return;
  const shift = optimistic?.data as RegisterShift | undefined;
  const isOwn = !!shift && cashierShiftBelongsTo(shift, binding);
  const { method, path, body } = request;
  if (method === 'POST' && path === '/api/register-shifts') {
    const isOpen =
      isOwn &&
      Number(body['store_id']) === binding.storeId &&
      shift.offline_pending === true &&
      !!mutationId &&
      shift.offline_mutation_id === mutationId &&
      Number.isSafeInteger(shift.id) &&
      shift.id < 0 &&
      !known.has(shift.id) &&
      !shift.end_time;
    if (isOpen) opened.set(shift.id, shift);
  }
  // `closed` is undefined for anything but a matching close; a path with -12 gives "-12", which
  // removes shift -12.
  const [, closed] = (method === 'PATCH' && CLOSE.exec(path)) || [];
  if (closed && (userId || isOwn)) opened.delete(Number(closed));
}
