import type { Order } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';

/** The order that is open, when it is this one; else as the service has it. */
export async function currentOrRead(orderId: number): Promise<Order> {
  if (state.order && sameId(state.order.id, orderId)) return state.order;
  return (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${orderId}`)).data;
}
