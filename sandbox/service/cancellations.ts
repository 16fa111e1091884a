/*
 * Cancels an order and works out what the kitchen is told about it. `cancelOrder` checks the
 * right, the status and the version before it touches anything, then gives back payments, codes
 * and points, changes the order and books the stock within one `together`. The first recorded
 * reason also explains the kitchen revision. The admin's name is only recorded here: the caller
 * must have obtained the approval.
 */
import type { Context } from 'hono';
import { localKitchenChange } from '../../src/offline/changes/kitchen-change';
import type { CashierProfile, KitchenPrint, KitchenRevision, Payment, RecordedReason } from '../../src/shared/records';
import { requireRight } from './access';
import type { OrderRow } from './bills';
import { cancellationFields } from './cancellation-story';
import { momentOf } from './device-work';
import { takeBackPoints } from './earned-points';
import { ownOrder, requireVersion } from './families/orders/orders';
import { refundPayment, soldPayments } from './payments';
import { returnCodes } from './redeemed-codes';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';
import { bookSale } from './sold-stock';
import type { Fields } from './store/records';

/** Cancels an order that an admin has agreed to: its payments go back, and the kitchen hears of it. */
export function cancelOrder(service: Service, c: Context<RequestContext>, body: Fields, adminName: string): OrderRow {
  requireRight(c.var.account, 'orders', 'update');
  const order = ownOrder(service, c);
  if (order.status === 'cancelled') throw new ServiceError(409, 'ORDER_CANCELLED', 'This order is already cancelled.');
  requireVersion(order, body);
  const reasons = reasonsOf(service, body);
  // `reasonsOf` puts the reason for the cancellation first and one for the refund after it, so
  // index 0 is the right one for the kitchen.
  const kitchen_revision = revisionOf(order, reasons[0]);
  const time = momentOf(service, c);
  // A payment that was refunded earlier passes through as it is, so its money isn't given back
  // twice.
  const giveBack = (payment: Payment) =>
    payment.status === 'refunded' ? payment : refundPayment(service, order, payment, c.var.account, time);
  const cancelled = service.records.together(() => {
    // Points that paid come back first: what the bill has earned may have been spent since.
    const payments = soldPayments(order).map(giveBack);
    returnCodes(service, order);
    // `cancellationFields` reads `paid_total` from the order as it was, not the 0 written here:
    // with 50,000 paid, the story says 'after_payment' and `paid_before` 50,000. New reasons are
    // added behind those that the order has already.
    const changed = service.records.change('orders', order, {
      ...takeBackPoints(service, order, c.var.account.user.id),
      status: 'cancelled',
      closed_time: time,
      payments,
      paid_total: 0,
      outstanding: 0,
      ...cancellationFields(order, {
        changes: kitchen_revision.changes,
        reason: kitchen_revision.reason,
        cancelled_time: time,
        cashier_name: c.var.account.user.name,
        admin_name: adminName,
      }),
      operation_reasons: [...(order.operation_reasons ?? []), ...reasons],
    }) as OrderRow;
    bookSale(service, order, changed);
    return changed;
  });
  // The revision and the print state are added to the answer only, after the order has been
  // written.
  return { ...cancelled, kitchen_revision, kitchen_print: cancellationPrint(service, c, order) };
}

function reasonsOf({ records }: Service, body: Fields): RecordedReason[] {
  // Without an id, or with one that isn't found, the reason is recorded with an empty name.
  const named = (category: string, id: unknown) => ({
    category,
    reason_name: String(records.get('operation-reasons', Number(id ?? 0))?.name ?? ''),
  });
  const details = { cancellation_reason: String(body.cancellation_reason ?? '') };
  const refund = body.refund_reason_id ? [named('refund', body.refund_reason_id)] : [];
  return [{ ...named('cancel_order', body.operation_reason_id), details }, ...refund];
}

function revisionOf({ lines }: OrderRow, reason: RecordedReason | undefined): KitchenRevision {
  // A line for which there is no change gives an empty array, which `flatMap` drops.
  const changes = lines.flatMap(line => localKitchenChange(line, 0) ?? []);
  // What the cashier typed goes before the name of the chosen reason; `||` lets an empty text fall
  // through to it.
  return { type: 'cancellation', changes, reason: reason?.details?.cancellation_reason || reason?.reason_name || '' };
}

/** Nothing is printed where the outlet doesn't want it. */
function cancellationPrint(service: Service, c: Context<RequestContext>, order: OrderRow): KitchenPrint {
  const { print_rules } = service.records.get('cashier-profiles', order.store_id) as unknown as CashierProfile;
  // Only an explicit false skips the print; an outlet that never set the rule still prints.
  return print_rules.auto_void_bill === false ? { mode: 'skipped' } : kitchenPrint(service, c, order);
}

/** The service reaches LAN printers by itself; a register's own printers, and all of a tablet's, are up to it. */
export function kitchenPrint({ records }: Service, c: Context<RequestContext>, { store_id }: OrderRow): KitchenPrint {
  const { printers } = records.get('cashier-profiles', store_id) as unknown as CashierProfile;
  const plans = [...printers.kitchen, ...(printers.kitchen_option_routes ?? [])];
  // One printer that isn't on the LAN is enough to need the device, even beside others that are.
  // Without any plans the answer is 'unconfigured', whatever the header says.
  const ownDevice = c.req.header('X-POS-Print-Transport') === 'device' || plans.some(({ type }) => type !== 'lan');
  return plans.length ? { mode: 'queued', local_required: ownDevice } : { mode: 'unconfigured' };
}
