/*
 * Shows the first dialog of a top-up and keeps what is chosen there in one Topup object, which the
 * checkout then receives. A card or plan change writes to that object and draws the fields anew
 * from it; typing a custom amount redraws just the summary. Since the object outlives the dialog,
 * coming back from the checkout shows the same card, plan and typed amount.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { fieldIn, moneyField, selectField } from '../../../shared/screen/fields';
import { bindRupiahKeys } from '../../../shared/screen/rupiah-keys';
import {
  chosenPlan,
  isEligible,
  isValidAmount,
  noOrderNote,
  summary,
  type Topup,
  type TopupContext,
  textOf,
  totalsOf,
} from './topup';
import { showCheckout } from './topup-checkout';

/** Asks which card gets how much, and goes on to the payment. */
export function open(context: TopupContext): void {
  const { cards } = context.wallet;
  // A card asked for by id wins even if it can take no top-up, so that submitting can say why.
  // Without an id the first usable card is taken: of cards 1 (prepaid off) and 2 (usable), card 2.
  const card =
    cards.find(({ id }) => id === Number(context.cardId)) ??
    cards.find(({ prepaid_enabled, eligible, active }) => prepaid_enabled && eligible && active) ??
    cards[0];
  if (!card) {
    context.toast(context.tr('No card assigned'), 'error');
    return;
  }
  showEntry({ context, say: textOf(context), card, custom: '', planId: '' });
}

function showEntry(topup: Topup): void {
  const { context, say } = topup;
  const { modal, closeModal, onBack, wallet } = context;
  modal({
    title: say('Top up'),
    subtitle: wallet.member.name,
    subtitleIsName: true,
    body: html`<form id="member-topup-form" class="form topup-entry" novalidate></form>`,
    footer: html`<button type="button" class="button" data-topup-cancel>${say('Cancel')}</button>
      <button type="submit" class="button primary" form="member-topup-form">${say('Continue to checkout')}</button>`,
  });
  const form = document.querySelector<HTMLFormElement>('#member-topup-form')!;
  drawFields(form, topup);
  document
    .querySelector('[data-topup-cancel]')!
    .addEventListener('click', () => void (onBack ? onBack() : closeModal()));
  // The listeners sit on the form itself, so they outlast a redrawing of its fields.
  form.addEventListener('input', ({ target }) => {
    const field = target as HTMLInputElement;
    // With a plan the field shows the plan's price, which must not overwrite the custom amount.
    if (field.name !== 'amount' || topup.planId) return;
    topup.custom = field.value;
    draw(form.querySelector('.topup-summary')!, summary(topup));
  });
  form.addEventListener('change', ({ target }) => {
    const { name, value } = target as HTMLSelectElement;
    if (name !== 'card' && name !== 'plan') return;
    // planId is still the old choice here: leaving the custom amount for a plan saves the typed
    // text, leaving a plan does not save its price.
    if (!topup.planId) topup.custom = fieldIn(form, 'amount').value;
    if (name === 'card') {
      // Plans belong to a card, so a new card starts with the custom amount.
      topup.card = context.wallet.cards.find(({ id }) => String(id) === value)!;
      topup.planId = '';
    } else topup.planId = value;
    drawFields(form, topup);
    // The redrawing took the focus from the changed field.
    fieldIn(form, name).focus({ preventScroll: true });
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    if (!isEligible(topup)) return;
    if (isValidAmount(totalsOf(topup).paid)) showCheckout(topup, () => showEntry(topup));
    else context.toast(say('Enter a valid top-up amount.'), 'error');
  });
}

function drawFields(form: HTMLFormElement, topup: Topup): void {
  draw(form, fields(topup));
  // The typed text goes back as it was, such as 50.000, while a plan's price is already in the
  // drawn field.
  if (!chosenPlan(topup)) fieldIn(form, 'amount').value = topup.custom;
  bindRupiahKeys(form);
}

function fields(topup: Topup): Markup {
  const { context, say, card, planId } = topup;
  const { tr, money, wallet, warning } = context;
  const cards = wallet.cards.map(({ id, card_name, card_number }) => ({
    value: id,
    label: `${card_name} · ${card_number}`,
    isName: true,
  }));
  const plans = (card.plans ?? []).map(({ id, name, pay_amount, credit_amount }) => ({
    value: id,
    label: `${name} · ${money(pay_amount)} → ${money(credit_amount)}`,
    isName: true,
  }));
  // The empty value is the planId of a custom amount.
  const choices = [{ value: '', label: say('Custom amount') }, ...plans];
  const plan = chosenPlan(topup);
  const amount = {
    name: 'amount',
    label: say('Top-up amount'),
    required: true,
    more: html`${raw(!!plan && html`readonly`)}`,
  };
  return html`
    ${raw(!!warning && html`<p class="note warn" role="status">${warning}</p>`)}
    ${raw(selectField({ name: 'card', label: tr('Member card'), value: card.id }, cards))}
    <p class="quiet">${say('Current balance')}: <strong>${money(Number(card.balance || 0))}</strong></p>
    ${raw(plans.length > 0 && selectField({ name: 'plan', label: say('Top-up plan'), value: planId }, choices))}
    ${raw(moneyField({ ...amount, value: plan?.pay_amount ?? '' }))}
    <div class="topup-summary">${raw(summary(topup))}</div>
    ${raw(noOrderNote(say))}`;
}
