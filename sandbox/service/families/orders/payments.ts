/*
 * Takes payments on a bill and gives them back. A payment runs through changeBill: the new payment
 * and the earned points are laid over the order, then held kitchen lines are released and the bill
 * is closed if nothing is outstanding. A refund goes the other way: it marks the payment, takes
 * points and tips back, reopens the bill and books the difference in sold stock. Both group their
 * steps in records.together.
 */
import type { KitchenPrint, PaymentRequest } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import { type OrderRow, paidTotals } from '../../bills';
import { deviceWorkOf, momentOf, serviceId } from '../../device-work';
import { earnPoints, takeBackPoints } from '../../earned-points';
import { backToKitchen } from '../../kitchen-progress';
import { refundPayment, soldPayments, takePayment, withoutTips, withPayment } from '../../payments';
import { returnCodes } from '../../redeemed-codes';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { bookSale } from '../../sold-stock';
import { changeBill } from './orders';
import { requireEndedSessions } from './timed-items';

/** Payments of bills, and the customers who pay later. */
export const payments: Family = service =>
  newRoutes()
    .post('/api/orders/:id{-?\\d+}/payments', c =>
      // Who takes the money needn't be allowed to change the bill.
      changeBill(
        service,
        c,
        (order, body) =>
          service.records.together(() => {
            // Comes before takePayment, so a bill with a running timer is refused before any money
            // is booked.
            requireEndedSessions(order);
            const time = momentOf(service, c);
            const card = serviceId(service, c, 'member-cards', Number(body.member_card_account_id ?? 0));
            // The translated card id must come after the body's fields, or the id that the client
            // sent would win.
            const asked = { ...body, member_card_account_id: card } as unknown as PaymentRequest;
            const payment = takePayment(service, order, asked, c.var.account, time, !!deviceWorkOf(c));
            const earned = earnPoints(service, order, payment);
            // withKitchen judges whether the bill is paid, so it needs the order with this payment
            // and its points already in it.
            const paid = withKitchen(service, { ...order, ...withPayment(order, payment), ...earned });
            // A part payment leaves closed_time alone; the one that brings the outstanding amount
            // to 0 sets it to the moment of payment.
            return isPaid(service, paid) ? { ...paid, closed_time: time } : paid;
          }),
        ['payments', 'create'],
        paidTotals,
      ),
    )
    .post('/api/payments/:id{\\d+}/refund', async c => {
      requireRight(c.var.account, 'payments', 'update');
      const { operation_reason_id = null, reference = '' } = await bodyFields(c);
      const id = Number(c.req.param('id'));
      const order = service.records.first<OrderRow>('orders', { where: { 'payments[].id': id } });
      // A payment of a store that this account can't reach looks the same as one that doesn't
      // exist.
      if (!order || !requireStore(c.var.account, order.store_id)) throw notFound('This payment');
      const known = soldPayments(order);
      const payment = known.find(payment => payment.id === id)!;
      // Without this stop a repeated request would take back points and tips a second time.
      if (payment.status === 'refunded') throw new ServiceError(409, 'REFUNDED', 'This payment was given back before.');
      const data = service.records.together(() => {
        const refunded = {
          ...refundPayment(service, order, payment, c.var.account, momentOf(service, c)),
          operation_reason_id,
          refund_reference: reference,
        };
        const payments = known.map(payment => (payment.id === id ? refunded : payment));
        returnCodes(service, order);
        const unearned = takeBackPoints(service, order, c.var.account.user.id);
        const open = { status: 'confirmed', closed_time: null } as const;
        // Later spreads win: the payments list with the refunded entry replaces the one from the
        // order, and the open status comes last so that nothing before it can keep the bill
        // closed.
        const reopened: OrderRow = { ...order, ...unearned, ...withoutTips(order, [payment]), payments, ...open };
        // The totals are worked out from the reopened order, so they already reflect the refund.
        const changed = service.records.change('orders', reopened, paidTotals(service, reopened)) as OrderRow;
        // Needs the order from before and after the change, which is why the old row isn't
        // overwritten above.
        bookSale(service, order, changed);
        return changed;
      });
      return { data: { order: data } };
    });

/** A paid bill lets the kitchen begin with what waited for that. */
function withKitchen(service: Service, order: OrderRow): OrderRow {
  // Collected before the holds are cleared below; afterwards nobody could tell which lines had
  // waited.
  const held = order.lines.filter(({ kitchen_hold }) => kitchen_hold).map(({ id }) => id);
  if (!isPaid(service, order)) return order;
  const released_kitchen_print: KitchenPrint = { mode: held.length ? 'device' : 'skipped' };
  const lines = order.lines.map(line => ({ ...line, kitchen_hold: false }));
  // With nothing held this is false, and spreading false adds no fields, so the kitchen progress
  // stays as it was.
  const again = held.length > 0 && backToKitchen(order, service.now());
  return { ...order, ...again, lines, released_kitchen_print, released_kitchen_line_ids: held };
}

function isPaid(service: Service, order: OrderRow): boolean {
  return paidTotals(service, order).outstanding === 0;
}
