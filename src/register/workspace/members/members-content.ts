/*
 * Draws the members view of the register as markup: the frame with its search, a tile for a
 * member, and the panel with contact, cards, points and coupons. The panel asks for the user's
 * permissions and passes them down, so that its sections leave out the buttons that the user may
 * not use. Nothing is connected here; the buttons carry their ids in data attributes for whoever
 * listens. Choosing the member is the one step that also writes to the shared state, so it has to
 * run before anything that reads the kept choice.
 */
import { Cake, Mail, Phone, Search } from 'lucide';
import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Member, MemberCardAccount } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { phoneForms } from '../../../shared/texts/phone-search';
import { formatDay } from '../../../shared/time/wall-clock';
import { androidPosHost } from '../../../shell/android-host';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { loyalty } from '../../../subsystems';
import { controlIcon } from '../../frame/control-icons';
import { memberPortrait } from './member-portrait';

/** The view without its tiles, which are drawn as they come into sight, and without the member at hand. */
export function cashierMembers(): Markup {
  const search = tr('Search members');
  return html`<div class="side-view members-view">
    <section class="card member-panel"></section>
    <section class="side-board member-board">
      <div class="member-tools">
        <label class="field">${raw(icon(Search))}<input type="search" id="cashier-member-search" placeholder="${tr('Name, phone, or email')}" aria-label="${search}" autocomplete="off"></label>
        ${raw(can('members', 'create') && html`<button type="button" class="button" data-new-resource="members">${raw(controlIcon('member'))}${tr('New member')}</button>`)}
      </div>
      <div class="member-tiles"></div>
    </section>
  </div>`;
}

export function memberTile(member: Member, isSelected: boolean): Markup {
  const { id, name, phone, email } = member;
  // The phone number goes first; a member with neither has no second line.
  const contact = phone || email;
  // A deferred picture has no src until an observer sets it, so where IntersectionObserver is
  // missing it has to load directly or it would stay empty.
  const defer = androidPosHost() && 'IntersectionObserver' in globalThis;
  return html`<button type="button" class="member-tile${isSelected && ' active'}" data-pos-member="${id}" aria-pressed="${String(isSelected)}">
    ${raw(memberPortrait(member, defer))}
    <span data-no-translate><strong>${name}</strong>${raw(!!contact && html`<small>${contact}</small>`)}</span>
  </button>`;
}

/** What a search finds of a member. */
export function memberSearchText({ name, phone, email }: Member): string {
  // The other forms of the phone number let a search find it however it is typed. The spaces keep
  // the end of one text and the start of the next from making a word that neither contains.
  return [name, phone, email, phoneForms(phone)].map(text => text ?? '').join(' ');
}

/** The member at hand, and what can be done for them. */
export function memberPanel(member: Member | undefined): Markup {
  if (!member) return html`<p class="empty quiet">${tr('Select a member')}</p>`;
  const { id, name, phone, email } = member;
  const mayUpdate = can('members', 'update');
  // What the member has given is shown untouched and kept from translation; only the phrase for a
  // missing value goes through tr.
  const contact = (shape: Markup, text: string | null | undefined, none: string) =>
    html`<p>${raw(shape)}${raw(text ? html`<span data-no-translate>${text}</span>` : html`<span>${tr(none)}</span>`)}</p>`;
  // Gives false in place of a button when the user may not update members; pointSection accepts
  // that false and draws it like the button.
  const gift = (mark: Markup, text: string) =>
    mayUpdate && html`<button type="button" class="button" ${raw(mark)}>${tr(text)}</button>`;
  // The birthday is cut to its first ten characters, so '1990-04-12T00:00:00' becomes '1990-04-12'
  // before it is formatted. An empty date_of_birth falls back to dob.
  return html`<header>
      ${raw(memberPortrait(member))}
      <div>
        <h2 data-no-translate>${name}</h2>
        ${raw(contact(icon(Phone), phone, 'No phone'))}
        ${raw(contact(icon(Mail), email, 'No email'))}
        ${raw(contact(icon(Cake), formatDay(String(member.date_of_birth || member.dob || '').slice(0, 10)), 'Birthday not set'))}
      </div>
    </header>
    ${raw(cardSection(member, mayUpdate))}
    ${raw(pointSection(member, gift(html`data-member-gift-points="${id}"`, 'Gift points')))}
    <section class="with-action"><h3>${tr('Coupons')}</h3>${raw(gift(html`data-member-gift-coupons="${id}"`, 'Gift coupons'))}</section>
    <section>
      <h3>${tr('Membership')}</h3>
      <p class="quiet">${tr('Anyone can be a member; cards are optional and may be held together.')}</p>
    </section>`;
}

