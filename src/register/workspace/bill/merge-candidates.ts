import { CLOSED } from '../../../shared/closed-orders';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';

/** The bills of other tables that one can take over: nobody has paid on them yet. */
export function mergeCandidates(orders: readonly Order[], target: Order): Order[] {
  return orders.filter(
    ({ id, channel, status, paid_total }) =>
      !sameId(id, target.id) && channel === 'dine_in' && !CLOSED.includes(status) && !(Number(paid_total) > 0),
  );
}
