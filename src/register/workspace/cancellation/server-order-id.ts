import type { Order } from '../../../shared/records';
import { state } from '../../../shell/state';

type KnownOrder = Pick<Order, 'id' | 'server_id' | 'offline_pending'>;

/** The id under which the service knows an order; null while it doesn't, or can't be asked. */
export function cancellationServerOrderId({ id, server_id, offline_pending }: KnownOrder): number | null {
  if (state.offlineMode.active || offline_pending || !Number.isInteger(id) || id === 0) return null;
  if (id > 0) return id;
  const marked = positive(server_id);
  const mapped = positive(state.offlineMode.mappings?.orders?.[id]);
  // One of them is wrong, and it could be a stranger's bill.
  if (marked && mapped && marked !== mapped) return null;
  return marked ?? mapped;
}

function positive(id: unknown): number | null {
  const number = Number(id);
  return Number.isInteger(number) && number > 0 ? number : null;
}
