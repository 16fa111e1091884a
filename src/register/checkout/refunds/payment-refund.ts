/*
 * Refunds one payment of an order. A list of orders and an open payment are the two ways in; both
 * end in the same dialog, whose submit sends the refund, and a flag tells whether the cashier goes
 * back to the payment afterwards. Replies can come late, so after a wait the code asks whether the
 * same screen or form is still there before it opens or redraws anything. When the refund has gone
 * through, later failures are reported on their own and don't undo it.
 */
import { html, raw } from '../../../shared/page/html';
import type { Order, Payment } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { closeModal, modal, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { onBill, sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { offline, orders } from '../../../subsystems';
import { ensureOperationReasons } from '../../approvals/operation-reasons';
import { replaceBill, showBill } from '../../ticket/open-bill';
import { drawSaved } from '../../views/render-pos';
import { checkoutReasonSelect, chosenReasonId } from '../adjustments/adjustment-dialog';
import { reopenPayment } from '../payment/open-payment';
import { labelled, option } from '../payment/payment-form';
import { leaveOldPayment } from '../payment/unheard-payments';

/** Gives back what was paid for an order in a list. */
export async function refundOrderPayment(orderId: number, button: HTMLButtonElement): Promise<void> {
  if (button.disabled || state.offlineMode.active || !can('payments', 'update')) return;
  button.disabled = true;
  // Taken before the requests go out, so that it can tell after them whether this dialog is still
  // wanted. The order may arrive when the cashier has already opened something else.
  const isAwaited = noteOpening();
  try {
    // The dialog builds its choice of reasons without waiting, so the reasons are loaded along
    // with the order. If either request fails, no dialog opens and the message is shown.
    const [{ data: order }] = await Promise.all([
      api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${orderId}`),
      ensureOperationReasons(),
    ]);
    if (isAwaited() && !order.offline_pending && order.status !== 'cancelled') openPaymentRefund(order);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    // Runs on success, on failure and when no dialog was opened, so the button in the list can't
    // stay dead.
    button.disabled = false;
  }
}

/** Gives back what was paid for the bill in the payment. What this register has just taken is named by the service first. */
export async function refundFromPayment(order: Order): Promise<void> {
  // A payment that the service hasn't named yet has no id above 0, and the refund address needs
  // one. A bill without payments passes too, and openPaymentRefund then says that there is nothing
  // to refund.
  const isSent = ({ payments }: Order) => payments.every(({ id }) => id > 0);
  const sameScreen = noteScreen();
  // The form must also belong to this order: the screen may be the same while the payment of
  // another bill has taken its place.
  const isOpen = () => sameScreen() && $('#payment-form')?.dataset['order'] === String(order.id);
  try {
    const bill = isSent(order) ? order : (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${order.id}`)).data;
    if (!isOpen()) return;
    // Asked again of the fetched bill, which can still hold a payment without a proper id. Then no
    // dialog opens; the saved work is set going without waiting for it, and the cashier is told to
    // try later.
    if (isSent(bill)) {
      openPaymentRefund(bill, true);
      return;
    }
    // After failures it would wait for minutes.
    void offline.resumeSavedPosWork({ wake: true });
    toast(tr('This order is still syncing. Try again once it has synced.'), 'error');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** Asks which payment of a bill to give back, and why; `returns` to the payment of the reopened bill. */
export function openPaymentRefund(order: Order, returns = false): void {
  // Payments with another status, such as those already refunded, aren't offered, so a bill paid
  // in two parts can be given back one part at a time.
  const payments = order.payments.filter(({ status }) => status === 'paid');
  if (!payments.length) {
    toast(tr('There is no completed payment to refund.'), 'error');
    return;
  }
  const reference = html`<input name="reference" maxlength="120" placeholder="${tr('Optional reference or note')}" autocomplete="off">`;
  modal({
    title: tr('Refund payment'),
    ...(returns && { back: () => reopenPayment(order) }),
    subtitle: `${order.order_number} · ${tr('this reopens the outstanding balance')}`,
    body: html`<form id="refund-form" class="checkout-dialog">
      ${raw(labelled('Payment', html`<select name="payment" required>${raw(payments.map(paymentChoice))}</select>`))}
      ${raw(checkoutReasonSelect('refund', 'Refund reason'))}
      ${raw(labelled('Refund note', reference))}
      <p class="note">${tr('The original payment stays in the audit trail as refunded. Stored value, points, inventory, and the bill balance are reversed safely.')}</p>
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-refund">${tr('Cancel')}</button>
      <button type="submit" form="refund-form" class="button danger" id="confirm-refund">${tr('Refund selected payment')}</button>`,
  });
  // Has to do the same as the dialog's way back: with `returns` the payment comes up again,
  // otherwise the dialog just closes.
  $('#cancel-refund')!.addEventListener('click', () => (returns ? void reopenPayment(order) : closeModal()));
  const form = $<HTMLFormElement>('#refund-form')!;
  form.addEventListener('submit', event => {
    event.preventDefault();
    void refund(form, order, returns);
  });
}

/**
 * Adds the money and the points of a payment: 40,000 in money and 10,000 in points read as 50,000.
 * Number() keeps amounts that come as text from being joined instead of added, and empty parts are
 * dropped so that no stray dot is left between them.
 */
function paymentChoice(payment: Payment) {
  const { id, amount, points_amount } = payment;
  const total = Number(amount) + Number(points_amount ?? 0);
  const parts = [orders.paymentDescription(payment), idr(total), orders.moneyAndPoints(payment)];
  return option(id, parts.filter(Boolean).join(' · '));
}

async function refund(form: HTMLFormElement, bill: Order, returns: boolean): Promise<void> {
  const button = $<HTMLButtonElement>('#confirm-refund')!;
  // A second submit while the first is under way stops here, so one press can't send two refunds.
  // The button comes back after a failure alone.
  if (button.disabled) return;
  button.disabled = true;
  const fields = new FormData(form);
  const sameScreen = noteScreen();
  let order: Order;
  try {
    const id = fields.get('payment');
    const url = `/api/payments/${id}/refund`;
    const body: SentTo<'POST /api/payments/{id}/refund'> = {
      operation_reason_id: chosenReasonId(form),
      reference: fields.get('reference') as string,
    };
    // Recognises the refund by the state of the bill: the chosen payment is there and reads
    // refunded. The result has the shape of the reply's data, so the destructuring below takes the
    // order from either; null means that it isn't there yet.
    const arrived = onBill(bill.id, now => {
      const isRefunded = now.payments.some(payment => sameId(payment.id, id) && payment.status === 'refunded');
      return isRefunded ? { order: now } : null;
    });
    const request = { method: 'POST', body: JSON.stringify(body), arrived };
    ({ order } = (await sendChange<ReplyTo<'POST /api/payments/{id}/refund'>>(url, request)).data);
  } catch (failure) {
    button.disabled = false;
    toast((failure as Error).message, 'error');
    return;
  }
  beginCacheGeneration();
  const text = tr('Payment refunded and bill reopened.');
  // Whoever has gone on to the next guest reads which bill it was.
  if (!form.isConnected || !sameScreen()) {
    replaceBill(order);
    toast(`${order.order_number}: ${text}`);
    // Its own payment may be open again, as it was before.
    void leaveOldPayment(order);
    return;
  }
  toast(text);
  showBill(order);
  if (returns) await reopenPayment(order);
  else await showRefunded(order);
}

/** The money is back, whatever fails from here on. */
async function showRefunded({ id }: Order): Promise<void> {
  // Closed before the order is fetched, so a failure to show it can't leave a form open from which
  // the refund could be sent again.
  closeModal();
  try {
    await orders.viewOrder(id);
    if (state.route === 'pos') await drawSaved();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
