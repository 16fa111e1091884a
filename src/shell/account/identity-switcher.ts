/*
 * Fetches the views that a person may use and either shows them as cards or goes straight to work.
 * A work card leads through workHash to a screen of this app, or to a page of its own; a customer
 * card first asks the service to act as that member and then leaves for the address in the reply.
 * Since the answer may come late, the automatic way checks again for an open dialog and a changed
 * address before it moves anything.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import type { IdentityContexts, Membership, WorkContext } from '../../shared/requests/service/accounts';
import { initials } from '../../shared/texts/initials';
import { androidPosHost } from '../android-host';
import { closeModal, isDialogOpen, leaveSheet, modal } from '../dialogs/dialogs';
import { toast } from '../dialogs/notices';
import { $, $$ } from '../dom';
import { route } from '../navigation/router';
import { api } from '../request/request';
import { state } from '../state';
import { tr } from '../texts/language';
import { number } from '../texts/money-text';
import { titleCase } from '../texts/name-text';
import { posEntryAllowed } from './account-checks';
import { signOutWorkAccount } from './sign-out';

/**
 * Offers the work view and the customer views. Who is no customer anywhere can go straight to work, unless they have
 * left the address `startedAt`, where their session began; null when they had asked for one of their own.
 */
export async function openIdentitySwitcher(
  skipWhenWorkOnly = false,
  startedAt: string | null = location.hash,
): Promise<void> {
  // The automatic way to work is awaited inside, so its failures end in the same notice as those
  // of the request.
  try {
    const contexts = await api<ReplyTo<'GET /auth/contexts'>>('/auth/contexts');
    state.identityContexts = contexts;
    // Somebody who has just signed in already takes a payment.
    if (skipWhenWorkOnly && isDialogOpen()) return;
    // Memberships need a choice, so they bring up the cards even after a sign-in. A `startedAt` of
    // null equals no address and so rules out the automatic move.
    if (!skipWhenWorkOnly || contexts.memberships.length) showSwitcher(contexts);
    // Whoever is there, or has gone on to another screen meanwhile, is at work already.
    else if (location.hash === startedAt && workHash(contexts.work.url) !== startedAt)
      await useWorkContext(contexts.work);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

function showSwitcher({ person, work, memberships }: IdentityContexts): void {
  modal({
    title: tr('Choose how you are using Kuvo POS'),
    subtitle: tr('Your work permissions and company memberships stay separate in every view.'),
    wide: true,
    body: html`
      <div class="identity-person">
        <span class="user-avatar" aria-hidden="true" data-no-translate>${initials(person.name)}</span>
        <span class="choice-lines" data-no-translate><strong>${person.name}</strong><span class="quiet">${person.email}</span></span>
        <span class="quiet">${tr('Switch role / view')}</span>
      </div>
      <div class="choice-cards">${raw(workCard(work))}${raw(memberships.map(customerCard))}</div>`,
    footer: html`<button type="button" class="button" id="identity-sign-out">${tr('Sign out of work account')}</button>`,
  });
  // The cards and the button exist only once modal has drawn them, so their listeners come after
  // it.
  $('#identity-work-context')!.addEventListener('click', () => void useWorkContext(work));
  for (const card of $$<HTMLButtonElement>('[data-member-context]'))
    card.addEventListener('click', () => leaveSheet(() => void useCustomerView(card)));
  $('#identity-sign-out')!.addEventListener('click', event => void signOutWorkAccount(event));
}

/**
 * There is one work card, so a fixed id finds it; customer cards can be many and carry their
 * member's id in an attribute instead.
 */
function workCard({ company_name, role, view }: WorkContext): Markup {
  return html`<button type="button" class="choice-card" id="identity-work-context">
    <span class="choice-sign work" aria-hidden="true" data-no-translate>W</span>
    <span class="choice-lines">
      <span class="eyebrow">${tr('Work')}</span>
      <strong data-no-translate>${company_name}</strong>
      <span>${titleCase(role)}</span>
      <span class="quiet">${tr(`${titleCase(view)} view`)}</span>
    </span>
    <span class="choice-go">${tr('Continue to work')} →</span>
  </button>`;
}

/**
 * A membership without a menu address has no view to open, so its card is shown but can't be
 * pressed.
 */
function customerCard({ public_id, company_name, level_name, points_balance, menu_url }: Membership): Markup {
  return html`<button type="button" class="choice-card" data-member-context="${public_id}"${raw(!menu_url && html` disabled`)}>
    <span class="choice-sign" aria-hidden="true" data-no-translate>C</span>
    <span class="choice-lines">
      <span class="eyebrow">${tr('Customer')}</span>
      <strong data-no-translate>${company_name}</strong>
      <span><span data-no-translate>${level_name || tr('Member')} · ${number(points_balance)}</span> ${tr('points')}</span>
      <span class="quiet">${tr('Customer menu and membership')}</span>
    </span>
    <span class="choice-go">${tr('Use customer view')} →</span>
  </button>`;
}

async function useCustomerView(card: HTMLButtonElement): Promise<void> {
  // Keeps a second press from sending the request again. Only a failure enables the card again, as
  // success leaves the page.
  card.disabled = true;
  try {
    const body: SentTo<'POST /auth/act-as-member'> = { member_public_id: card.dataset['memberContext']! };
    const { menu_url } = await api<ReplyTo<'POST /auth/act-as-member'>>('/auth/act-as-member', {
      method: 'POST',
      body: JSON.stringify(body),
    });
    // The address comes from the reply, not from the membership that the card was drawn with.
    location.assign(menu_url);
  } catch (failure) {
    card.disabled = false;
    toast((failure as Error).message, 'error');
  }
}

/** Opens the screen that a person works with. */
async function useWorkContext({ url }: WorkContext): Promise<void> {
  // Closed before the screen changes, so that the switcher doesn't stay on top of it.
  closeModal();
  // A work address that ends in .html is a separate page and needs a full load. On the Android
  // register it is passed over, and the person gets the register's own screen.
  if (!androidPosHost() && url.endsWith('.html')) {
    location.assign(url);
    return;
  }
  const hash = workHash(url);
  // Setting the hash it already has would raise no event, so the screen is drawn directly in that
  // case.
  if (location.hash === hash) await route();
  else location.hash = hash;
}

/**
 * The screen that a work address stands for here, as a hash. Without entry to the register,
 * /app#pos/orders splits into pos and orders and gives #orders, while /app#pos/tables gives
 * #dashboard; with entry, both keep their hash.
 */
function workHash(url: string): string {
  if (androidPosHost()) return '#pos';
  // Work addresses may be bare paths, which URL only accepts with a base.
  const { hash } = new URL(url, location.origin);
  const [first, second] = hash.slice(1).split('/');
  if (first === 'pos' && !posEntryAllowed()) return second === 'orders' ? '#orders' : '#dashboard';
  return hash || '#dashboard';
}
