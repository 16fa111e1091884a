/*
 * Lets the cashier set, change or remove one percentage for the whole ticket. `openManualDiscount`
 * shows the form and connects its fields; on submit `applyDiscount` checks the entry, writes
 * percentage and reason to `state.cartMeta` and refreshes the cart. `discountRefusal` is asked
 * both on opening and on submitting, because the answer can change while the dialog is open. A
 * refusal stops a new discount, but not the removal of one.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { OperationReason } from '../../../shared/records';
import { amountIn, bindFields, decimalInput } from '../../../shared/screen/fields';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { chosenReason, operationReasonsFor, reasonField } from '../../approvals/operation-reasons';
import { bindKeypad, keypad, typeKey } from '../panel/keypad';
import { refreshCart } from '../panel/refresh-cart';
import { refuseWhileSending } from '../ticket-state';
import { cartHasDiscountableItems } from './client-ticket-totals';

const KEYS = ['1', '2', '3', 'back', '4', '5', '6', 'clear', '7', '8', '9', '.', '0'];
/**
 * Complete entries only: '7' and '12.5' pass, '12.' and '100' don't.
 */
const PERCENTAGE = /^\d{1,2}(\.\d{1,2})?$/;
/** What can still become a percentage. */
const TYPED = /^\d{1,2}([.,]\d{0,2})?$/;
/**
 * The pattern alone would let 99.01 to 99.99 through.
 */
const HIGHEST = 99;

/** Why the ticket can't get a discount now. One that it has can still be taken away. */
function discountRefusal(): string {
  // The first obstacle found is the one told: the setting, then the role, then the items. Missing
  // data ends at the setting, so the last check can rely on having it.
  const data = state.posData;
  if (!data?.salesSettings?.rules.discount_all_enabled)
    return 'Enable whole-order discounts in Business Settings → Sales settings first.';
  if (!can('orders', 'update')) return 'Your role cannot give discounts.';
  return cartHasDiscountableItems(data) ? '' : 'All items on this ticket are non-discounted.';
}

/** Gives a percentage off everything on the ticket that may be discounted. */
export async function openManualDiscount(): Promise<void> {
  if (refuseWhileSending()) return;
  const refusal = discountRefusal();
  // With 10 percent on the ticket and the permission gone, the dialog still opens: 0 is accepted
  // there and 15 is refused.
  if (refusal && !Number(state.cartMeta.manual_discount_percent)) {
    toast(tr(refusal), 'error');
    return;
  }
  const reasons = operationReasonsFor('discount');
  modal({
    title: tr('Whole-order discount'),
    subtitle: tr('Applies to discountable items on this ticket. Non-discounted items remain unchanged.'),
    body: discountForm(reasons),
    footer: html`<button type="button" class="button" id="cancel-discount">${tr('Cancel')}</button>
      <button type="submit" form="manual-discount-form" class="button primary">${tr('Apply discount')}</button>`,
  });
  // The dialog has to be shown first, as its fields are looked up in the page.
  const form = $<HTMLFormElement>('#manual-discount-form')!;
  const field = $<HTMLInputElement>('[name="percent"]', form)!;
  // Null when there are no reasons to choose from, since the form then leaves the field out.
  const reason = $<HTMLSelectElement>('[name="reason"]', form);
  bindFields(form);
  // A custom message keeps a field invalid until it is cleared. Without this, a corrected
  // percentage would be refused as well.
  const follow = () => {
    field.setCustomValidity('');
    // Taking a discount away needs no reason.
    if (reason) reason.required = Number(amountIn(field)) > 0;
  };
  // Run once by hand, so that a percentage already on the ticket makes the reason required before
  // anything is typed.
  follow();
  field.addEventListener('input', follow);
  // The keypad gets the looser pattern, or '12.' could never grow into '12.5'.
  bindKeypad($('.ticket-keypad', form)!, key => typeKey(field, key, text => TYPED.test(text)));
  $('#cancel-discount')!.addEventListener('click', () => closeModal());
  form.addEventListener('submit', event => {
    event.preventDefault();
    applyDiscount(form, field, reasons);
  });
  field.focus();
  field.select();
}

function discountForm(reasons: OperationReason[]): Markup {
  const { manual_discount_percent, discount_reason_id } = state.cartMeta;
  const hint = tr('The selected reason is saved with the order audit trail.');
  // `novalidate` keeps the browser from holding back the submit event, so `applyDiscount` can set
  // its own messages before the fields are checked.
  return html`<form id="manual-discount-form" class="ticket-amount-form" novalidate>
    <div>
      <label class="labelled-field">
        <span>${tr('Discount percentage')}</span>
        <span class="field amount-field"><input name="percent" ${raw(decimalInput(manual_discount_percent, 'fraction'))} required data-html-keyboard="off"><b>%</b></span>
        <small>${tr('Enter 0 to remove the whole-order discount.')}</small>
      </label>
      ${raw(reasons.length > 0 && reasonField(reasons, { chosen: discount_reason_id, hint }))}
    </div>
    ${raw(keypad(KEYS, { back: tr('Backspace'), clear: tr('Clear') }))}
  </form>`;
}

function applyDiscount(form: HTMLFormElement, field: HTMLInputElement, reasons: OperationReason[]): void {
  const typed = amountIn(field);
  const percent = Number(typed);
  const refusal = discountRefusal();
  if (!PERCENTAGE.test(typed) || percent > HIGHEST)
    field.setCustomValidity(tr('Enter a discount from 0 to 99 with up to two decimal places.'));
  else if (percent > 0 && refusal) field.setCustomValidity(tr(refusal));
  // Besides the percentage this checks the reason, which is required above 0. Nothing has been
  // written to the ticket yet.
  if (!form.reportValidity()) return;
  // Removing the discount also clears its reason, so none stays behind on a ticket without one.
  const reason = percent > 0 ? chosenReason(form, reasons) : null;
  Object.assign(state.cartMeta, {
    manual_discount_percent: percent,
    discount_reason_id: reason?.id ?? null,
    discount_reason_name: reason?.name ?? '',
  });
  closeModal();
  refreshCart();
  toast(percent > 0 ? 'Whole-order discount applied.' : 'Whole-order discount removed.');
}
