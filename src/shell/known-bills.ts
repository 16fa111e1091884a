import { isNewerBill, isSameBill, serviceIdOf } from '../shared/bills';
import type { Order } from '../shared/records';
import { sameId } from '../shared/row-by-id';
import { offline } from '../subsystems';
import { state } from './state';

/*
 * The bills that the register knows: in the data that it shows, and in its copy of the outlet. Whoever hears of one puts it
 * here, and it is the same in both.
 */

/** The service's id of a bill that may have been made on this device; not a number where its marks disagree. */
export function serviceBillId(bill: Pick<Order, 'id' | 'server_id'>): number | undefined {
  return serviceIdOf(bill, state.offlineMode.mappings?.orders);
}

/** Puts a bill first in the register's lists, in the place of every copy of it. */
export function rememberBill(order: Order, localId: number = order.id): void {
  // The cashier may have gone on to another outlet.
  if (order.store_id && !sameId(order.store_id, state.storeId)) return;
  changeLists(orders => {
    const known = orders.filter(other => sameId(other.id, localId) || isSameBill(other, order));
    // Answers may overtake each other: one from before the payment would open the bill again.
    const isServed = ({ offline_pending }: Order) => !offline_pending;
    const newest = isServed(order) && known.filter(isServed).find(other => isNewerBill(other, order));
    return [newest || order, ...orders.filter(other => !known.includes(other))];
  });
}

/** Takes a bill off the lists: it is part of another one now. */
export function dropBill({ id }: Order): void {
  changeLists(orders => orders.filter(other => !sameId(other.id, id)));
}

/** The lists themselves stay: what is drawn next may come from where they were kept. */
function changeLists(change: (orders: Order[]) => Order[]): void {
  const { posData, offlineMode } = state;
  const copy = offlineMode.snapshot;
  const isOwnCopy = copy && offline.offlineBindingsMatch(offline.offlineSnapshotBinding(copy.boot, copy.storeId));
  for (const orders of new Set([posData?.orders, isOwnCopy ? copy.posData.orders : undefined]))
    orders?.splice(0, orders.length, ...change(orders));
}
