/*
 * Asks for a discount in one overlay that has two forms: one number for the whole bill, or one
 * percentage for the lines that are ticked. Drawing comes first, then `wireNumber` takes over the
 * number field and, for lines, the "Select All" box is tied to the others. On submit the number
 * and the ticked lines are checked; a problem is shown in the form, and otherwise one adjustment
 * goes to `save`. The ticked lines are kept nowhere but in the checkboxes themselves.
 */
import { lineDetails } from '../../../shared/catalog/item-names';
import { amountField } from '../../../shared/checkout/amount-field';
import { html, type Markup, raw } from '../../../shared/page/html';
import { countOf } from '../../../shared/quantity';
import type { CheckoutAdjustment, OrderLine } from '../../../shared/records';
import type { CheckoutReferenceContext } from './checkout-context';
import { isInRange, type NumberEntry, wireNumber } from './number-entry';
import { error, type OverlayHandle, overlay, save } from './overlay';

const PROTECTED = 'Non-discounted items are always protected.';
/**
 * This untranslated name is what gets stored. The field shows its translation, and `wholeDiscount`
 * turns that back on submit.
 */
const USUAL_NAME = 'Discount all';

/** Lets the cashier discount the whole bill, or lines of it. */
export function discount(context: CheckoutReferenceContext, partial = false): OverlayHandle {
  const { tr, order } = context;
  const { whole_discount_fixed: fixed, whole_discount_name: name } = order.checkout_adjustments ?? {};
  const nameField = html`<label class="labelled-field"><span>${tr('Name')}</span><span class="field">
    <input name="name" maxlength="80" value="${!name || name === USUAL_NAME ? tr(USUAL_NAME) : name}" data-no-translate></span></label>`;
  // A discount already on the bill is filled in, the fixed amount before the percentage. A
  // percentage of 0 leaves the field empty.
  const current = fixed ? ({ mode: 'fixed', value: fixed } as const) : { value: order.manual_discount_percent || '' };
  const handle = overlay(context, {
    title: partial ? 'Partial discount' : 'Discount all',
    kind: partial ? 'partial' : 'whole',
    formClass: 'discount-number',
    left: partial ? lineChoice(context) : null,
    body: html`${raw(!partial && nameField)}
      ${raw(amountField(tr, partial ? { switchable: false } : current))}
      <label class="tick" title="${tr(PROTECTED)}"><input type="checkbox" disabled><span>${tr('Add discount on non-discounted items')}</span></label>
      <p class="quiet">${tr(PROTECTED)}</p>
      ${raw(reasonChoice(context))}`,
  });
  const { root, form } = handle;
  // Reads the starting unit and value from the drawn form, so it has to come after `overlay`.
  const number = wireNumber(form);
  if (partial) followSelectAll(root);

  form.addEventListener('submit', event => {
    event.preventDefault();
    const lines = chosenLines(root);
    // For a percentage 0 to 100 passes, so 100.5 is refused; as a fixed amount the same number
    // would do.
    if (!isInRange(number)) error(form, tr('Enter a valid discount.'));
    else if (partial && !lines.length) error(form, tr('Choose at least one item.'));
    else void save(context, handle, partial ? lineDiscount(form, number, lines) : wholeDiscount(form, number, tr));
  });
  return handle;
}

/**
 * `percent` repeats the value for a percentage and is 0 for a fixed amount: 15% sends 15 and 15,
 * while 5000 fixed sends `percent: 0, value: 5000`.
 */
function wholeDiscount(
  form: HTMLFormElement,
  { mode, value }: NumberEntry,
  tr: CheckoutReferenceContext['tr'],
): CheckoutAdjustment {
  const name = form.querySelector<HTMLInputElement>('[name="name"]')!.value.trim();
  return {
    action: 'manual_discount',
    // The bill is read in other languages too.
    name: name === tr(USUAL_NAME) ? USUAL_NAME : name,
    calculation: mode,
    percent: mode === 'percentage' ? value : 0,
    value,
    ...givenReason(form),
  };
}

/**
 * The unit isn't looked at, because the panel for lines is drawn without a switch. Every chosen
 * line gets the same percentage.
 */
function lineDiscount(form: HTMLFormElement, { value }: NumberEntry, lines: number[]): CheckoutAdjustment {
  return { action: 'line_discount', lines: lines.map(id => ({ id, percent: value })), ...givenReason(form) };
}

function givenReason(form: HTMLFormElement) {
  const reason = form.querySelector<HTMLSelectElement>('[name="reason"]')?.value;
  // Without reasons to choose from there is no select; the missing value becomes NaN and is sent
  // as null, as is an empty choice.
  return { include_non_discounted: false, operation_reason_id: Number(reason) || null } as const;
}

function lineChoice({ order, tr, number = String, lineName }: CheckoutReferenceContext): Markup {
  const row = (line: OrderLine) => {
    // A disabled box can't be ticked by hand, and `followSelectAll` leaves it out as well, so a
    // protected line doesn't reach the adjustment.
    const locked = !!line.is_non_discounted && html` disabled`;
    return html`<li><label class="tick"><input type="checkbox" value="${line.id}" data-discount-line${raw(locked)}>
      <span data-no-translate>${raw(lineName?.(line) ?? html`<strong>${line.item_name}</strong>`)}<small>${lineDetails(line)}</small></span></label>
      <span class="figure">${number(countOf(line))}</span></li>`;
  };
  return html`<header><h3>${tr('Item')}</h3>
      <label class="tick"><input type="checkbox" data-discount-all><span>${tr('Select All')}</span></label></header>
    <ul class="discount-lines">${raw(order.lines.map(row))}</ul>`;
}

function reasonChoice({ reasons, tr }: CheckoutReferenceContext): Markup | false {
  const options = reasons.map(({ id, name }) => html`<option value="${id}" data-no-translate>${name}</option>`);
  return (
    reasons.length > 0 &&
    html`<label class="labelled-field"><span>${tr('Reason')}</span><span class="field">
      <select name="reason" required><option value="">${tr('Choose a reason')}</option>${raw(options)}</select></span></label>`
  );
}

/**
 * Handles both directions in one listener: the main box is copied to the lines first, and its own
 * state is then derived from them. With two selectable lines, one ticked makes it indeterminate
 * and two make it checked. Testing for more than 0 keeps it unticked when no line can be selected,
 * where 0 would equal 0.
 */
function followSelectAll(root: Element): void {
  const all = root.querySelector<HTMLInputElement>('[data-discount-all]')!;
  const boxes = [...root.querySelectorAll<HTMLInputElement>('[data-discount-line]:not(:disabled)')];
  root.addEventListener('change', event => {
    if (event.target === all) for (const box of boxes) box.checked = all.checked;
    const chosen = boxes.filter(box => box.checked).length;
    all.checked = chosen > 0 && chosen === boxes.length;
    all.indeterminate = chosen > 0 && chosen < boxes.length;
  });
}

function chosenLines(root: Element): number[] {
  const boxes = root.querySelectorAll<HTMLInputElement>('[data-discount-line]:checked');
  return [...boxes].map(({ value }) => Number(value));
}
