import type { LocalChange, Order } from '../../../../../src/shared/records';
import type { RegisterWork } from '../work-queue';

const ORDERS = 'data.orders';
const CLOSED = new Set(['paid', 'completed', 'cancelled']);
const NEWEST = 200;

/** Records one change to the register data, made here or told by the service. */
export function applyChange(work: RegisterWork, change: LocalChange, { madeHere }: { madeHere: boolean }): void {
  const at = ++work.watermark;
  if (change.section !== ORDERS || change.key === '$') {
    work.changes.push({ change, at, madeHere });
  } else if (!madeHere && hasUnsentWork(work, change.key)) {
    // The service doesn't know yet what was done here since; it learns of it next, and then answers with all of it.
    const { server_id, server_order_number } = (change.value ?? {}) as Order;
    const known = work.databaseOrders[change.key]!;
    known.order = { ...known.order, ...(server_id && { server_id, server_order_number }) };
  } else if (change.value) {
    const changedAt = madeHere ? at : (work.databaseOrders[change.key]?.changedAt ?? 0);
    work.databaseOrders[change.key] = { order: change.value as Order, changedAt };
  } else {
    delete work.databaseOrders[change.key];
  }
}

/** Something that was done to the order here still waits for the service. What that refused doesn't count any more. */
function hasUnsentWork({ orders, mutations, databaseOrders }: RegisterWork, key: string): boolean {
  if (!databaseOrders[key]) return false;
  return (
    orders.some(({ localOrder, refused }) => refused === undefined && String(localOrder.id) === key) ||
    mutations.some(
      ({ projection, refused }) =>
        refused === undefined && projection?.some(change => change.section === ORDERS && change.key === key),
    )
  );
}

export function putOrder(work: RegisterWork, order: Order): void {
  applyChange(work, { section: ORDERS, key: String(order.id), value: order }, { madeHere: true });
}

/** Whether the register itself changed the record after that watermark, so that the service's word is older. */
export function changedSince(work: RegisterWork, { section, key }: LocalChange, watermark: number): boolean {
  if (section === ORDERS) return hasUnsentWork(work, key) || (work.databaseOrders[key]?.changedAt ?? 0) > watermark;
  return work.changes.some(
    ({ change, at, madeHere }) => madeHere && at > watermark && change.section === section && change.key === key,
  );
}

/** Open bills, and of the closed ones those among the newest. */
export function workingOrders(work: RegisterWork): Order[] {
  const newestFirst = Object.values(work.databaseOrders)
    .map(({ order }) => order)
    .sort((a, b) => b.create_time - a.create_time);
  return newestFirst.filter(({ status }, index) => index < NEWEST || !CLOSED.has(status));
}

/** Another open bill of the same table. */
export function openBillOfTable(work: RegisterWork, { table_id, id, store_id }: Order): Order | undefined {
  if (!Number(table_id)) return undefined;
  return workingOrders(work).find(
    order =>
      order.id !== id &&
      order.store_id === store_id &&
      Number(order.table_id) === Number(table_id) &&
      !CLOSED.has(order.status),
  );
}
