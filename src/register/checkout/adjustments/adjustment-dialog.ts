/*
 * Builds the common frame of the dialogs that change a bill: a form with the caller's fields, a
 * way back to the payment and a button that hands the form over. The reason field is made here and
 * read back here, so both sides agree on its name and on what no reason means.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Order, ReasonCategory } from '../../../shared/records';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';
import { operationReasonsFor } from '../../approvals/operation-reasons';
import { reopenPayment } from '../payment/open-payment';
import { labelled, option } from '../payment/payment-form';

interface AdjustmentDialog {
  title: string;
  subtitle: string;
  /** The fields, in a form. */
  body: Markup;
  confirm: string;
  danger?: boolean;
  /** Gets the form once it is complete. */
  onConfirm: (form: HTMLFormElement) => unknown;
}

/** Asks for one change of a bill, in place of its payment. "Back" leads there again. */
export function adjustmentDialog(order: Order, dialog: AdjustmentDialog): HTMLFormElement {
  const { title, subtitle, body, confirm, danger, onConfirm } = dialog;
  const back = () => reopenPayment(order);
  modal({
    title: tr(title),
    subtitle: tr(subtitle),
    back,
    body: html`<form id="adjustment-form" class="checkout-dialog">${raw(body)}</form>`,
    footer: html`<button type="button" class="button" id="back-to-payment">${tr('Back')}</button>
      <button type="submit" form="adjustment-form" class="button ${danger ? 'danger' : 'primary'}">${tr(confirm)}</button>`,
  });
  const form = $<HTMLFormElement>('#adjustment-form')!;
  $('#back-to-payment')!.addEventListener('click', () => void back());
  // The button stands in the footer, outside the form, and belongs to it by its form attribute; a
  // search within the form would miss it.
  const submit = $<HTMLButtonElement>('#modal-root [type="submit"]')!;
  form.addEventListener('submit', event => {
    event.preventDefault();
    // A submit event that arrives while the button is off is dropped. The async wrapper turns an
    // error thrown by the callback into a rejected promise.
    if (!submit.disabled) void withButtonOff(submit, async () => onConfirm(form));
  });
  return form;
}

/** Asks why, where the outlet has reasons. */
export function checkoutReasonSelect(category: ReasonCategory, label = 'Reason'): Markup | null {
  const reasons = operationReasonsFor(category);
  if (!reasons.length) return null;
  const choices = reasons.map(({ id, name }) => option(id, name));
  return labelled(
    label,
    html`<select name="operation_reason_id" required><option value="">${tr('Choose a reason')}</option>${raw(choices)}</select>`,
  );
}

/**
 * Null both where the form has no such field, since the outlet has no reasons, and where the empty
 * choice is still selected: either way the number is 0.
 */
export function chosenReasonId(form: HTMLFormElement): number | null {
  return Number(new FormData(form).get('operation_reason_id')) || null;
}
