/*
 * Opens the dialog in which a guest applies for membership: the form is drawn first, then its
 * buttons and its submit are wired to it. Submitting splits what was typed: the chosen card waits
 * in the shared menu state, while the other fields go to sendCode, which asks for the e-mailed
 * code. The card choice is drawn only when the menu lists cards to join with, and both helpers
 * below serve that one select.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { CardOffer } from '../../shared/records';
import { textField } from '../../shared/screen/fields';
import { tr } from '../frame/language';
import { modal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { visit } from '../frame/visit';
import { companyOfPage, continueAsGuest, type ReturnTarget } from './identity-choice';
import { formTexts, sendCode } from './member-login';
import { onActions, onSubmit } from './sheet-actions';

export function memberSignup(returnTo: ReturnTarget = 'menu'): void {
  // Undefined when the page has no guest checkout form; otherwise guests needn't type their name
  // again.
  const typedAtCheckout = document.querySelector<HTMLInputElement>('#guest-checkout [name="guest_name"]')?.value;
  const offers = state.data?.available_member_cards ?? [];
  // The first ten characters of the ISO text are the YYYY-MM-DD that a date input takes as its
  // max.
  const today = new Date().toISOString().slice(0, 10);
  const name = { name: 'name', label: 'Your name', value: typedAtCheckout, required: true };
  const email = { name: 'email', label: 'Email address', required: true };
  const birthday = { name: 'date_of_birth', label: 'Birthday', hint: 'Optional · used for birthday rewards' };
  const phoneField = globalThis.NalvoMemberPhone;
  modal(html`<form class="sheet-body">
    <p class="eyebrow">${companyOfPage()} membership</p>
    <h2>Create membership</h2>
    <p>Anyone can join. A member card is optional.</p>
    ${raw(textField({ ...name, more: html`maxlength="80" autocomplete="name"` }))}
    ${raw(textField({ ...email, more: html`autocomplete="email" inputmode="email"` }, 'email'))}
    ${raw(phoneField?.markup({ id: 'customer-member-phone' }))}
    ${raw(textField({ ...birthday, more: html`max="${today}" autocomplete="bday"` }, 'date'))}
    ${raw(offers.length > 0 && cardChoice(offers))}
    <p class="quiet"><span>Your email is verified with a one-time code. Membership and points stay with this company.</span>
      <a href="/privacy?store=${encodeURIComponent(visit.storePublicId)}" target="_blank" rel="noopener noreferrer">Privacy notice</a></p>
    <div class="sheet-foot two-buttons">
      <button type="button" class="button" data-member="guest">Continue as guest</button>
      <button class="button primary">Create membership</button>
    </div>
  </form>`);
  // Both onActions and onSubmit look up elements inside the dialog, so they must run after modal()
  // has drawn it.
  onActions({ guest: () => continueAsGuest(returnTo) });
  const form = onSubmit((_form, button) => {
    // The card is taken out here, so the request for a code doesn't carry it.
    const { card_type_id, ...typed } = formTexts(form);
    // An option value of "3" becomes 3. The empty option gives 0 and a form without the select
    // gives NaN, and both become null, which also clears an earlier choice.
    state.pendingCardTypeId = Number(card_type_id) || null;
    return sendCode(form, button, { returnTo, mode: 'signup' }, typed);
  });
  phoneField?.mount(form);
}

function cardChoice(offers: readonly CardOffer[]): Markup {
  const rows = offers.map(({ id, name, prepaid_enabled, ...benefit }) => {
    // Parts that are false or empty drop out before joining: "Gold · 10% discount · prepaid
    // wallet", or just the first two without a wallet.
    const parts = [name, cardBenefit(benefit), prepaid_enabled && tr('prepaid wallet')].filter(Boolean);
    return html`<option value="${id}" data-no-translate>${parts.join(' · ')}</option>`;
  });
  return html`<label class="labelled-field"><span>Virtual member card (optional)</span>
    <span class="field"><select name="card_type_id"><option value="">Join without a card</option>${raw(rows)}</select></span>
    <small>You can join now without a card and add one later.</small></label>`;
}

function cardBenefit({
  discount_type,
  discount_percent,
}: Pick<CardOffer, 'discount_type' | 'discount_percent'>): string {
  // The number is already in the text that tr gets, for example "10% discount".
  if (discount_type === 'percentage') return tr(`${discount_percent}% discount`);
  return tr(discount_type === 'member_price' ? 'member pricing' : 'no card discount');
}
