import { billIdIn } from '../shared/bills';
import type { Order, Refusal, SplitBills, StoredMutation, StoredOrder } from '../shared/records';
import { rowById } from '../shared/row-by-id';
import { tr } from '../shell/texts/language';
import { billsIn } from './copy/queued-bills';
import { offlineQueuedMutations, offlineQueuedOrders } from './device-queues';
import { offlineBridgeAvailable } from './device-support';
import { offlineData } from './offline-data';
import { refusalReason } from './refusal-notes';
import { stuckReason } from './replay/stuck-work';

/** What a tablet has saved for the service: an order that was placed, or a change. */
export type Entry =
  | { kind: 'order'; id: string; order: StoredOrder }
  /** A mended change is no longer what the device has kept. */
  | { kind: 'mutation'; id: string; change: StoredMutation; isMended?: true };

/** What the service has refused and the device still keeps, in the order in which it was made. */
export async function refusedEntries(): Promise<Entry[]> {
  return (await troubledEntries()).filter(entry => refusedFor(entry) !== undefined);
}

/** That, and what all the rest waits for: somebody has to see to it. */
export async function troubledEntries(): Promise<Entry[]> {
  const [orders, mutations] = [await offlineQueuedOrders(), await offlineQueuedMutations()];
  return [
    ...orders.map((order): Entry => ({ kind: 'order', id: order.clientId, order })),
    ...mutations.map((change): Entry => ({ kind: 'mutation', id: change.mutationId, change })),
  ].filter(entry => refusedFor(entry) !== undefined || stuckReason(entry.id));
}

/** Why the service has refused it; nothing where it hasn't. */
export function refusedFor(entry: Entry): string | undefined {
  return (entry.kind === 'order' ? entry.order : entry.change).refused;
}

/** The bill as its guests were told. */
export function toldBill(entry: Entry): Order | undefined {
  return entry.kind === 'order' ? entry.order.localOrder : (entry.change.optimistic?.data as Order | undefined);
}

/** The bill that an entry is about, and its amount. */
export function billOfEntry(entry: Entry): Refusal['bill'] {
  if (entry.kind === 'mutation') return billOf(entry.change);
  return refusedBill(billNow(entry.order));
}

/** The bill of an order that the service has never had: its guests may have moved since, or have ordered more. */
export function billNow({ localOrder }: StoredOrder): Order {
  return rowById(offlineData()?.orders, localOrder.id) ?? localOrder;
}

/** The bill of an order that waits here, and those that were split off it since; `changes` in their order. */
export function billsOfOrder({ localOrder }: StoredOrder, changes: readonly StoredMutation[]): number[] {
  const ids = [localOrder.id];
  for (const { request, optimistic } of changes) {
    const { separated } = (optimistic?.data ?? {}) as Partial<SplitBills>;
    if (separated && ids.includes(billIdIn(request.path))) ids.push(separated.id);
  }
  return ids;
}

/** The one of these orders that the service has refused, whoever placed it here. */
export async function refusedOrder(ids: readonly number[]): Promise<StoredOrder | undefined> {
  if (!offlineBridgeAvailable()) return undefined;
  const { orders = [] } = await globalThis.POSBridge!.getOfflineOrders();
  return orders.find(
    ({ clientId, localOrder }) => refusalReason(clientId) !== undefined && ids.includes(Number(localOrder.id)),
  );
}

/** What people hear who want something of the service for an order that it has refused; nothing while it is on its way. */
export async function refusalOf(ids: readonly number[]): Promise<Error | undefined> {
  const order = await refusedOrder(ids);
  return order && seeToItFirst(refusalReason(order.clientId)!);
}

export function seeToItFirst(reason: string): Error {
  const text = 'This bill was refused. See to it, then tap "Try sync now" in the register status.';
  return new Error(`${tr(text)} ${reason}`);
}

/** The bill as it is now, else as the change left it on the device. */
export function billOf({ request, optimistic }: StoredMutation): Refusal['bill'] {
  const id = billIdIn(request.path);
  const bills = [...(offlineData()?.orders ?? []), ...billsIn(optimistic?.data)];
  const bill = bills.find(bill => Number(bill.id) === id);
  const amount = (optimistic?.given ?? request.body?.['amount']) as number | undefined;
  return bill && refusedBill(bill, request.path.endsWith('/payments') ? amount : undefined);
}

export function refusedBill(
  { id, order_number, grand_total }: Order,
  payment: number | string | undefined = undefined,
): Refusal['bill'] {
  const isPayment = payment !== undefined;
  return { id, number: order_number, amount: Number(payment ?? grand_total), ...(isPayment && { isPayment }) };
}
