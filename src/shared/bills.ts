import type { Epoch, Order } from './records';
import { sameId } from './row-by-id';

/* Which bill is it, which copy of it is newer, and can it still be paid? Each is answered here, and nowhere else. */

/** A bill, one of its lines or a shift: under the id that the register knows it by, perhaps with the service's. */
interface Numbered {
  id: number;
  server_id?: number | null;
}

/**
 * The service's id of what the device may have made: none while the service doesn't have it, and not a number where the
 * record and the ids that the device was told (`known`) disagree. It could be a stranger's.
 */
export function serviceIdOf({ id, server_id }: Numbered, known: Record<string, number> = {}): number | undefined {
  if (id > 0) return id;
  const told = known[id];
  if (server_id && told && !sameId(server_id, told)) return Number.NaN;
  return Number(server_id || told) || undefined;
}

/** The bill that a request is about, by the id in its address; not a number when it is about none. */
export function billIdIn(address: string): number {
  return Number(/^\/api\/orders\/(-?\d+)/.exec(address)?.[1]);
}

/** Whether a record goes by this id, be it the register's or the service's. */
export function goesBy({ id, server_id }: Numbered, wanted: number | string): boolean {
  return sameId(id, wanted) || (!!server_id && sameId(server_id, wanted));
}

/** What the device called a bill when it made it. It stays the same wherever the bill is. */
export function clientIdOf(bill: Pick<Order, 'offline_client_id'> | null | undefined): string {
  return plainId(bill?.offline_client_id);
}

/**
 * Whether a tablet has printed this number, or its last part, for a bill that had none of the service yet: it begins the
 * bill's name there.
 */
export function isNumberOnTicket(bill: Pick<Order, 'offline_client_id'>, number: string): boolean {
  const [, code] = /^(?:off-\d{4}-)?([0-9a-f]{6})$/i.exec(number.trim()) ?? [];
  return !!code && clientIdOf(bill).startsWith(plainId(code));
}

export function plainId(id: string | null | undefined): string {
  return String(id ?? '')
    .trim()
    .toLowerCase();
}

/** Whether these are copies of one bill. What was split off it may still have the device's name for it. */
export function isSameBill(one: Order, other: Order): boolean {
  if (sameId(one.id, other.id)) return true;
  const [served, otherServed] = [serviceIdOf(one), serviceIdOf(other)];
  if (served && otherServed) return sameId(served, otherServed);
  return !!clientIdOf(one) && clientIdOf(one) === clientIdOf(other);
}

/** Whether a copy of a bill is newer than another one. Times of the device don't compare with those of the service. */
export function isNewerBill(one: Pick<Order, 'update_time'>, other: Pick<Order, 'update_time'>): boolean {
  return Number(one.update_time) > Number(other.update_time);
}

/** The bills with newer copies of some of them. Those that weren't there come first, as the newest do. */
export function withBills(orders: readonly Order[] = [], newer: readonly Order[]): Order[] {
  const byName = new Map(newer.flatMap(bill => namesOf(bill).map(name => [name, bill] as const)));
  const newestOf = (order: Order) =>
    namesOf(order)
      .map(name => byName.get(name))
      .find(bill => bill && isSameBill(bill, order));
  const updated = new Set(orders.map(order => newestOf(order) ?? order));
  return [...newer.filter(bill => !updated.has(bill)), ...updated];
}

function namesOf(bill: Order): (number | string)[] {
  return [Number(bill.id), Number(bill.server_id), clientIdOf(bill)].filter(Boolean);
}

interface BillState {
  status?: string | null;
  closed_time?: Epoch | null;
}

/** Whether it completed by itself or not, an order in these states is paid and over. */
export const PAID: readonly string[] = ['paid', 'completed'];
const CLOSED = [...PAID, 'cancelled', 'refunded', 'void'];

/** Orders were once "completed" by what is now "paid". */
export function shownStatus(status: string): string {
  return status === 'completed' ? 'paid' : status;
}

export function isSettledBill({ status }: BillState): boolean {
  return PAID.includes(status ?? '');
}

/** Whether a bill still takes items or money. */
export function isOpenBill({ status, closed_time }: BillState): boolean {
  return !closed_time && !CLOSED.includes(status ?? '');
}

/** When a bill was closed. A device notes no time of its own for that. */
export function closedTime(order: Order): Epoch | null {
  return order.closed_time || (isOpenBill(order) ? null : order.update_time);
}

/** Whether what a bill charges may still change: nobody has paid on it, and the stock hasn't moved. */
export function isUnpaidYet(bill: Partial<Order>): boolean {
  return isOpenBill(bill) && !bill.delete_time && !bill.inventory_deducted && !(Number(bill.paid_total) > 0);
}
