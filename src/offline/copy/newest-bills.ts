import { CLOSED } from '../../shared/closed-orders';
import type { OfflineSnapshot, Order, PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { withBills } from './queued-bills';
import { servedBills } from './served-bills';

/** The open bills when the floor was read last. */
let floor: { storeId: number; bills: Order[]; readAt: number } | undefined;

/** Takes all open bills of the outlet, which were asked for at this time. */
export function noteOpenBills(bills: Order[], readAt: number): void {
  floor = { storeId: Number(state.storeId), bills, readAt };
}

/** Loaded data with the bills that changed while it was being loaded. */
export function withServedBills(data: PosData): PosData {
  const served = servedBills(Number(state.storeId)).map(({ bill }) => bill);
  return { ...data, orders: withNews(data.orders, served) };
}

/** A saved copy with everything that the register has learned of its bills since. */
export function withNewestBills(snapshot: OfflineSnapshot): OfflineSnapshot {
  const { posData, savedAt } = snapshot;
  const storeId = Number(snapshot.storeId);
  const list = floor?.storeId === storeId && floor.readAt > savedAt ? floor : undefined;
  const listed = new Set(list?.bills.map(({ id }) => Number(id)));
  // What was open before and isn't on the list was closed elsewhere.
  const stands = (bill: Order, knownAt: number) =>
    !list || knownAt >= list.readAt || listed.has(Number(bill.id)) || !isOpen(bill);

  const standing = (posData.orders ?? []).filter(order => stands(order, savedAt));
  const served = servedBills(storeId).filter(({ bill, at }) => stands(bill, at));
  const orders = withNews(
    withNews(standing, list?.bills ?? []),
    served.map(({ bill }) => bill),
  );
  return { ...snapshot, posData: { ...posData, orders } };
}

/** The service's own times tell which form of a bill is newer; those of the device don't compare with them. */
function withNews(orders: readonly Order[] = [], news: readonly Order[]): Order[] {
  const known = new Map(orders.map(order => [Number(order.id), order]));
  const isKnown = (bill: Order) => {
    const row = known.get(Number(bill.id));
    return !!row && !row.offline_pending && Number(row.update_time) >= Number(bill.update_time);
  };
  return withBills(
    orders,
    news.filter(bill => !isKnown(bill)),
  );
}

function isOpen({ closed_time, status }: Order): boolean {
  return !closed_time && !CLOSED.includes(status);
}
