import type { OfflineSnapshot, Order, StoredMutation } from '../../shared/records';

/**
 * A saved copy whose bills are as the queued changes left them. The app may have stopped between the two, and a bill
 * that looks unpaid would be paid twice. No clock decides: the queue knows what came last.
 */
export function withQueuedBills(snapshot: OfflineSnapshot, queued: readonly StoredMutation[]): OfflineSnapshot {
  const changed = new Map<number, Order>();
  for (const bill of queued.flatMap(({ optimistic }) => billsIn(optimistic?.data))) changed.set(Number(bill.id), bill);
  const orders = withBills(snapshot.posData.orders, [...changed.values()]);
  return { ...snapshot, posData: { ...snapshot.posData, orders } };
}

/** A change answers the bill, or those of a split, merge or refund; what it tells the kitchen isn't part of them. */
export function billsIn(answer: unknown): Order[] {
  const { kitchen_revision, document, ...data } = (answer ?? {}) as Record<string, unknown>;
  // A paper has only those of the bill's lines that it prints.
  if (document) return [];
  return [data, data.source, data.separated, data.target, data.order].filter(isBill);
}

function isBill(record: unknown): record is Order {
  const { lines, grand_total } = (record ?? {}) as Partial<Order>;
  return Array.isArray(lines) && grand_total !== undefined;
}

/** The orders with newer forms of some of them. Those that weren't there come first, as the newest do. */
export function withBills(orders: readonly Order[] = [], newer: readonly Order[]): Order[] {
  const byId = new Map(newer.map(bill => [Number(bill.id), bill]));
  const byClient = new Map(newer.map(bill => [clientOf(bill), bill]));
  // A bill that the device made has another id at the service, but the same client id.
  const twinOf = (order: Order) => {
    const twin = clientOf(order) ? byClient.get(clientOf(order)) : undefined;
    return twin && twin.id < 0 !== order.id < 0 ? twin : undefined;
  };
  const updated = new Set(orders.map(order => byId.get(Number(order.id)) ?? twinOf(order) ?? order));
  return [...newer.filter(bill => !updated.has(bill)), ...updated];
}

function clientOf({ offline_client_id }: Order): string {
  return String(offline_client_id ?? '').toLowerCase();
}
