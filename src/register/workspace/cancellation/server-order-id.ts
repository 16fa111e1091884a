import type { Order } from '../../../shared/records';
import { serviceBillId } from '../../../shell/known-bills';
import { state } from '../../../shell/state';

type KnownOrder = Pick<Order, 'id' | 'server_id' | 'offline_pending'>;

/** The id under which the service knows an order; null while it doesn't, or can't be asked. */
export function cancellationServerOrderId(order: KnownOrder): number | null {
  return (!state.offlineMode.active && !order.offline_pending && serviceBillId(order)) || null;
}
