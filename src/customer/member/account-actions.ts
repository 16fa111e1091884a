/*
 * Builds the dialog in which a member sees their cards and coupons, takes further ones, switches
 * to a work account or signs out. The markup comes from state.data as it is when the dialog opens,
 * through one helper per section; a helper with nothing to show returns false. Buttons carry a
 * data-member name, which onActions ties to a handler, and a data-id where the handler has to know
 * which card or coupon is meant. The handlers run through withButtonOff, which reports failures,
 * so they have no error handling of their own.
 */
import { isOff } from '../../shared/flags';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import type { PublicCard, PublicCoupon, PublicMember, PublicMenuReply } from '../../shared/records';
import type { GuestReply } from '../../shared/requests/service/guests';
import { amount, tr } from '../frame/language';
import { modal } from '../frame/menu-dialog';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { storePath, visit } from '../frame/visit';
import { identityChoice, showMemberAccount } from '../parts';
import { takeOffer } from '../shop/store-offers';
import { withButtonOff } from './busy-button';
import { isUsable, publicMemberCard } from './card-face';
import { companyOfPage } from './identity-choice';
import { onActions } from './sheet-actions';
import { signOutMembership } from './sign-out';

/** The member's cards and coupons, and what else there is to take. */
export function showMemberAccountActions(): void {
  // Both are needed: the member may be known while the menu isn't, and the sections below read
  // from the menu.
  const { member, data } = state;
  if (!member || !data) {
    identityChoice('menu');
    return;
  }
  // The single member_card counts only where the reply has no member_cards at all. An empty list
  // stays empty, and then the member's initial stands in for a card.
  const { member_card, member_cards: cards = member_card ? [member_card] : [] } = data;
  // The company's name goes in through a function, because replace would read signs such as $& in
  // a plain string as patterns.
  modal(html`<header class="modal-head">
      <p class="eyebrow" data-no-translate>${tr('{x} member').replace('{x}', () => companyOfPage())}</p>
      <h2 data-no-translate>${member.name}</h2>
      <p>${raw(summaryOf(member, cards))}</p>
    </header>
    <div class="sheet-body account-actions">
      <p class="quiet"><span>Customer view</span> · <span data-no-translate>${companyOfPage()}</span></p>
      ${raw(cards.map(heldCard))}
      ${raw(!cards.length && html`<span class="member-initial" aria-hidden="true" data-no-translate>${member.name.trim().charAt(0).toUpperCase()}</span>`)}
      <dl class="member-details"><div><dt>Email</dt><dd data-no-translate>${member.email || '—'}</dd></div>
        <div><dt>Phone</dt><dd data-no-translate>${member.phone || '—'}</dd></div></dl>
      ${raw(offersMarkup(data))}
      ${raw(missingCoupon(data.coupons ?? []))}
      ${raw(couponsMarkup(data.coupons ?? []))}
      ${raw(workMarkup(data))}
      <div class="sheet-foot"><button type="button" class="button" data-member="sign-out">Sign out</button></div>
    </div>`);
  // Makes the handler for one kind of offer. The label, if given, stands on the button while the
  // request runs. If takeOffer fails, withButtonOff tells so and the step after it is skipped,
  // leaving the dialog open for another try.
  const take = (type: 'card' | 'coupon', label?: string) => (button: HTMLButtonElement) =>
    withButtonOff(
      button,
      async () => {
        await takeOffer(type, button.dataset['id']!);
        // If the dialog was closed during the request, its button is out of the page, and the
        // member isn't pulled away from what they are doing now.
        if (button.isConnected) showMemberAccount();
      },
      label && tr(label),
    );
  onActions({
    'take-card': take('card'),
    'take-coupon': take('coupon', 'Claiming…'),
    // The reply brings the address to go to, and the browser then leaves this page. When the
    // request fails, nothing has changed here.
    work: button =>
      withButtonOff(button, async () => {
        const address = storePath('/members/act-as-work');
        const { work_url } = await request<GuestReply<'POST /members/act-as-work'>>(address, {
          method: 'POST',
          body: '{}',
        });
        location.assign(work_url);
      }),
    'sign-out': button => withButtonOff(button, signOutMembership),
  });
}

/**
 * Only usable cards count towards the level and the money. With a prepaid card holding 50,000, a
 * second card that isn't prepaid and a prepaid one that is inactive, the line tells of 50,000
 * across 1 wallet. A sum of 0 leaves that part out.
 */
function summaryOf(member: PublicMember, cards: readonly PublicCard[]): Markup {
  const usable = cards.filter(isUsable);
  // The first usable card with an active level decides, then the member's own level name. With
  // neither, the word 'Member' is shown, and only that word is left open to translation.
  const level = usable.find(card => card.level?.active)?.level?.name ?? member.level_name;
  const wallets = usable.filter(({ prepaid_enabled }) => prepaid_enabled);
  // A balance that is missing counts as 0, and Number keeps + adding even if a balance arrives as
  // text.
  const stored = wallets.reduce((sum, { balance }) => sum + Number(balance ?? 0), 0);
  return html`<span${!!level && ' data-no-translate'}>${level || 'Member'}</span> · ${amount(member.points_balance ?? 0)} <span>points</span>${raw(
    stored !== 0 && html` · ${idr(stored)} <span>across ${wallets.length} card wallet(s)</span>`,
  )}`;
}

