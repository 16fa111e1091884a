import { isUnpaidYet } from '../../../shared/bills';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';

/** The bills of other tables that one can take over: nobody has paid on them yet. */
export function mergeCandidates(orders: readonly Order[], target: Order): Order[] {
  return orders.filter(order => !sameId(order.id, target.id) && order.channel === 'dine_in' && isUnpaidYet(order));
}
