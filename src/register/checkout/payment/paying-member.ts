/*
 * Keeps the dialog's payer in step with the member and card chosen in the form. A change of member
 * builds a new payer from the wallets already read, then redraws the cards, limits the points and
 * shows what that member can pay with. A change of card alone replaces only the card on the same
 * payer, and the amount where a member card pays.
 */
import { field, setAmount } from '../../../shared/checkout/payment-form';
import { draw, html, raw } from '../../../shared/page/html';
import { $ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { showPart } from './method-selection';
import { payerOf, pointsOf } from './payer';
import type { PaymentDialog } from './payment-dialog';
import { cardChoices } from './payment-form';

/** Takes over who pays from the form, with what that member can pay with. */
export function syncPaymentMember(dialog: PaymentDialog): void {
  const { form, payer: before, method } = dialog;
  // The choice without a member becomes 0 and then null, which stands for a walk-in.
  const id = Number(field(form, 'member_id')!.value) || null;
  const cards = field(form, 'member_card_account_id')!;
  const chosen = cards.value;
  const payer = payerOf(dialog, id);
  // The card chosen before stays if it can still pay; otherwise the first payable one is taken.
  payer.card = payer.payable.find(card => String(card.id) === chosen) ?? payer.card;
  dialog.payer = payer;
  draw(cards, html`${raw(cardChoices(payer.payable))}`);
  if (payer.card) cards.value = String(payer.card.id);

  const points = field(form, 'points_used')!;
  // Points typed for one member must not be taken from another.
  if (id !== before.id) points.value = '0';
  points.max = String(payer.points);
  points.disabled = !id || method?.type === 'free';

  const ownPanels = !globalThis.NalvoCheckoutTender;
  draw($('[data-payment-part="balances"]', form)!, balances(dialog));
  showPart(form, 'balances', ownPanels && payer.cards.length > 0);
  showPart(form, 'card', ownPanels && payer.payable.length > 0);
  showPart(form, 'points', ownPanels && !!id);
  showPart(form, 'payer', ownPanels);
  showPart(form, 'note', ownPanels);
  showPart(form, 'split-note', ownPanels);
  const tile = $<HTMLButtonElement>('[data-payment-action="points"]', form)!;
  tile.hidden = !id;
  tile.disabled = !canPayPoints(dialog);
}

function canPayPoints({ canReadMembers, wallets, methods }: PaymentDialog): boolean {
  // One member of the bill with points is enough, whoever pays now.
  const somebodyHasPoints = [...wallets.values()].some(wallet => pointsOf(wallet) > 0);
  return canReadMembers && somebodyHasPoints && methods.some(({ type }) => type === 'points');
}

function balances({ payer: { cards, points } }: PaymentDialog) {
  const card = ({ card_name, card_number, balance }: (typeof cards)[number]) =>
    html`<li><span data-no-translate>${[card_name, card_number].join(' · ')}</span><strong>${idr(balance)}</strong></li>`;
  return html`<p>${cards.length} ${tr('member cards')} · ${number(points)} ${tr('points available')}</p><ul>${raw(cards.map(card))}</ul>`;
}

/** Another card pays. */
export function chargeCard(dialog: PaymentDialog): void {
  const { form, payer, method, due } = dialog;
  const { value } = field(form, 'member_card_account_id')!;
  payer.card = payer.payable.find(({ id }) => String(id) === value) ?? payer.payable[0];
  // With 36000 due and 20000 on the new card, the amount becomes 20000.
  if (method?.type === 'member_card') setAmount(form, Math.min(due, Number(payer.card?.balance ?? 0)));
}
