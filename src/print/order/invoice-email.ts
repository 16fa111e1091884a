/*
 * Lets somebody send the invoice of an order to an e-mail address. A request first passes the
 * check that the service can know the order, then the order is read and, where the sale is made,
 * checked for payment; only then does the form open. Submitting it hands the address to send,
 * which posts it and closes the dialog. Failures along the way are shown as notices, so callers
 * have nothing to catch.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { isPaidOrder } from '../../shared/printing/paid-order';
import type { Order } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { androidPosHost } from '../../shell/android-host';
import { closeModal, modal, noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { offline } from '../../subsystems';
import { currentOrRead } from './current-order';

/** Sends an order's invoice by e-mail. The service does that, so it has to know the order. */
export async function emailOrderInvoice(orderId: number): Promise<void> {
  const order = offline.offlineFindOrder(orderId);
  // An order with offline_pending is refused even when the connection is back, as the service may
  // not have it yet.
  if (state.offlineMode.active || order?.offline_pending)
    toast('Invoice email needs a live connection. The order remains safely stored on this POS.', 'error');
  else await openInvoiceEmail(orderId);
}

/** Asks where to send an order's invoice, and has the service send it. */
export async function openInvoiceEmail(orderId: number): Promise<void> {
  try {
    // Noted before the order is read, so that a slow answer doesn't open the form over something
    // else that was opened meanwhile.
    const stillHere = noteDialog();
    const order = await currentOrRead(orderId);
    if (!stillHere()) return;
    // On the POS route and in the Android host an unpaid order gets no invoice; elsewhere it can
    // be sent before payment.
    const needsPayment = state.route === 'pos' || androidPosHost();
    if (needsPayment && !isPaidOrder(order)) return toast(tr('Complete payment first.'), 'error');
    showForm(order);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

function showForm(order: Order & { member_email?: string | null }): void {
  const memberEmail = order.member_email?.trim() ?? '';
  // The dialog has to be shown first, because the lookups below find its fields and buttons in the
  // page.
  modal({
    title: 'Send invoice by email',
    subtitle: `${order.order_number} · ${idr(order.grand_total)}`,
    body: html`<form id="invoice-email-form" class="invoice-email" novalidate>
      <label class="labelled-field">
        <span>Customer email</span>
        <span class="field"><input type="email" name="email" maxlength="254" required value="${memberEmail}" placeholder="customer@example.com" autocomplete="off"></span>
      </label>
      ${raw(memberEmail ? memberButton(order.member_name, memberEmail) : html`<p class="quiet">This order has no member email. Type the customer’s email address above.</p>`)}
      <p class="quiet">The email contains the same item, payment, and total details as the saved receipt.</p>
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-invoice-email">Cancel</button>
      <button type="submit" class="button primary" id="send-invoice" form="invoice-email-form">Send invoice</button>`,
  });
  const form = $<HTMLFormElement>('#invoice-email-form')!;
  const field = form.elements.namedItem('email') as HTMLInputElement;
  $('#cancel-invoice-email')!.addEventListener('click', () => closeModal());
  // This button is drawn only when the order has a member email, hence the optional call.
  $('#use-member-email')?.addEventListener('click', () => {
    field.value = memberEmail;
    field.focus();
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    // The form has novalidate, so the browser doesn't check it by itself on submit; this call
    // does, and shows what is wrong with the address. The result of send can be dropped, as it
    // reports its own failures.
    if (form.reportValidity()) void send(order.id, field.value.trim());
  });
  field.focus({ preventScroll: true });
  // With the text selected, typing replaces the member's address at once.
  field.select();
}

function memberButton(name: string | undefined, email: string): Markup {
  return html`<button type="button" class="button" id="use-member-email">Use ${name || 'member'} email · ${email}</button>`;
}

/**
 * The button is disabled while the request runs, so that a second click doesn't send the invoice
 * twice. After a failure it can be used again, with the typed address still in place.
 */
async function send(orderId: number, email: string): Promise<void> {
  const button = $<HTMLButtonElement>('#send-invoice')!;
  button.disabled = true;
  button.textContent = 'Sending…';
  try {
    const reply = await api<ReplyTo<'POST /api/orders/{id}/receipt/email'>>(`/api/orders/${orderId}/receipt/email`, {
      method: 'POST',
      body: JSON.stringify({ email }),
    });
    // Somebody may have closed the form while it was sending. The button is then no longer in the
    // page, and closing would hit whatever dialog is open now; the notice is shown all the same.
    if (button.isConnected) closeModal();
    toast(reply.message || `Invoice queued for ${email}.`);
  } catch (failure) {
    button.disabled = false;
    button.textContent = 'Send invoice';
    toast((failure as Error).message, 'error');
  }
}
