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
  } else if (change.value) {
    const changedAt = madeHere ? at : (work.databaseOrders[change.key]?.changedAt ?? 0);
    work.databaseOrders[change.key] = { order: change.value as Order, changedAt };
  } else {
    delete work.databaseOrders[change.key];
  }
}

export function putOrder(work: RegisterWork, order: Order): void {
  applyChange(work, { section: ORDERS, key: String(order.id), value: order }, { madeHere: true });
}

/** Whether the register itself changed the record after that watermark, so that the service's word is older. */
export function changedSince(work: RegisterWork, { section, key }: LocalChange, watermark: number): boolean {
  if (section === ORDERS) return (work.databaseOrders[key]?.changedAt ?? 0) > watermark;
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
