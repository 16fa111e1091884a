import type { EnqueuedMutation } from '../../bridge/bridge-records';
import { applyLocalChanges } from '../../shared/local-changes';
import type { LocalChange, Order, PosData, QueuedMutation, TablePlacement } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { toast } from '../../shell/dialogs/notices';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { requestCancelled } from '../../shell/request/request-checks';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { followChange } from '../copy/lagging-copy';
import { offlineLocalId, offlineUuid } from '../device-ids';
import { offlineQueuedMutations } from '../device-queues';
import { localFirstEnabled } from '../device-support';
import { queueLocalSync } from '../local-register/sync-loop';
import { trimLocalWorkingOrders } from '../local-register/working-orders';
import { offlineData } from '../offline-data';
import { workFromCopy } from '../offline-mode';
import { isMemo, subjectOf } from '../replay/bill-conflict';
import { savedViews } from '../saved-views';
import { refreshOfflineModeStatus, takeStatus } from '../status/offline-status';
import { trustedClockNow } from '../trusted-clock';
import { ChangeLog } from './change-log';
import type { WaitingWrite } from './mutation-queue';

type Reply = QueuedMutation['optimistic'];

/** Applies a write to the register data and hands it to the device's queue: both, or neither. */
export async function saveChange(write: WaitingWrite, sameOwner: () => boolean): Promise<Reply> {
  // Whoever asked has left meanwhile; the register data is somebody else's.
  if (!sameOwner()) throw requestCancelled();
  const data = offlineData();
  const log = data && new ChangeLog(data, write.rule.touches);
  let done: LocalChange[] | undefined;
  try {
    const entry = applyNow(write, data, log);
    done = log?.changes();
    const stored = await handOver({ ...entry, ...(localFirstEnabled() && done && { projection: done }) });
    if (stored.tableAppendRejected)
      throw new CodedError(
        'LOCAL_TABLE_BILL_CHANGED',
        tr('The table bill changed while placing items. Your items are still in the cart.'),
      );
    if (!sameOwner()) return entry.optimistic;

    takeStatus(stored.status);
    const current = offlineData();
    // Meanwhile somebody may have read the bills or put all data together anew, as it was before.
    if (current) layOver(current, done);
    // The main register may have made something else of it.
    if (current && stored.lanAccepted) layOver(current, stored.changes);
    await keepData(current);
    return (stored.lanAccepted && stored.entry?.optimistic) || entry.optimistic;
  } catch (failure) {
    if (log) takeBack(log, done ?? log.changes(), sameOwner() ? [data, offlineData()!] : [data]);
    if (Number(state.offlineMode.status?.localLan) === 1) await refreshOfflineModeStatus(true);
    throw failure;
  }
}

/** A device that was too slow to answer may have the change all the same: undone and done again, it would count twice. */
async function handOver(entry: QueuedMutation): Promise<EnqueuedMutation> {
  try {
    return await globalThis.POSBridge!.enqueueOfflineMutation(entry);
  } catch (failure) {
    const queued = await offlineQueuedMutations().catch(() => []);
    const stored = queued.find(({ mutationId }) => mutationId === entry.mutationId);
    if (!stored) throw failure;
    return { entry: stored };
  }
}

function applyNow(write: WaitingWrite, data?: PosData, log?: ChangeLog): QueuedMutation {
  const { rule, method, url, path, id, body, tablePlacement, operationId, before } = write;
  const local = localFirstEnabled();
  const mutationId = tablePlacement ? placementId(tablePlacement) : (operationId ?? offlineUuid());
  const capturedAt = Math.floor(trustedClockNow());
  const order = path.startsWith('/api/orders/') ? data?.orders?.find(order => Number(order.id) === id) : undefined;
  const baseVersion = local && order?.update_time;
  const guarded = rule.guarded && !!body.expected_update_time;
  if (guarded) nameChangeBefore(body, order);
  // It follows no change of ours: the bill's version is the service's own. A memo comes to what others have written since.
  const followsOurs = !!order?.offline_pending && !isMemo(body);
  if (local && body.expected_update_time && !followsOurs) body.expected_offline_operation_id = null;

  // Somebody else may change the bill as well, before this gets to the service.
  const was = order && body.expected_update_time ? subjectOf(order, body) : undefined;

  const localId = offlineLocalId(capturedAt);
  const optimistic = log
    ? rule.apply({ data: data!, id, body, capturedAt, mutationId, localId, edit: log.edit })
    : { data: { offline_pending: true, offline_mutation_id: mutationId } };
  if (guarded && order) log!.edit(order).offline_guard_operation_id = mutationId;
  return {
    mutationId,
    capturedAt,
    storeId: Number(state.storeId),
    request: { method, path: url, body },
    optimistic:
      before || was ? { ...optimistic, ...(before && { before }), ...(was && { was }) } : (optimistic ?? null),
    ...(baseVersion && { baseVersion }),
    ...(tablePlacement && { tablePlacement }),
  };
}

/** The same ticket is always the same change: its id, of version 4, becomes one of version 5. */
function placementId({ clientId }: TablePlacement): string {
  return clientId[14] === '4' ? `${clientId.slice(0, 14)}5${clientId.slice(15)}` : clientId;
}

function nameChangeBefore(body: WaitingWrite['body'], order: Order | undefined): void {
  delete body.expected_offline_operation_id;
  if (order?.offline_guard_operation_id) body.expected_offline_operation_id = order.offline_guard_operation_id;
}

function layOver(data: PosData, done: LocalChange[] = []): void {
  if (done.some(({ section }) => section.startsWith('views.'))) savedViews(data);
  applyLocalChanges(data, done);
}

function takeBack(log: ChangeLog, done: LocalChange[], places: PosData[]): void {
  log.rollback(done, new Set(places));
  if (done.some(({ section }) => section === 'data.cashierProfile')) state.cashierProfile = places[0]!.cashierProfile;
}

/** The register works on from the changed data, after a restart too. */
async function keepData(data: PosData | undefined): Promise<void> {
  const { offlineMode } = state;
  if (localFirstEnabled()) {
    if (data) trimLocalWorkingOrders(data);
    if (data && offlineMode.snapshot) offlineMode.snapshot.posData = data;
    beginCacheGeneration();
    queueLocalSync();
    return;
  }
  workFromCopy();
  if (await followChange()) toast('Saved on this POS. It will synchronize automatically when Wi-Fi returns.', 'error');
}