function cardSection(member: Member, mayUpdate: boolean): Markup {
  const cards = cardsOf(member);
  const mayPay = can('payments', 'create');
  // The same wallet button serves both cases; only its text depends on whether there is a card.
  // Either permission is enough to see it, while topping up a card below needs the one for
  // payments.
  const manage = cards.length ? 'Manage cards & top up' : 'Issue member card';
  return html`<section>
    <h3>${tr('Member cards')} <span class="badge">${number(cards.length)}</span></h3>
    ${raw(cards.map(card => oneCard(member, card, mayPay)))}
    ${raw(!cards.length && html`<p class="quiet">${tr('No card assigned')}</p>`)}
    <p>${tr('Total stored value')}: <strong>${idr(member.stored_value_balance ?? 0)}</strong></p>
    ${raw((mayUpdate || mayPay) && html`<button type="button" class="button" data-member-wallet="${member.id}">${tr(manage)}</button>`)}
  </section>`;
}

function oneCard(member: Member, card: MemberCardAccount, mayPay: boolean): Markup {
  const { id, card_name, card_number, balance, frozen, prepaid_enabled } = card;
  // Any one of three things closes the top-up: an inactive member, a frozen card, or a card that
  // takes no stored value. The button is then still drawn, but disabled.
  const isOut = isOff(member.active) || !!frozen || isOff(prepaid_enabled);
  // Names only what lies with the card, and frozen wins when both apply. For an inactive member
  // the badge stays away, as pointSection says it once for the whole membership.
  const reason = frozen ? 'Frozen' : isOff(prepaid_enabled) && 'Takes no stored value';
  const topUp = html`<button type="button" class="button primary" data-member-topup="${member.id}" data-topup-card="${id}"${isOut && ' disabled'}>${tr('Top up')}</button>`;
  // The name comes after the spread, so that card_name wins over any name that the card itself
  // carries.
  return html`${raw(loyalty.memberCardPreview({ ...card, name: card_name }, card_number))}
    <div class="with-action">
      <p><span data-no-translate>${card_name}</span> · ${tr('Balance')}: <strong class="member-figure">${idr(balance ?? 0)}</strong>${raw(!!reason && html` <span class="badge${frozen && ' warn'}">${tr(reason)}</span>`)}</p>
      ${raw(mayPay && topUp)}
    </div>`;
}

function pointSection(member: Member, gift: Markup | false): Markup {
  // The defaults are worked out from left to right, so available_points can fall back on
  // points_balance. A row with only a balance of 500 gives 500 for both and no second line; 500
  // with 300 available shows both figures.
  const { points_balance = 0, available_points = points_balance, active } = member;
  const elsewhere = available_points !== points_balance;
  return html`<section>
    <div class="with-action">
      <div>
        <h3>${tr('Member points')}</h3>
        <strong class="member-figure">${number(points_balance)}</strong>
        ${raw(elsewhere && html`<p class="quiet">${number(available_points)} ${tr('available at this outlet')}</p>`)}
      </div>
      ${raw(gift)}
    </div>
    ${raw(isOff(active) && html`<p class="quiet">${tr('Inactive membership · balances and history retained')}</p>`)}
  </section>`;
}

/** Older rows have a single card. */
function cardsOf({ member_cards, member_card }: Member): MemberCardAccount[] {
  // An empty list is an answer too: it means no cards, and the single card is read only where the
  // list is null or undefined.
  return member_cards ?? (member_card ? [member_card] : []);
}

/** The chosen member, else the first; the choice is kept. While the ticket's member is looked for, only that one counts. */
export function selectedMember(members: readonly Member[]): Member | undefined {
  // Returns before the kept choice is touched, so whoever was looked at earlier is neither shown
  // as the ticket's member nor forgotten.
  if (state.memberPickerReturn) return rowById(members, state.cartMeta.member_id);
  // Ids are compared as numbers because a row may carry its id as text. With 7 kept and only 2 and
  // 5 in the list, member 2 is returned and kept from then on; an empty list sets the choice to
  // null.
  const member = members.find(({ id }) => Number(id) === state.cashierSelectedMemberId) ?? members[0];
  state.cashierSelectedMemberId = member ? Number(member.id) : null;
  return member;
}
