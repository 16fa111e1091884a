import type { LocalChange, Order } from '../../../../../src/shared/records';
import { sameId } from '../../../../../src/shared/row-by-id';
import type { OrderRow } from '../../../device-database';
import type { RegisterWork } from '../register-work';
import { touchOf } from '../work-queue';

export const ORDERS = 'data.orders';
const CLOSED = new Set(['paid', 'completed', 'cancelled']);
const NEWEST = 200;

/** Records what was done here. */
export async function writeChange(work: RegisterWork, { section, key, value }: LocalChange): Promise<void> {
  const writtenAt = ++work.state.watermark;
  if (section !== ORDERS || key === '$') {
    await work.changes.put({ section, key, value, writtenAt, madeHere: true });
    return;
  }
  const before = await findOrder(work, key);
  if (value) await work.orders.put(orderRow(work.state.generation, value as Order, writtenAt, before?.version));
  else await work.orders.delete([work.state.generation, key]);
}

export function writeOrder(work: RegisterWork, order: Order): Promise<void> {
  return writeChange(work, { section: ORDERS, key: String(order.id), value: order });
}

/**
 * Takes over what the service says, unless something newer is here: what waits for it, or a later word of its own.
 * Answers what has changed.
 */
export async function takeNews(work: RegisterWork, change: LocalChange, since = Infinity): Promise<LocalChange[]> {
  const { section, key, value } = change;
  if ((await hasUnsentWork(work, change)) || (key === '$' && (await hasUnsentRecords(work, section)))) {
    if (section === ORDERS && value) await noteServiceNames(work, key, value as Order);
    return [];
  }
  if (section === ORDERS && key !== '$') return takeOrder(work, change);
  const known = await work.changes.getAll(key === '$' ? allOf(section) : IDBKeyRange.only([section, key]));
  if (known.some(({ madeHere, writtenAt }) => madeHere && writtenAt > since)) return [];
  const madeHereAs = await localName(work, change);
  const changes = [...(madeHereAs ? [{ section, key: madeHereAs, value: null }] : []), change];
  for (const row of changes) await work.changes.put({ ...row, writtenAt: ++work.state.watermark, madeHere: false });
  return changes;
}

async function takeOrder(work: RegisterWork, change: LocalChange): Promise<LocalChange[]> {
  const { generation } = work.state;
  const order = change.value as Order | null;
  const known = await findOrder(work, change.key);
  if (order && known && Number(order.update_time) < known.version) return [];
  const writtenAt = ++work.state.watermark;
  if (order) await work.orders.put(orderRow(generation, order, writtenAt, Number(order.update_time)));
  else await work.orders.delete([generation, change.key]);
  return [change];
}

/** It learns of the work next, and then answers with all of it; until then only its own names for the order count. */
async function noteServiceNames(work: RegisterWork, key: string, service: Order): Promise<void> {
  const known = await findOrder(work, key);
  const { server_id, server_order_number } = service;
  if (known && server_id)
    await work.orders.put({ ...known, order: { ...known.order, server_id, server_order_number } });
}

/** A reservation that was made here has a number of its own until the service's comes. */
async function localName({ state, changes }: RegisterWork, { section, key }: LocalChange): Promise<string | undefined> {
  if (section !== 'data.reservations') return undefined;
  const [local] = Object.entries(state.mappings.reservations ?? {}).find(([, id]) => String(id) === key) ?? [];
  return local && (await changes.get([section, local]))?.value ? local : undefined;
}

/** Something that was done to the record here still waits for the service. What that refused doesn't count any more. */
export async function hasUnsentWork(
  { work }: RegisterWork,
  change: Pick<LocalChange, 'section' | 'key'>,
): Promise<boolean> {
  const rows = await work.index('touches').getAll(touchOf(change));
  return rows.some(({ state }) => state === 'waiting');
}

/** The same for any record of a list. */
async function hasUnsentRecords({ work }: RegisterWork, section: string): Promise<boolean> {
  const all = IDBKeyRange.bound(touchOf({ section, key: '' }), touchOf({ section, key: '\uffff' }));
  return (await work.index('touches').getAll(all)).some(({ state }) => state === 'waiting');
}

const allOf = (section: string): IDBKeyRange => IDBKeyRange.bound([section, ''], [section, '\uffff']);

export function orderRow(generation: string, order: Order, writtenAt: number, version = 0): OrderRow {
  const [created, changed] = [Number(order.create_time) || 0, Number(order.update_time) || 0];
  const row = { generation, id: String(order.id), order, created, updated: Math.max(created, changed) };
  return { ...row, version, writtenAt, ...(!CLOSED.has(order.status) && { open: 1 as const }) };
}

export function findOrder({ orders, state }: RegisterWork, id: string): Promise<OrderRow | undefined> {
  return orders.get([state.generation, id]);
}

export async function openBills({ orders, state }: RegisterWork): Promise<Order[]> {
  return (await orders.index('open').getAll([state.generation, 1])).map(({ order }) => order);
}

/** Those that were made, or last changed, in this span. */
export async function ordersBetween(
  { orders, state }: RegisterWork,
  by: 'created' | 'updated',
  from: number,
  to = Infinity,
): Promise<Order[]> {
  const span = IDBKeyRange.bound([state.generation, from], [state.generation, to]);
  return (await orders.index(by).getAll(span)).map(({ order }) => order);
}

/** Open bills, and of the closed ones those among the newest. */
export async function workingOrders(work: RegisterWork): Promise<Order[]> {
  const open = await openBills(work);
  const newest = newestFirst(await ordersBetween(work, 'created', await timeOfNewest(work, NEWEST))).slice(0, NEWEST);
  const known = new Set(newest.map(({ id }) => id));
  return newestFirst([...newest, ...open.filter(({ id }) => !known.has(id))]);
}

/** When the so many newest orders begin. */
export async function timeOfNewest({ orders, state }: RegisterWork, count: number): Promise<number> {
  const all = IDBKeyRange.bound([state.generation, 0], [state.generation, Infinity]);
  const cursor = await orders.index('created').openKeyCursor(all, 'prev');
  const oldest = cursor && count > 1 ? await cursor.advance(count - 1) : cursor;
  return oldest ? (oldest.key as [string, number])[1] : 0;
}

function newestFirst(orders: Order[]): Order[] {
  return orders.sort((a, b) => b.create_time - a.create_time);
}

/** Another open bill of the same table. */
export async function openBillOfTable(
  work: RegisterWork,
  { table_id, id, store_id }: Order,
): Promise<Order | undefined> {
  if (!Number(table_id)) return undefined;
  return (await openBills(work)).find(
    order => order.id !== id && order.store_id === store_id && sameId(order.table_id, table_id),
  );
}
