/*
 * Cancels the lines still marked as held, provided nothing is paid. A mixed bill gets a revision
 * once a reason is given; a bill with held lines only goes to the cancellation of the whole order.
 */
import { toast } from '../../../shell/dialogs/notices';
import { withOperationReason } from '../../approvals/operation-reasons';
import { selectBill } from '../../ticket/open-bill';
import { openPlacedOrderCancellation } from '../cancellation/order-cancellation';
import { currentBill } from './current-bill';
import { revisePlacedOrder } from './line-revision';

/** Takes off a bill what the kitchen hasn't been told of yet. */
export async function cancelPlacedHeldItems(orderId: number): Promise<void> {
  const order = await currentBill(orderId);
  const held = order.lines.filter(line => line.kitchen_hold).length;
  if (!held) return toast('This order has no held items.', 'error');
  if (Number(order.paid_total) > 0) return toast('Refund the payment before cancelling held items.', 'error');
  if (held === order.lines.length) {
    selectBill(order);
    return openPlacedOrderCancellation(order.id);
  }
  // Every line goes into the revision, the unheld ones unchanged: a held 2 and an unheld 3 become
  // 0 and 3.
  const lines = order.lines.map(({ id, quantity, kitchen_hold }) => ({ id, quantity: kitchen_hold ? 0 : quantity }));
  await withOperationReason(
    'cancel_item',
    'Cancel hold',
    'Choose why all held items are being cancelled before payment.',
    {},
    reason => revisePlacedOrder(order, lines, reason, 'Held items cancelled.'),
    false,
  );
}
