import type { OfflineSnapshot, Order, StoredMutation } from '../../shared/records';

/**
 * A saved copy whose bills are as the queued changes left them. The app may have stopped between the two, and a bill
 * that looks unpaid would be paid twice.
 */
export function withQueuedBills(snapshot: OfflineSnapshot, queued: readonly StoredMutation[]): OfflineSnapshot {
  const newest = new Map<number, Order>();
  for (const bill of queued.flatMap(changedBills)) newest.set(Number(bill.id), bill);
  const orders = snapshot.posData.orders?.map(saved => {
    const changed = newest.get(Number(saved.id));
    return changed && Number(changed.update_time) > Number(saved.update_time) ? changed : saved;
  });
  return { ...snapshot, posData: { ...snapshot.posData, orders } };
}

/** A change answers the bill, or both bills of a split; what it tells the kitchen isn't part of them. */
function changedBills({ optimistic }: StoredMutation): Order[] {
  const { kitchen_revision, ...data } = (optimistic?.data ?? {}) as Record<string, unknown>;
  return [data, data.source, data.separated].filter(isBill);
}

function isBill(record: unknown): record is Order {
  const { lines, grand_total } = (record ?? {}) as Partial<Order>;
  return Array.isArray(lines) && grand_total !== undefined;
}
