/*
 * Builds the dialog for cancelling an order and reads back what was entered. `cancellationDialog`
 * chooses texts, fields and buttons by whether the order is paid, who is signed in and whether its
 * items can still be edited. `chosenReasons` later reads the form under the same names, which the
 * keys of `Reasons` hold together.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { ReasonCategory } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { operationReasonsFor } from '../../approvals/operation-reasons';
import { placedOrderItemsEditable } from '../bill/editable-items';
import type { CancellationFlow } from './cancellation-flow';
import type { Reasons } from './send-cancellation';

interface Dialog {
  title: string;
  subtitle: string;
  body: Markup;
  footer: Markup;
}

export function cancellationDialog({ order, isPaid, isAdmin }: CancellationFlow): Dialog {
  const editable = placedOrderItemsEditable(order);
  // The submit button stands in the footer, outside the form, and reaches it through its `form`
  // attribute. The id there and on the form must stay the same.
  return {
    title: tr(isPaid ? 'Cancel paid order' : 'Cancel unpaid order'),
    subtitle: `${order.order_number} · ${tr(isAdmin ? 'Admin approval' : 'Admin PIN required')}`,
    body: html`<form id="order-cancellation-form" class="cancellation-form">
      ${raw(editable && html`<p class="note">${tr('Edit quantities or remove individual items without cancelling the entire order.')}</p>`)}
      ${raw(reasonField('operation_reason_id', 'Cancellation category', 'cancel_order'))}
      ${raw(isPaid && reasonField('refund_reason_id', 'Refund reason', 'refund'))}
      <label class="labelled-field">
        <span>${tr('Written reason')} (${tr('Optional')})</span>
        <span class="field"><textarea name="cancellation_reason" rows="3" maxlength="500"></textarea></span>
      </label>
      <p class="quiet">${tr('The order is kept in Cancelled orders. A cancellation ticket is sent to configured kitchen printers.')}</p>
      ${raw(isPaid && html`<p class="note warn">${tr('Completed payments, stock and member balances are reversed. Refund external bank or card payments on the original payment channel separately.')}</p>`)}
    </form>`,
    footer: html`<button type="button" class="button" id="keep-order">${tr('Keep order')}</button>
      ${raw(editable && html`<button type="button" class="button" id="edit-order-items">${tr('Edit / remove items')}</button>`)}
      <button type="submit" form="order-cancellation-form" class="button danger" id="confirm-cancellation">${tr(isPaid ? 'Refund and cancel' : 'Cancel entire order')}</button>`,
  };
}

function reasonField(name: keyof Reasons, label: string, category: ReasonCategory): Markup | undefined {
  const reasons = operationReasonsFor(category);
  // Without reasons to offer, the whole field is left out, and `chosenReasons` then gives null for
  // it.
  if (!reasons.length) return undefined;
  return html`<label class="labelled-field">
    <span>${tr(label)} (${tr('Optional')})</span>
    <span class="field"><select name="${name}">
      <option value="">${tr('Choose a reason')}</option>
      ${raw(reasons.map(({ id, name }) => html`<option value="${id}" data-no-translate>${name}</option>`))}
    </select></span>
  </label>`;
}

export function chosenReasons(form: HTMLFormElement): Reasons {
  const fields = new FormData(form);
  // A missing field and a blank one both give null. ' Meja pindah ' becomes 'Meja pindah'.
  const text = (name: keyof Reasons) => String(fields.get(name) ?? '').trim() || null;
  // The empty option gives null, which `Number` turns into 0 and `||` back into null; '12' gives
  // 12.
  const id = (name: keyof Reasons) => Number(text(name)) || null;
  return {
    cancellation_reason: text('cancellation_reason'),
    operation_reason_id: id('operation_reason_id'),
    refund_reason_id: id('refund_reason_id'),
  };
}
