/*
 * Keeps the page in step with who is signed in: the account button, the membership tab, the entry
 * above the outlet's actions and the membership view itself. state.member is the source for all of
 * them, so code that changes it has to call updateMemberUi afterwards. The view is mounted from
 * the global NalvoCustomerMembership, and reports back through callbacks that write newer data
 * into state and redraw the header.
 */
import { User } from 'lucide';
import { idr } from '../../shared/money/rupiah';
import { draw, html, nodesOf, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { CardOffer } from '../../shared/records';
import { amount, pageLanguage, pageLocale, tr } from '../frame/language';
import { closeModal } from '../frame/menu-dialog';
import { refreshMenuSession } from '../frame/menu-reading';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { tellFailure, toast } from '../frame/notices';
import { visit } from '../frame/visit';
import { identityChoice, showCustomerTab, showMemberAccountActions } from '../parts';
import { reviewDate } from '../reviews/review-texts';
import { forgetMember, signOutMembership } from './sign-out';

type View = ReturnType<NonNullable<typeof globalThis.NalvoCustomerMembership>['mount']>;

/**
 * The view now mounted, or null. It is destroyed before another takes its place and when the
 * member is gone.
 */
let membershipView: View | null = null;

/** In the words of memberships, where they have some. */
function own(text: string): string {
  // Without the membership script the page's own translation is used.
  return globalThis.NalvoCustomerMembership?.translate(text, pageLanguage(), tr) ?? tr(text);
}

/** Says everywhere on the page who orders. */
export function updateMemberUi(refreshMembership = true): void {
  // On a page without the account button nothing is done, not even to the membership view.
  const account = document.getElementById('guest-account');
  if (!account) return;
  const { member } = state;
  draw(account, html`${raw(icon(User))}<span${!!member && ' data-no-translate'}>${member?.name ?? 'Guest'}</span>`);
  account.classList.toggle('signed-in', !!member);
  const label = member ? [own('View membership'), member.name] : [tr('Guest'), tr('Member sign in')];
  account.setAttribute('aria-label', label.join(' · '));
  document.getElementById('customer-membership-panel')!.setAttribute('aria-label', own('My membership'));
  const tab = document.querySelector<HTMLElement>('#customer-tabs [data-customer-tab="membership"]')!;
  tab.hidden = !member;
  tab.textContent = own('Membership');
  drawEntry();
  if (!member) {
    membershipView?.destroy();
    membershipView = null;
    // The tab was hidden above, so the guest would be left on a panel that no visible tab leads
    // to.
    if (state.customerTab === 'membership') showCustomerTab('order');
  } else if (refreshMembership && state.customerTab === 'membership') renderCustomerMembership();
}

/** The way to the membership that stands above the outlet's actions. */
function drawEntry(): void {
  const { member } = state;
  // Made on the first call and reused later. Its data-customer-tab attribute also makes
  // showCustomerTab mark it as active along with the real tab.
  let entry = document.getElementById('guest-membership-entry');
  if (!entry) {
    document
      .getElementById('guest-store-actions')!
      .before(
        nodesOf(
          html`<button type="button" class="membership-entry" id="guest-membership-entry" data-customer-tab="membership"></button>`,
        ),
      );
    entry = document.getElementById('guest-membership-entry')!;
  }
  entry.hidden = !member;
  draw(
    entry,
    html`${raw(
      !!member &&
        html`<span><b>${own('My membership')}</b><small data-no-translate>${member.name} · ${amount(member.points_balance ?? 0)} ${tr('points')}</small></span><span aria-hidden="true">›</span>`,
    )}`,
  );
}

/** Shows the membership in its tab, for as long as the same member is signed in. */
export function renderCustomerMembership(): void {
  // Mounts a new view on each call, after destroying the former one. Without a panel, a member or
  // the membership script it leaves things as they are. The view is stored before refresh is
  // called, so a callback that has to destroy it finds it in membershipView.
  const host = document.getElementById('customer-membership-panel');
  const membership = globalThis.NalvoCustomerMembership;
  const { member, data } = state;
  if (!host || !member || !membership) return;
  membershipView?.destroy();
  membershipView = membership.mount({
    host,
    request,
    storePublicId: visit.storePublicId,
    tr: own,
    number: amount,
    money: idr,
    date: reviewDate,
    birthday,
    // Compares with the member at the time of mounting, so that the view can tell when somebody
    // else has signed in, or nobody.
    isCurrent: () => state.member?.id === member.id,
    showManage: !!(data?.available_member_cards?.length || data?.coupons?.length || data?.work_context),
    onLoaded({ member: loaded, cards }) {
      state.member = loaded;
      if (state.data) {
        // The first card that is both active and eligible leads; failing that, the first in the
        // list. With an inactive card A and a usable card B this picks B, with A alone it picks A,
        // and without cards it is null.
        const member_card = cards.find(({ active, eligible }) => active && eligible) ?? cards[0] ?? null;
        // The cashier may have given them one since the menu was read.
        const isNew = ({ id }: CardOffer) => !cards.some(({ card_type_id }) => card_type_id === id);
        // An offer's id is the card type that a held card names in card_type_id, so types already
        // held drop out of the offers.
        const available_member_cards = state.data.available_member_cards?.filter(isNew);
        Object.assign(state.data, { member: loaded, member_cards: cards, member_card, available_member_cards });
      }
      // False keeps the header from rendering the membership again, which would mount, load and
      // arrive here once more without end.
      updateMemberUi(false);
    },
    onManage: () => showMemberAccountActions(),
    onSignOut: () => void signOutMembership().catch(tellFailure),
    onAuthRequired() {
      // Comes first because updateMemberUi draws from state, and would otherwise show the member
      // again.
      forgetMember();
      updateMemberUi();
      refreshMenuSession().catch(tellFailure);
      toast(tr('Please sign in to view your membership.'), 'error');
    },
  });
  void membershipView.refresh();
}

/** A birthday has no time zone. */
function birthday(day: string): string {
  // Only the date part is used: '1990-05-17T00:00:00Z' becomes noon on 17 May in UTC. Formatting
  // in UTC too keeps it on the 17th wherever the visitor is. Text that isn't a date is returned as
  // it came.
  const noon = new Date(`${day.slice(0, 10)}T12:00:00Z`);
  if (Number.isNaN(noon.getTime())) return day;
  const parts = { day: 'numeric', month: 'short', year: 'numeric', timeZone: 'UTC' } as const;
  return new Intl.DateTimeFormat(pageLocale(), parts).format(noon);
}

/**
 * A guest is asked to sign in; for a member any open dialog closes, as the membership lies in the
 * page behind it.
 */
export function showMemberAccount(): void {
  if (!state.member) {
    identityChoice('menu');
    return;
  }
  closeModal();
  showCustomerTab('membership');
}
