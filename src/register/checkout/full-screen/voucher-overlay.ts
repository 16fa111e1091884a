/*
 * Draws a bill's vouchers as cards and runs the overlay in which one is chosen, with a quantity,
 * and redeemed. The choice and the quantity live in the closure of the open overlay; clicks change
 * them, and one refresh brings them within limits and paints every control from them. Submitting
 * passes the chosen voucher's code and the quantity to the save step.
 */
import { alertLine } from '../../../shared/checkout/adjust-panel';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { VoucherChoice } from '../../../shared/records';
import type { BillTexts } from './bill-summary';
import type { CheckoutReferenceContext } from './checkout-context';
import { readCheckoutOptions } from './checkout-options';
import { type OverlayHandle, overlay, save } from './overlay';

const MOST = 99;

/**
 * Each card carries its index in the list, which the overlay reads back on a click. The first card
 * is drawn as pressed, in line with the overlay's starting choice of 0.
 */
export function voucherCards(vouchers: readonly VoucherChoice[], { tr, idr, number = String }: BillTexts): Markup {
  const card = ({ name, discount_type, value }: VoucherChoice, index: number) =>
    html`<button type="button" class="voucher${!index && ' active'}" data-voucher="${index}" aria-pressed="${String(!index)}">
      <strong>${discount_type === 'percentage' ? `${number(value)}%` : idr(value)}</strong><small data-no-translate>${name}</small></button>`;
  return vouchers.length
    ? html`${raw(vouchers.map(card))}`
    : html`<p class="empty quiet">${tr('No eligible vouchers.')}</p>`;
}

/** Lets the cashier redeem one of the bill's vouchers, several times where it allows. */
export async function vouchers(context: CheckoutReferenceContext): Promise<OverlayHandle | undefined> {
  const { tr } = context;
  const options = await readCheckoutOptions(context, 'vouchers');
  // Without options no overlay is opened, and the caller gets nothing to hold.
  if (!options) return undefined;
  const choices = options.vouchers!;
  const step = (by: number, label: string, sign: string) =>
    html`<button type="button" data-step="${by}" aria-label="${tr(label)}">${sign}</button>`;
  const handle = overlay(context, {
    title: 'Voucher',
    kind: 'voucher-list',
    body: html`<div class="vouchers">${raw(voucherCards(choices, context))}</div>`,
    bottom: html`${raw(alertLine)}<div class="voucher-foot">
      <span class="stepper" role="group" aria-label="${tr('Quantity')}">${raw(step(-1, 'Decrease quantity', '−'))}<output aria-live="polite">1</output>${raw(step(1, 'Increase quantity', '+'))}</span>
      <button type="submit" class="button strong checkout-adjust-confirm">${tr('Confirm')}</button></div>`,
  });

  const { form } = handle;
  let chosen = 0;
  let quantity = 1;
  // A maximum that is missing, zero or not a number allows 1; 250 is cut to 99.
  const limit = () => Math.min(MOST, Math.max(1, Number(choices[chosen]?.max_quantity) || 1));
  const refresh = () => {
    // Clamped on each refresh because the limit belongs to the chosen voucher: with 5 set,
    // changing to one that allows 2 brings the quantity down to 2.
    quantity = Math.max(1, Math.min(limit(), quantity));
    form.querySelector('output')!.textContent = String(quantity);
    // An empty list disables all three buttons, whatever the second argument says. That is why
    // Confirm can be passed a plain false.
    const disable = (selector: string, disabled: boolean) => {
      form.querySelector<HTMLButtonElement>(selector)!.disabled = disabled || !choices.length;
    };
    disable('[data-step="-1"]', quantity <= 1);
    disable('[data-step="1"]', quantity >= limit());
    disable('[type="submit"]', false);
    for (const card of form.querySelectorAll<HTMLElement>('[data-voucher]')) {
      const isChosen = Number(card.dataset['voucher']) === chosen;
      card.classList.toggle('active', isChosen);
      card.setAttribute('aria-pressed', String(isChosen));
    }
  };
  refresh();
  form.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-voucher], [data-step]');
    // While the overlay is locked, neither the choice nor the quantity can change.
    if (!button || handle.isLocked()) return;
    const { voucher, step } = button.dataset;
    // The index is still a string here, so "0" is truthy and the first card can be chosen again.
    if (voucher) chosen = Number(voucher);
    // A card has no step and adds 0; the refresh then fits the quantity to the new voucher.
    quantity += Number(step ?? 0);
    refresh();
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    const voucher = choices[chosen];
    // With an empty list there is no voucher at index 0, and nothing is sent.
    if (voucher) void save(context, handle, { action: 'voucher', code: voucher.code, quantity });
  });
  return handle;
}
