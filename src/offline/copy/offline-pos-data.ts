import { clientIdOf, isNewerBill, isSettledBill, plainId } from '../../shared/bills';
import type { OfflineSnapshot, Order, PosData, StoredMutation, StoredOrder } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { ruledWrite } from '../changes/change-rules';
import { offlineLocalId } from '../device-ids';
import { offlineQueuedOrders } from '../device-queues';
import { localFirstEnabled } from '../device-support';
import { takeNewPayments } from '../member-balances';
import { offlineData } from '../offline-data';
import { noteCopyLags, workFromCopy } from '../offline-mode';
import { withNewestBills } from './newest-bills';
import { withQueuedBills } from './queued-bills';
import { sanitizeOfflineSnapshot } from './saved-outlet-copy';
import { withServedShift } from './served-shift';
import { belongsHere } from './snapshot-document';

/** The register data for work without the service: the saved copy with the orders that wait on the device. */
export async function offlinePosData(): Promise<PosData> {
  const data = localFirstEnabled() ? localRegisterData() : savedRegisterData(await offlineQueuedOrders());
  state.cashierProfile = data.cashierProfile;
  return data;
}

function localRegisterData(): PosData {
  const data = offlineData();
  if (!data || !belongsHere(state.offlineMode.snapshot)) throw new Error('The local register binding changed.');
  return data;
}

function savedRegisterData(queued: StoredOrder[]): PosData {
  const { snapshot } = state.offlineMode;
  if (!snapshot?.posData)
    throw new Error('The saved offline outlet data is unavailable. Reconnect and download it again.');
  if (!belongsHere(snapshot))
    throw new Error(
      'The saved offline data belongs to a different employee or outlet. Reconnect and download it again.',
    );
  return withQueuedOrders(snapshot, queued);
}

/** What waits on the device for the service. */
export interface QueuedWork {
  orders: StoredOrder[];
  mutations: StoredMutation[];
}

/** Goes over to a saved copy at one stroke: whoever reads meanwhile never sees half of it. */
export function openSavedCopy(saved: OfflineSnapshot, { orders, mutations }: QueuedWork): void {
  const newest = withNewestBills(withShownMenu(saved));
  const current = { ...newest, posData: withServedShift(newest.posData, saved.savedAt) };
  const snapshot = withQueuedRecords(withQueuedBills(current, mutations), mutations);
  takeNewPayments(snapshot.posData, saved.posData.orders);
  const data = withQueuedOrders(snapshot, orders);
  Object.assign(state, { posData: data, cashierProfile: data.cashierProfile });
  noteCopyLags(mutations.length > 0);
  workFromCopy(sanitizeOfflineSnapshot(snapshot));
}

const MENU = [
  'items',
  'categories',
  'variants',
  'options',
  'combos',
  'toppings',
  'itemBarcodes',
  'itemFees',
  'seasonalPrices',
  'seasonalEpoch',
] as const;

/** What the office changes is on the screen at once, and in the copy only after the cashier's next pause. */
function withShownMenu(saved: OfflineSnapshot): OfflineSnapshot {
  const { posData: shown } = state;
  const isNewer = !!shown?.catalogComplete && shown.seasonalEpoch > Number(saved.posData.seasonalEpoch ?? 0);
  if (!isNewer || shown.screenDataOnly) return saved;
  const menu = Object.fromEntries(MENU.flatMap(name => (shown[name] ? [[name, shown[name]]] : [])));
  return { ...saved, posData: { ...saved.posData, ...menu } };
}

/** Each order once: the device's own stands in the queue, perhaps in the copy, and perhaps there as the service's. */
function withQueuedOrders(snapshot: OfflineSnapshot, queued: StoredOrder[]): PosData {
  const { posData, storeId } = sanitizeOfflineSnapshot(snapshot);
  const saved = posData.orders ?? [];
  const replaced = new Set<Order>();
  const taken = queued.flatMap(({ localOrder, clientId, storeId: madeIn }) => {
    if (!localOrder || !sameId(localOrder.store_id ?? madeIn, storeId)) return [];
    const client = clientIdOf(localOrder) || plainId(clientId);
    const copies = saved.filter(order => !!client && clientIdOf(order) === client);
    for (const copy of copies) replaced.add(copy);
    return newest(localOrder, copies);
  });
  return { ...posData, orders: [...taken, ...saved.filter(order => !replaced.has(order))] };
}

function newest(queued: Order, copies: Order[]): Order {
  const paid = copies.find(copy => copy.id > 0 && !copy.offline_pending && isSettledBill(copy));
  return paid ?? copies.find(copy => copy.id < 0 && !isNewerBill(queued, copy)) ?? queued;
}

/**
 * A saved copy with the queued changes of other records than bills that were made after it. The app may have stopped
 * in between, and whoever doesn't see a booking books again.
 */
function withQueuedRecords(snapshot: OfflineSnapshot, queued: readonly StoredMutation[]): OfflineSnapshot {
  const data = { ...snapshot.posData };
  const until = snapshot.changedUntil ?? snapshot.savedAt;
  for (const { request, mutationId, capturedAt, optimistic } of queued) {
    const write = ruledWrite(request.method, request.path);
    if (!write || write.rule.touches.includes('data.orders') || capturedAt <= until) continue;
    const { id: madeId } = (optimistic?.data ?? {}) as { id?: number };
    const localId = madeId ?? offlineLocalId(capturedAt);
    const change = { data, id: write.id, body: request.body, capturedAt, mutationId, localId };
    try {
      write.rule.apply({ ...change, edit: record => record });
    } catch {
      // It was right when it was made; the copy no longer fits it.
    }
  }
  return { ...snapshot, posData: data };
}
