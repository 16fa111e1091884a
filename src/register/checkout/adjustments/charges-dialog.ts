/*
 * Lets the cashier set the fee and the tip that were entered by hand. A panel from globalThis
 * takes over where one exists for the chosen focus; otherwise a plain dialog asks for both amounts
 * and sends them together through applyCheckoutAdjustment.
 */
import { money } from '../../../shared/money/money';
import { html, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { amountIn, fieldIn, moneyText } from '../../../shared/screen/fields';
import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { tr } from '../../../shell/texts/language';
import { labelled } from '../payment/payment-form';
import { adjustmentDialog } from './adjustment-dialog';
import { applyCheckoutAdjustment } from './apply-adjustment';
import { checkoutReferenceContext } from './bill-context';

/** Changes the bill's fees or its tip. */
export function openCheckoutCharges(order: Order, focus: 'fee' | 'tip' = 'fee'): unknown {
  // Both are looked up at each call, and either may be missing without the other: a tip with only
  // the fee panel present still ends in askCharges.
  const [layout, tips] = [globalThis.NalvoCheckoutReference, globalThis.NalvoCheckoutTip];
  if (focus === 'fee' && layout) return layout.fees(checkoutReferenceContext(order));
  if (focus === 'tip' && tips)
    return tips.open({ ...checkoutReferenceContext(order), allowed: can('orders', 'update') });
  return askCharges(order, focus);
}

function askCharges(order: Order, focus: 'fee' | 'tip'): void {
  const { manual_fee_total = 0, manual_tip_total = 0, cash_change_tip_total, checkout_adjustments } = order;
  // A tip kept from the change isn't entered here: the bill adds it by itself.
  const kept = cash_change_tip_total ?? checkout_adjustments?.cash_change_tip_total ?? 0;
  const amount = (name: string, value: number) =>
    html`<input type="text" inputmode="decimal" autocomplete="off" data-number="money" name="${name}" value="${moneyText(value)}" required>`;
  // The tip field starts without the kept part: a manual_tip_total of 15000 with 5000 kept shows
  // 10000. Should the kept part be larger, the field shows 0 and not a negative amount.
  const form = adjustmentDialog(order, {
    title: focus === 'tip' ? 'Tip' : 'Biaya Tambahan',
    subtitle: 'Set optional fixed amounts for this bill before payment.',
    body: html`${raw(labelled('Additional fee', amount('fee', manual_fee_total)))}
      ${raw(labelled('Tip', amount('tip', money(Math.max(0, manual_tip_total - kept)))))}
      <p class="note">${tr('These amounts are stored separately from configured tax and service fees and are shown on the bill.')}</p>`,
    confirm: 'Update bill',
    onConfirm(form) {
      const typed = (name: string) => Number(amountIn(fieldIn(form, name)));
      // Both amounts go out whichever one had the focus, so the field left alone sends back the
      // value it was filled with.
      const charges = { additional_fee: typed('fee'), tip: typed('tip') };
      return applyCheckoutAdjustment(order, { action: 'charges', ...charges }, tr('Additional fee and tip updated.'));
    },
  });
  // The two values of focus are also the names of the inputs. Renaming an input without the other
  // leaves nothing to find here, and the focus call then throws.
  const field = $<HTMLInputElement>(`[name="${focus}"]`, form)!;
  field.focus();
  field.select();
}
