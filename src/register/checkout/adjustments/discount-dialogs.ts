/*
 * Asks for a percentage off the whole bill or off chosen lines, together with a reason, and sends
 * it through applyCheckoutAdjustment. Both entries prefer the checkout's own discount panel and
 * fall back to a dialog here. The two dialogs share the percentage field and the function that
 * reads it. Only the whole-bill entry depends on a sales setting.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Order, OrderLine, SalesSettings } from '../../../shared/records';
import { amountIn, decimalInput, fieldIn } from '../../../shared/screen/fields';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { placedLineName } from '../../ticket/placed-line-name';
import { labelled } from '../payment/payment-form';
import { adjustmentDialog, checkoutReasonSelect, chosenReasonId } from './adjustment-dialog';
import { applyCheckoutAdjustment } from './apply-adjustment';
import { checkoutReferenceContext } from './bill-context';

/** Lowers the price of the whole bill, where the outlet allows it. */
export function openCheckoutWholeDiscount(
  order: Order,
  settings: SalesSettings | null | undefined = state.posData?.salesSettings,
): void {
  // Settings that aren't loaded refuse just like a rule that is switched off. The default
  // parameter steps in for undefined only, so a caller that passes null gets the refusal even when
  // posData has settings.
  if (!settings?.rules.discount_all_enabled) {
    toast(tr('Enable whole-order discounts in Business Settings → Sales settings first.'), 'error');
    return;
  }
  const layout = globalThis.NalvoCheckoutReference;
  if (layout) layout.discount(checkoutReferenceContext(order));
  else askWholeDiscount(order);
}

function askWholeDiscount(order: Order): void {
  // Opens with the percentage that the bill already has, so confirming without a change sends the
  // same value again; a bill without one starts at 0.
  adjustmentDialog(order, {
    title: 'Diskon Semua',
    subtitle: 'Apply one percentage to every discountable item on this bill.',
    body: html`${raw(percentField(order.manual_discount_percent ?? 0))}${raw(checkoutReasonSelect('discount'))}
      <p class="note">${tr('Items marked Non-discounted are excluded for every reason, including manual and member discounts.')}</p>`,
    confirm: 'Apply discount',
    onConfirm(form) {
      const change = { percent: percentOf(form), operation_reason_id: chosenReasonId(form) };
      return applyCheckoutAdjustment(
        order,
        { action: 'manual_discount', ...change },
        tr('Whole-bill discount updated.'),
      );
    },
  });
}

/** Lowers the price of some lines. */
export function openCheckoutLineDiscount(order: Order): void {
  const layout = globalThis.NalvoCheckoutReference;
  // The second argument is what tells the panel to discount lines; the whole-bill entry calls the
  // same method without it.
  if (layout) layout.discount(checkoutReferenceContext(order), true);
  else askLineDiscount(order);
}

/**
 * The percentage starts at 10 whatever the lines have now, since one field serves lines that may
 * differ; each row shows its own current percentage instead.
 */
function askLineDiscount(order: Order): void {
  adjustmentDialog(order, {
    title: 'Diskon Sebagian',
    subtitle: 'Choose individual items and apply a percentage only to those lines.',
    body: html`${raw(percentField(10))}
      <div class="choice-list">${raw(order.lines.map(discountLine))}</div>${raw(checkoutReasonSelect('discount'))}`,
    confirm: 'Apply to selected',
    onConfirm(form) {
      const percent = percentOf(form);
      const lines = new FormData(form).getAll('line').map(id => ({ id: Number(id), percent }));
      // An empty choice ends here with a toast, before any request is made.
      if (!lines.length) return toast(tr('Choose at least one item.'), 'error');
      const change = { lines, operation_reason_id: chosenReasonId(form) };
      return applyCheckoutAdjustment(
        order,
        { action: 'line_discount', ...change },
        tr('Selected item discounts updated.'),
      );
    },
  });
}

function discountLine(line: OrderLine): Markup {
  const { id, is_non_discounted: isProtected, manual_discount_percent: percent = 0, line_total } = line;
  // This local state is the text of the row and hides the imported register state inside this
  // function.
  const state = isProtected ? tr('Non-discounted · protected') : `${percent}${tr('% current item discount')}`;
  // The double negation makes a missing flag a plain false, so that only a protected line gets the
  // disabled attribute.
  return html`<label class="choice"><input type="checkbox" name="line" value="${id}"${raw(!!isProtected && html` disabled`)}>
    <span>${raw(placedLineName(line))}<small>${state}</small><strong class="figure">${idr(line_total)}</strong></span></label>`;
}

function percentField(value: number): Markup {
  return labelled(
    'Discount percentage',
    html`<input ${raw(decimalInput(value, 'fraction'))} name="percent" min="0" max="99" step="0.01" required>`,
  );
}

/**
 * Relies on the input name that percentField gives, so both dialogs must build their field with
 * it.
 */
function percentOf(form: HTMLFormElement): number {
  return Number(amountIn(fieldIn(form, 'percent')));
}
