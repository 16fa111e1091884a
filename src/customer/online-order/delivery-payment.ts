/*
 * Builds the payment part of a delivery order, or a request to sign in when there is no member. A
 * way to pay is offered if the outlet's rules allow it and it can be used: balance needs at least
 * one payable card, and points need rules that let them cover the whole bill. The first way and
 * the first card are preselected.
 */
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import type { PublicMember, PublicMenuReply } from '../../shared/records';
import { selectField } from '../../shared/screen/fields';
import { text } from './online-order-texts';

const METHODS = ['member_card', 'points'];

/** How a member pays for a delivery; somebody else is asked to sign in. */
export function paymentPanel(data: PublicMenuReply, member: PublicMember | null | undefined): Markup {
  if (!member)
    return html`<section class="delivery-payment">
      <p>${text('Delivery requires membership and payment with member balance or points.')}</p>
      <button type="button" class="button primary" data-delivery-sign-in>${text('Sign in for delivery')}</button>
    </section>`;

  // Both methods apply when the rules leave the list out; an empty list is kept and offers
  // nothing.
  const methods: readonly string[] = data.ordering_rules?.delivery?.payment_methods ?? METHODS;
  const cards = methods.includes('member_card') ? payableCards(data) : [];
  // A limit of 50 percent, or a missing one, which becomes NaN, rules points out; 100 lets them
  // in.
  const { redemption_enabled, max_redemption_percent } = data.point_rules ?? {};
  // They must cover the whole bill.
  const takesPoints = methods.includes('points') && !!redemption_enabled && Number(max_redemption_percent) >= 100;
  const ways = [
    ...(cards.length ? [{ value: 'member_card', label: text('Member balance') }] : []),
    ...(takesPoints ? [{ value: 'points', label: `${text('Member points')} (${member.points_balance ?? 0})` }] : []),
  ];
  // Fills the select when no way is left, with an empty value.
  const none = { value: '', label: text('Choose payment') };
  const way = { name: 'delivery_payment', label: text('Choose payment'), value: ways[0]?.value ?? '', required: true };
  const card = { name: 'member_card_account_id', label: text('Choose member card'), value: cards[0]?.id ?? '' };
  const choices = cards.map(({ id, card_name, balance }) => ({
    value: id,
    label: `${card_name} · ${idr(balance)}`,
    isName: true,
  }));
  return html`<section class="delivery-payment">
    <h3>${text('Choose payment')}</h3>
    <p>${text('Payment is charged when the cashier accepts your order.')}</p>
    ${raw(selectField(way, ways.length ? ways : [none]))}
    ${raw(cards.length > 0 && selectField(card, choices))}
    ${raw(!takesPoints && html`<p class="note">${text('Full payment with points is unavailable under this outlet’s point rules.')}</p>`)}
  </section>`;
}

/**
 * A card has to pass all four tests. Its balance is not looked at, so a card holding 0 is still
 * offered.
 */
function payableCards({ member_cards = [] }: PublicMenuReply): NonNullable<PublicMenuReply['member_cards']> {
  return member_cards.filter(
    ({ active, eligible, prepaid_enabled, frozen }) => active && eligible && prepaid_enabled && !frozen,
  );
}
