/*
 * Builds the markup of a member's wallet: a header with the totals, a panel for each card, earlier
 * profiles, unassigned cards and the form for another card. walletBody puts these together from
 * data that is already loaded; nothing here sends requests or listens to presses. The buttons and
 * the form carry data attributes and ids by which the wallet dialog finds them once they are
 * drawn. Permissions and switched-off states are settled while drawing, so a change in them shows
 * only after the wallet is drawn again.
 */
import { isOff } from '../../shared/flags';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Member, MemberCardAccount, MemberCardType, MemberWallet, WalletTransaction } from '../../shared/records';
import { selectField, textField } from '../../shared/screen/fields';
import { initials } from '../../shared/texts/initials';
import { can } from '../../shell/permissions';
import { tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import { memberCardPreview } from './member-card-face';
import { randomMemberCardNumber } from './member-card-number';

/**
 * What walletBody needs beyond the wallet itself. `points` stands apart from the member's
 * `points_balance`, as the header shows both when they differ.
 */
export interface ShownWallet {
  wallet: MemberWallet;
  /** Usable at this outlet. */
  points: number;
  /** The kinds of cards that the member may still get; null when they couldn't be read. */
  issuable: MemberCardType[] | null;
}

/** How much of a card's activity is shown at once. */
const RECENT = 4;

/**
 * Parts that don't apply come as false or undefined rather than as empty markup. A member without
 * cards gets a note in place of the panels, and can still get the form below it.
 */
export function walletBody({ wallet, points, issuable }: ShownWallet): Markup {
  const { member, cards } = wallet;
  const none = html`<p class="note"><strong>${tr('No member cards')}</strong> ${tr('The membership and its points remain active.')}</p>`;
  return html`<div class="member-wallet-overview">
    ${raw(header(member, cards.length, points))}
    ${raw(isOff(member.active) && html`<p class="note">${tr('Inactive membership · balances and history retained')}</p>`)}
    ${raw(cards.length ? cards.map(card => cardPanel(card, member)) : none)}
    ${raw(profiles(member))}
    ${raw(member.unassigned_legacy_cards?.map(unassignedCard))}
    ${raw(issueForm(member, cards, issuable))}
  </div>`;
}

function header({ name, points_balance = 0 }: Member, cards: number, points: number): Markup {
  // The outlet's points are named only when they differ from the total. With 120 in all and 80
  // here, the line has "120 total points" and "80 available at this outlet"; with 120 and 120 the
  // last part is left out.
  const facts = [
    `${number(cards)} ${tr(cards === 1 ? 'member card' : 'member cards')}`,
    `${number(points_balance)} ${tr('total points')}`,
    ...(points === points_balance ? [] : [`${number(points)} ${tr('available at this outlet')}`]),
  ];
  return html`<header class="person">
    <span class="thumb round" data-no-translate>${initials(name)}</span>
    <span><strong data-no-translate>${name}</strong><br><span class="quiet">${facts.join(' · ')}</span></span>
  </header>`;
}

/**
 * The `data-wallet-…` attributes hold the card's id, by which the dialog finds the card again
 * after a press. Renaming one here needs the same change where the presses are bound.
 */
function cardPanel(card: MemberCardAccount, member: Member): Markup {
  const { id, card_name, card_number, balance, frozen, level, prepaid_enabled } = card;
  // Any one of the three is enough to switch off topping up: a frozen card, an inactive member or
  // a card without stored value. Removing is not held back by it.
  const isOut = !!frozen || isOff(member.active) || isOff(prepaid_enabled);
  const topUp = html`<button type="button" class="button primary" data-wallet-topup="${id}"${isOut && ' disabled'}>${tr('Top up')}</button>`;
  const remove = html`<button type="button" class="button danger" data-wallet-remove="${id}">${tr('Remove')}</button>`;
  // The preview takes the card's title from `name`, which is set here from `card_name`. A button
  // that the user has no permission for is left out, not merely disabled.
  return html`<section class="wallet-card" data-wallet-card="${id}">
    <div>
      ${raw(memberCardPreview({ ...card, name: card_name }, card_number))}
      <p class="wallet-balance"><strong>${idr(balance ?? 0)}</strong>
        <span class="quiet">${raw(!!frozen && html`${tr('Frozen')} · `)}${tr(isOff(prepaid_enabled) ? 'Takes no stored value' : 'Stored value')}${raw(!!level && html` · <span data-no-translate>${level.name}</span>`)}</span></p>
      <p class="wallet-actions">${raw(can('payments', 'create') && topUp)}${raw(can('members', 'update') && remove)}</p>
    </div>
    <div>
      <h3>${tr('Recent card activity')}</h3>
      ${raw(activity(card))}
      <button type="button" class="link-button" data-wallet-history="${id}">${tr('View all activity')}</button>
    </div>
  </section>`;
}

function activity({ history_available, transactions = [] }: MemberCardAccount): Markup {
  // Only an explicit false means that the history is missing. This has to come before the check
  // for an empty list, or a card with unloaded history would be said to have no transactions.
  if (history_available === false)
    return html`<p class="quiet">${tr('Card history was not downloaded for offline use. Reconnect to load it.')}</p>`;
  if (!transactions.length) return html`<p class="quiet">${tr('No transactions on this card yet.')}</p>`;
  // Takes the first four as they come. Nothing is sorted here, so the order of the list decides
  // which ones are shown.
  return html`<ul class="wallet-activity">${raw(transactions.slice(0, RECENT).map(activityRow))}</ul>`;
}

function activityRow({ amount, transaction_type, create_time, reference }: WalletTransaction): Markup {
  // An amount of 0 counts as coming in, here and in signedMoney, so that the sign and the figure
  // of a row agree.
  const comesIn = amount >= 0;
  return html`<li>
    <span class="sign${comesIn && ' in'}" aria-hidden="true">${comesIn ? '+' : '−'}</span>
    <span><strong>${tr(titleCase(transaction_type))}</strong><small data-no-translate>${[dateTime(create_time), reference].filter(Boolean).join(' · ')}</small></span>
    <b>${signedMoney(amount)}</b>
  </li>`;
}

/**
 * Adds only the plus; for an amount below 0 the sign is left to idr. The full card history uses it
 * too, so both lists write amounts alike.
 */
export function signedMoney(amount: number): string {
  return `${amount >= 0 ? '+' : ''}${idr(amount)}`;
}

/**
 * A single entry is no history to show, so the section appears from two profiles on.
 */
function profiles({ legacy_profile_history: history = [] }: Member): Markup | false {
  if (history.length < 2) return false;
  const rows = history.map(({ name, phone, email, active, updated_time, points }) => {
    const facts = [phone, email, tr(active ? 'Current' : 'Previous'), dateTime(updated_time)].filter(Boolean);
    return html`<li><span><strong data-no-translate>${name}</strong><small>${facts.join(' · ')}</small></span><b>${number(points)} ${tr('points')}</b></li>`;
  });
  return html`<details><summary>${tr('Membership history')}</summary><ul class="wallet-activity">${raw(rows)}</ul></details>`;
}

/**
 * Without a card number, the separator before it is left out as well.
 */
function unassignedCard({ card_number }: { card_number: string }): Markup {
  const named = card_number && html` · <span data-no-translate>${card_number}</span>`;
  return html`<p class="note">${tr('Unassigned previous card')}${raw(named)}. ${tr('No stored value or card program was assigned in the previous system.')}</p>`;
}

/**
 * Null and an empty list differ: null means the types couldn't be read, so nothing is said, while
 * an empty list for a member with cards means that there is nothing left to issue.
 */
function issueForm(member: Member, cards: MemberCardAccount[], types: MemberCardType[] | null): Markup | false {
  if (!can('members', 'update') || isOff(member.active) || !types) return false;
  if (!types.length)
    // Where there are no cards, none has been issued.
    return (
      !!cards.length &&
      html`<p class="note">${tr('All active card types available at this outlet have already been issued to this member.')}</p>`
    );
  // The empty choice comes first so that no card type is picked on the user's behalf.
  const choices = [
    { value: '', label: tr('Choose card') },
    ...types.map(({ id, name }) => ({ value: id, label: name, isName: true })),
  ];
  // Each drawing of the wallet suggests a new number, and the member's cards are passed along so
  // that it can't be one of theirs. The user may replace it with up to 30 characters, so later
  // code can't count on twelve digits.
  const numberField = {
    name: 'card_number',
    label: tr('Card number'),
    value: randomMemberCardNumber(cards),
    hint: tr('A random 12-digit number is filled in. You can edit it before issuing the card.'),
    more: html`inputmode="numeric" autocomplete="off" maxlength="30"`,
  };
  return html`<form id="issue-member-card" class="wallet-issue">
    <h3>${tr('Issue another member card')}</h3>
    ${raw(selectField({ name: 'card_type_id', label: tr('Member card'), required: true }, choices))}
    ${raw(textField(numberField))}
    <button type="submit" class="button primary">${tr('Issue card')}</button>
  </form>`;
}
