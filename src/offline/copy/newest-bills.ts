import { isNewerBill, isOpenBill, withBills } from '../../shared/bills';
import type { OfflineSnapshot, Order, PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { servedBills } from './served-bills';

/** The open bills when the floor was read last. */
let floor: { storeId: number; bills: Order[]; readAt: number } | undefined;

/** Takes all open bills of the outlet, which were asked for at this time. */
export function noteOpenBills(bills: Order[], readAt: number): void {
  floor = { storeId: Number(state.storeId), bills, readAt };
}

/** Data that was read at this time, with the bills that changed since, and without those that were closed elsewhere. */
export function withServedBills(data: PosData, readAt: number): PosData {
  const storeId = Number(state.storeId);
  return withBillsSince(data, readAt, storeId, closedSince(0, storeId));
}

/** A saved copy with everything that the register has learned of its bills since. */
export function withNewestBills(snapshot: OfflineSnapshot): OfflineSnapshot {
  const { posData, savedAt } = snapshot;
  const storeId = Number(snapshot.storeId);
  return { ...snapshot, posData: withBillsSince(posData, savedAt, storeId, closedSince(savedAt, storeId)) };
}

function withBillsSince(data: PosData, time: number, storeId: number, isGone: ReturnType<typeof closedSince>): PosData {
  const standing = (data.orders ?? []).filter(order => !isGone(order, time));
  const served = servedBills(storeId).flatMap(({ bill, at }) => (isGone(bill, at) ? [] : bill));
  // The floor may tell of bills in short form: as long as that is no newer, what the register was told with their dishes counts.
  return { ...data, orders: withNews(withNews(standing, served), floorSince(time, storeId)?.bills ?? []) };
}

function floorSince(time: number, storeId: number): typeof floor {
  return floor?.storeId === storeId && floor.readAt > time ? floor : undefined;
}

/** Tells whether a bill of which the register heard at some time was closed elsewhere: the floor, read later, lacks it. */
function closedSince(time: number, storeId: number): (bill: Order, heardAt: number) => boolean {
  const list = floorSince(time, storeId);
  const listed = new Set(list?.bills.map(({ id }) => Number(id)));
  return (bill, heardAt) => !!list && heardAt < list.readAt && !listed.has(Number(bill.id)) && isOpenBill(bill);
}

/** The service's own times tell which form of a bill is newer; those of the device don't compare with them. */
function withNews(orders: readonly Order[] = [], news: readonly Order[]): Order[] {
  const known = new Map(orders.map(order => [Number(order.id), order]));
  const isKnown = (bill: Order) => {
    const row = known.get(Number(bill.id));
    return !!row && !row.offline_pending && !isNewerBill(bill, row);
  };
  return withBills(
    orders,
    news.filter(bill => !isKnown(bill)),
  );
}
