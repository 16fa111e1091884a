import type { Order } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';

/** The order that is open, when it is this one; else as the service has it. */
export async function currentOrRead(orderId: number): Promise<Order> {
  if (state.order && sameId(state.order.id, orderId)) return state.order;
  return (await api<{ data: Order }>(`/api/orders/${orderId}`)).data;
}
