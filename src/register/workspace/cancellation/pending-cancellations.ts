import { state } from '../../../shell/state';

function keyOf(orderId: number | string): string {
  return `${state.storeId}:${Number(orderId)}`;
}

/** A cancellation of this order has been sent and not been answered. */
export function posCancellationPending(orderId: number | string): boolean {
  return state.pendingPosOrderCancellations?.has(keyOf(orderId)) ?? false;
}

/** Notes that an order, under all its ids, is being cancelled; the answer forgets it again. */
export function noteCancellation(orderIds: number[]): () => void {
  const keys = orderIds.map(keyOf);
  state.pendingPosOrderCancellations ??= new Set();
  const pending = state.pendingPosOrderCancellations;
  for (const key of keys) pending.add(key);
  return () => {
    for (const key of keys) pending.delete(key);
  };
}
