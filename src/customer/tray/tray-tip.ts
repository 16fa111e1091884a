/*
 * Draws the choice of a tip and applies what the guest picks. The percentage lives in the shared
 * state; a pick is copied from there to the buttons and the form's `tip_percent` field without
 * drawing the panel again, and the total is updated last, when all of them agree.
 */
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import { state } from '../frame/menu-state';
import { offeredTips } from './checkout-rules';
import { checkoutField, checkoutTip, updateCheckoutTotal } from './checkout-total';

/** Asks for a tip, where the outlet takes one. */
export function customerTipPanel(subtotal: number): Markup | false {
  const tips = offeredTips(state.data!);
  // Must come before the early return: a 10 chosen earlier falls to 0 if the outlet now offers
  // only 5 and 15, or no tips at all.
  if (!tips.includes(state.tipPercent)) state.tipPercent = 0;
  if (!tips.length) return false;
  const buttons = [0, ...tips].map(
    tip =>
      html`<button type="button" class="button" data-tip-percent="${tip}" aria-pressed="${String(tip === state.tipPercent)}">${tip ? `${tip}%` : 'No tip'}</button>`,
  );
  return html`<section>
    <p class="eyebrow">Optional tip</p><h3>Add a tip for the team?</h3><p class="quiet">No tip is always okay</p>
    <div class="tip-choices" role="group" aria-label="Choose a tip">${raw(buttons)}</div>
    <p class="quiet">The tip is calculated from your items and added to the amount due at the cashier.</p>
    <dl class="sums"><div><dt>Tip</dt><dd data-tip-total>${idr(checkoutTip(subtotal))}</dd></div></dl>
  </section>`;
}

export function selectCustomerTip(percentage: string): void {
  // Text that isn't a number, or is empty, counts as no tip.
  state.tipPercent = Number(percentage) || 0;
  for (const button of document.querySelectorAll<HTMLElement>('#guest-modal [data-tip-percent]'))
    button.setAttribute('aria-pressed', String(Number(button.dataset['tipPercent']) === state.tipPercent));
  const field = checkoutField('tip_percent');
  if (field) field.value = String(state.tipPercent);
  updateCheckoutTotal();
}