function heldCard(card: PublicCard): Markup {
  // isUsable fails for two reasons only, so a card that isn't switched off must be one that isn't
  // eligible here. A card with both troubles is called inactive. The reason is printed only for
  // cards that can't be used.
  const reason = isOff(card.active) ? 'This card type is inactive.' : 'This card belongs to a different outlet scope.';
  return html`${raw(publicMemberCard(card))}${raw(
    !isUsable(card) &&
      html`<p class="note warn"><b data-no-translate>${card.card_name}</b> <span>benefits are unavailable here.</span> <span>${reason}</span></p>`,
  )}`;
}

function offersMarkup({ available_member_cards: offers = [] }: PublicMenuReply): Markup | false {
  const rows = offers.map(
    offer => html`<button type="button" class="card-offer" data-member="take-card" data-id="${offer.id}">${raw(publicMemberCard(offer))}
      <span class="button"><span>Choose</span> <b data-no-translate>${offer.name}</b></span></button>`,
  );
  // Without offers this is false, so that no heading stands above an empty section.
  return (
    rows.length > 0 &&
    html`<section><h3>Add another optional virtual card</h3><p>Each card keeps its own number, balance, and benefits.</p>${raw(rows)}</section>`
  );
}

/** Its link is sent around before a coupon begins, and stays in chats when it has ended. */
function missingCoupon(coupons: readonly PublicCoupon[]): Markup | false {
  // The code has to match exactly, capitals included. A menu without coupons counts as not having
  // it, and an address without a coupon gives no note.
  const isMissing = !!visit.coupon && !coupons.some(({ code }) => code === visit.coupon);
  return (
    isMissing &&
    html`<p class="note warn"><b data-no-translate>${visit.coupon}</b> <span>This coupon is not available at the moment.</span></p>`
  );
}

function couponsMarkup(coupons: readonly PublicCoupon[]): Markup | false {
  return (
    coupons.length > 0 &&
    html`<section><h3>My coupons</h3><p>Claim an available coupon, then select it when reviewing your order.</p>
      <ul class="coupon-rows">${raw(coupons.map(couponRow))}</ul></section>`
  );
}

/**
 * A description takes the place of the validity, and isn't translated since the outlet's data
 * supplies it. Without one, a claim_valid_days of 7 reads '7 days after claim' if the validity
 * type is after_claim. A max_per_user of 0 or null prints no limit.
 */
function couponRow(coupon: PublicCoupon): Markup {
  const { public_id, code, name, description, validity_type, claim_valid_days, max_per_user } = coupon;
  const validity = validity_type === 'after_claim' ? `${claim_valid_days} days after claim` : 'Fixed validity';
  const terms = description ? html`<span data-no-translate>${description}</span>` : html`<span>${validity}</span>`;
  return html`<li><div><strong>${couponBenefit(coupon)}</strong> <small data-no-translate>${code}</small>
      <b data-no-translate>${name}</b>
      <small>${raw(terms)}${raw(!!max_per_user && html` · <span>${max_per_user} per member</span>`)}</small></div>
    ${raw(couponState(coupon, html`<button type="button" class="button primary" data-member="take-coupon" data-id="${public_id}">Claim</button>`))}</li>`;
}

/**
 * The order matters: a claimed coupon never shows the Claim button, even if can_claim is set.
 * available_now only tells claimed coupons apart; for the others can_claim decides alone.
 */
function couponState({ has_active_claim, available_now, can_claim }: PublicCoupon, claim: Markup): Markup {
  if (has_active_claim && available_now) return html`<span class="badge good">Ready</span>`;
  if (has_active_claim) return html`<span class="badge warn">Outside schedule</span>`;
  return can_claim ? claim : html`<span class="badge">Unavailable</span>`;
}

/**
 * Number drops trailing zeros, so a value of '10.00' reads '10% OFF'. Types other than
 * complimentary and percentage are shown as an amount of money.
 */
export function couponBenefit({ discount_type, value }: Pick<PublicCoupon, 'discount_type' | 'value'>): string {
  if (discount_type === 'complimentary') return 'FREE ITEM';
  return discount_type === 'percentage' ? `${Number(value)}% OFF` : idr(value);
}

/**
 * Any view other than 'cashier' is described as the back office.
 */
function workMarkup({ work_context }: PublicMenuReply): Markup | false {
  return (
    !!work_context &&
    html`<section class="card work-account"><h3>Work account available</h3>
      <p><span data-no-translate>${work_context.company_name}</span> · <span>${work_context.view === 'cashier' ? 'Cashier view' : 'Back-office view'}</span></p>
      <button type="button" class="button" data-member="work">Switch to work view</button></section>`
  );
}
