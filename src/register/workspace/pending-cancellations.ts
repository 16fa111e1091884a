import { state } from '../../shell/state';

/** A cancellation of this order has been sent and not been answered. */
export function posCancellationPending(orderId: number | string): boolean {
  return state.pendingPosOrderCancellations?.has(`${state.storeId}:${Number(orderId)}`) ?? false;
}
