/*
 * Puts a paid order back to unpaid within 72 hours of its creation. The route checks the right,
 * the order's version, the time limit and an approval before it changes anything; then one
 * records.together refunds payments, gives back codes and points, takes off tips and saves the
 * open bill. withReopenPolicy holds the time rule for this route and for the reply that shows a
 * single order.
 */
import { PAID } from '../../../../src/shared/bills';
import type { Order, OrderHistoryEvent } from '../../../../src/shared/records';
import { requireRight } from '../../access';
import { requireApproval } from '../../approvals';
import { type OrderRow, paidTotals } from '../../bills';
import { takeBackPoints } from '../../earned-points';
import { refundPayment, soldPayments, withoutTips } from '../../payments';
import { returnCodes } from '../../redeemed-codes';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';
import { bookSale } from '../../sold-stock';
import { ownOrder, requireVersion } from './orders';

const HOURS_72 = 72 * 3_600_000;

/** The order with what registers are told about its way back. */
export function withReopenPolicy<Row extends Pick<Order, 'status' | 'create_time'>>(order: Row, now: number) {
  const expires_time = order.create_time + HOURS_72;
  // The last millisecond still counts: an order created at 0 may be reopened at 259,200,000, but
  // not at 259,200,001.
  const eligible = PAID.includes(order.status) && now <= expires_time;
  return { ...order, reopen_policy: { eligible, expires_time } };
}

/** Paid bills that become unpaid again: their payments go back, and the kitchen isn't asked. */
export const orderReopening: Family = service =>
  newRoutes().post('/api/orders/:id{\\d+}/reopen', async c => {
    requireRight(c.var.account, 'orders', 'update');
    const body = await bodyFields(c);
    const order = ownOrder(service, c);
    requireVersion(order, body);
    if (!withReopenPolicy(order, service.now()).reopen_policy.eligible)
      throw new ServiceError(409, 'REOPEN_EXPIRED', 'This order cannot be reopened any more.');
    // Comes after the version and the time limit, so a stale or expired order is refused before
    // the token is looked at.
    const actor_name = requireApproval(service, c.var.account, 'order_reopen', String(body.admin_approval_token ?? ''));
    const time = service.now();
    const event: OrderHistoryEvent = {
      event_type: 'paid_order_reopened',
      time,
      actor_name,
      notes: String(body.reason),
      amount: order.paid_total,
    };
    const data = service.records.together(() => {
      // Payments that were refunded earlier stay as they are, so their money doesn't go back
      // twice.
      const payments = soldPayments(order).map(payment =>
        payment.status === 'refunded' ? payment : refundPayment(service, order, payment, c.var.account, time),
      );
      const history = [...(order.history ?? []), event];
      returnCodes(service, order);
      const unearned = takeBackPoints(service, order, c.var.account.user.id);
      const tips = withoutTips(
        order,
        order.payments.filter(({ status }) => status !== 'refunded'),
      );
      const open = { status: 'confirmed', closed_time: null } as const;
      // The fields of open come last, so nothing spread before them can keep the bill closed;
      // openBill refuses a bill that has a closed_time.
      const reopened: OrderRow = { ...order, ...unearned, ...tips, payments, history, ...open };
      const changed = service.records.change('orders', reopened, paidTotals(service, reopened)) as OrderRow;
      bookSale(service, order, changed);
      return changed;
    });
    return { data };
  });
