/*
 * Puts a dialog in place of the payment while an earlier payment of the bill is unresolved, and
 * lets the cashier look the bill up at the service. Each check reads the bill and first offers it
 * to `useConfirmedCloudBill`; if that doesn't settle it and the dialog is still open, the status
 * line tells the balance. The button for taking payment appears once a bill was read and no sent
 * payment may still come. Pressing it clears the pending mark under `key` before the payment opens
 * again.
 */
import { balanceDue } from '../../../shared/money/money';
import { html } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { noteScreen } from '../../../shell/late-replies';
import { languageText, tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { mayStillCome, unheardDeed } from '../../deeds/sent-deeds';
import { reopenPayment } from '../payment/open-payment';
import { readCloudPaymentBill, useConfirmedCloudBill } from './cloud-payment-bill';
import { markCloudPaymentPending } from './cloud-payment-marks';
import { CHECK_STATUS, CHECKING_STATUS, PENDING_ADVICE, PENDING_TITLE } from './guard-texts';

/** Stands in for the payment of a bill whose last payment is unheard. `read` is the bill as the service has it. */
export function showPendingCloudPayment(order: Order, key: string, isCurrent: () => boolean, read?: Order): void {
  if (!isCurrent()) return;
  modal({
    title: languageText(PENDING_TITLE),
    subtitle: order.order_number,
    body: html`<p class="note warn" id="pending-payment-status" data-order="${order.id}" role="status">${adviceOn(read)}</p>`,
    footer: html`<button type="button" class="button" id="close-pending-payment">${tr('Close')}</button>
      <button type="button" class="button" id="take-unpaid" hidden>${tr('Take payment')}</button>
      <button type="button" class="button primary" id="check-payment-status">${languageText(CHECK_STATUS)}</button>`,
  });
  $('#close-pending-payment')!.addEventListener('click', () => closeModal());
  const status = $('#pending-payment-status')!;
  const check = $<HTMLButtonElement>('#check-payment-status')!;
  // The payment that asked has gone: this dialog stands in its place.
  const isHere = noteScreen();
  const isOpen = () => isHere() && check.isConnected;
  check.addEventListener('click', async () => {
    // Disabled for as long as a read runs, so a second click can't start another beside it.
    if (check.disabled || !isOpen()) return;
    check.disabled = true;
    status.textContent = languageText(CHECKING_STATUS);
    const bill = await readCloudPaymentBill(order);
    // The read takes time: the dialog may have closed meanwhile, and then neither its text nor its
    // buttons are touched.
    if (useConfirmedCloudBill(key, bill, isOpen) || !isOpen()) return;
    status.textContent = adviceOn(bill);
    check.disabled = false;
    // A bill that still shows a balance isn't enough: a payment under way could arrive after a
    // second one was taken.
    const sent = unheardDeed('payment', order.id);
    if (bill && !(sent && mayStillCome(sent))) offerPayment(bill, key);
  });
}

/** The bill says what is still due: whoever has looked may take that. */
function offerPayment(bill: Order, key: string): void {
  // Assigning `onclick` replaces the handler of an earlier check, so one press opens one payment,
  // with the bill read last.
  const take = $<HTMLButtonElement>('#take-unpaid')!;
  take.hidden = false;
  take.onclick = () => {
    markCloudPaymentPending(key, false);
    void reopenPayment(bill);
  };
}

function adviceOn(bill: Order | undefined): string {
  const advice = languageText(PENDING_ADVICE);
  if (!bill) return advice;
  return `${advice} ${tr('Balance due')} ${idr(balanceDue(bill))}`;
}
