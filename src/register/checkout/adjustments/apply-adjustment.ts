import type { CheckoutAdjustment, Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteScreen } from '../../../shell/late-replies';
import { onBill, sendBillChange } from '../../../shell/request/send-change';
import { orders } from '../../../subsystems';
import { deliveredCopy, showBill } from '../../ticket/open-bill';
import { billAfterConflict, takeNewerBill, whyNewer } from '../../workspace/bill/current-bill';
import { reopenPayment } from '../payment/open-payment';
import { priceAtService } from './price-at-service';

/**
 * Makes one change of a bill before its first payment, and shows the payment of the changed bill. A failure is told
 * here; who shows it as well gets it with `failsAgain`. What `done` says may depend on what became of the bill.
 */
export async function applyCheckoutAdjustment(
  order: Order,
  change: CheckoutAdjustment & { expected_update_time?: number },
  done: string | ((changed: Order) => string),
  failsAgain = false,
): Promise<Order | undefined> {
  const sameScreen = noteScreen();
  // Whoever didn't wait for the answer may have the next guest's payment before them.
  const isCurrent = () =>
    sameScreen() && ($('#payment-form')?.dataset['order'] ?? String(order.id)) === String(order.id);
  try {
    const { expected_update_time: _expected, ...fields } = change;
    const byService = fields.action !== 'charges';
    const bill =
      fields.action === 'charges'
        ? await changeCharges(order, { ...change, ...fields })
        : await priceAtService(order, fields, isCurrent);
    if (!bill || !isCurrent()) return bill;
    if (change.action === 'member') globalThis.NalvoCheckoutTender?.clearDraft(order);
    showBill(bill);
    orders.invalidatePosTransactionData();
    toast(typeof done === 'string' ? done : done(bill));
    await reopenPayment(bill, { feesCurrent: byService });
    return bill;
  } catch (failure) {
    const { name, message } = failure as Error;
    const now = isCurrent() ? await billAfterConflict(failure, order) : undefined;
    if (now && isCurrent()) return showAsItIs(now, whyNewer(failure));
    if (isCurrent() && name !== 'AbortError') toast(message, 'error');
    if (failsAgain) throw failure;
    return undefined;
  }
}

/** The cashier sees the bill as it is by now first, and may want another change. */
async function showAsItIs(bill: Order, why: string): Promise<undefined> {
  takeNewerBill(bill);
  toast(why, 'notice');
  await reopenPayment(bill);
}

/** A fee and a tip entered by hand are all that a register can add by itself. */
async function changeCharges(order: Order, change: Charges): Promise<Order> {
  const expected = change.expected_update_time && { expected_update_time: deliveredCopy(order).update_time };
  const isDone = ({ manual_fee_total, manual_tip_total }: Order) =>
    Number(manual_fee_total ?? 0) === Number(change.additional_fee) &&
    Number(manual_tip_total ?? 0) === Number(change.tip);
  const arrived = onBill(order.id, now => (isDone(now) ? now : null));
  const request = { method: 'PATCH', body: JSON.stringify({ ...change, ...expected }), arrived };
  const url = `/api/orders/${order.id}/checkout-adjustments`;
  return (await sendBillChange<ReplyTo<'PATCH /api/orders/{id}/checkout-adjustments'>>(order, url, request)).data;
}

type Charges = Extract<CheckoutAdjustment, { action: 'charges' }> & { expected_update_time?: number };
