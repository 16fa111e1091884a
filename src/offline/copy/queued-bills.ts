import { withBills } from '../../shared/bills';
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
