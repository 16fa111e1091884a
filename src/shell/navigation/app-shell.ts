/*
 * Fills the application shell from the session: user, outlet, operator bar, wording, reports,
 * icons and links. showApp runs the steps in a fixed order, and fillStoreSwitcher is the one that
 * settles state.storeId, on which the register status after it depends. state.boot must be set
 * before the call. The steps overwrite what they filled before, so a repeated call brings the
 * shell up to date.
 */
import { draw, html, raw } from '../../shared/page/html';
import type { Boot } from '../../shared/records';
import { initials } from '../../shared/texts/initials';
import { offline, orders } from '../../subsystems';
import { endSignIn } from '../account/sign-in';
import { forgetPasswords } from '../account/sign-in-password';
import { currentBusinessType, currentStore, rememberedOutlet, rememberOutlet } from '../current-outlet';
import { $, $$ } from '../dom';
import { page, state } from '../state';
import { catalogTerms } from '../texts/business-texts';
import { tr } from '../texts/language';
import { titleCase } from '../texts/name-text';
import { decorateNavigationIcons } from './navigation-icons';
import { showAllowedLinks } from './navigation-rights';
import { configureReportSidebar } from './report-sidebar';
import { isOperator, storeTitle } from './store-title';
import { setShown, showOnly } from './visible-screen';
import { normalizeWorkspaceEntry } from './workspace-entry';

/** Shows the application shell, filled from the session; again after each change of outlet. */
export function showApp(): void {
  const boot = state.boot!;
  forgetPasswords();
  normalizeWorkspaceEntry();
  showOnly('app-shell');
  endSignIn();

  const operator = isOperator(boot.user);
  document.body.classList.toggle('provider-context', operator);
  fillUserChip(boot);
  fillStoreSwitcher(boot);
  // Has to follow fillStoreSwitcher: without a state.storeId it returns at once.
  followMainRegister();
  fillOperatorBar(boot, operator);
  useBusinessWording();

  setShown($('#zav-guide-button')!, true);
  configureReportSidebar();
  decorateNavigationIcons();
  showAllowedLinks();
  page.lastUserId = boot.user.id;
  orders.connectOrderPush();
}

/** A register that may sell only beside a main one shows how it stands with it. */
function followMainRegister(): void {
  if (!offline.zazavevoRequired() || !state.storeId) return;
  offline.paintZazaVevoStatus();
  // Not awaited, so the rest of the shell is filled while the answer is still on its way.
  void offline.refreshZazaVevoPresence();
}

/**
 * Roles missing here show their own name through titleCase.
 */
const OPERATOR_TITLES: Partial<Record<string, string>> = {
  admin_it_provider: 'Kuvo POS Admin IT · System owner',
  admin_operation_provider: 'Kuvo POS Admin Operations',
};

function fillUserChip({ user }: Boot): void {
  $('#user-name')!.textContent = user.name;
  $('#user-role')!.textContent = OPERATOR_TITLES[user.role] ?? titleCase(user.role);
  $('#user-avatar')!.textContent = initials(user.name);
}

/**
 * Settles the outlet as well as drawing the list. An outlet in state that is still in the list
 * stays; otherwise the remembered one, the session's or a sole store is taken, in that order, and
 * null means that the person has to choose. With stores 1, 2 and 3 and a session that names 2, a
 * remembered 1 wins, but an operator gets 2.
 */
function fillStoreSwitcher({ user, stores, session }: Boot): void {
  const switcher = $<HTMLSelectElement>('#store-switcher')!;
  const options = stores.map(store => html`<option value="${store.id}">${storeTitle(store)}</option>`);
  draw(switcher, html`${raw(options.length ? options : html`<option value="">${tr('No stores yet')}</option>`)}`);
  const known = (id: number | null) => stores.some(store => store.id === Number(id));
  if (!state.storeId || !known(state.storeId)) {
    const { selected_store_id: selected } = session;
    // Another tab may have chosen another outlet since. Operators go there, too: the service books in that company.
    const own = selected && !isOperator(user) ? rememberedOutlet() : null;
    // Both candidates must be in the list, so an outlet that the person may no longer enter is
    // passed over.
    const outlet = [own, selected].find(id => !!id && known(id));
    state.storeId = outlet ? Number(outlet) : stores.length === 1 ? stores[0]!.id : null;
  }
  rememberOutlet();
  // With several stores and none chosen, no option has an empty value, so the select shows nothing
  // instead of seeming to have chosen the first store.
  switcher.value = state.storeId ? String(state.storeId) : '';
  // The boards open in this outlet, too.
  for (const board of $$<HTMLAnchorElement>('[data-menu-key="kitchen"], [data-menu-key="delivery"]'))
    board.search = state.storeId ? `store=${state.storeId}` : '';
  // On a phone there is no room for the brand before it.
  switcher.parentElement!.dataset['outlet'] = stores.find(({ id }) => id === state.storeId)?.name ?? '';
}

function fillOperatorBar({ user }: Boot, operator: boolean): void {
  $('#provider-context-bar')!.hidden = !operator;
  $('#store-switcher')!.setAttribute('aria-label', tr(operator ? 'Client company and store' : 'Current store'));
  // The lines above run for everyone, so the bar and the label of an operator who was signed in
  // before don't stay.
  if (!operator) return;
  const store = currentStore();
  $('#provider-context-role')!.textContent = tr(
    user.role === 'admin_it_provider' ? 'Admin IT · Kuvo POS system owner' : 'Admin Operations · Kuvo POS provider',
  );
  $('#provider-client-name')!.textContent = store
    ? `${store.brand_name || tr('Client company')} · ${store.name}`
    : tr('Choose a client company or store');
}

function useBusinessWording(): void {
  const { nav, itemsLabel } = catalogTerms();
  // This label belongs to the menu that is never displayed, the next one to the Items link of the
  // library. Both must exist, or the assignment throws.
  $('#catalog-nav-label')!.textContent = tr(nav);
  $('#vorn-catalog-nav-label')!.textContent = tr(itemsLabel);
  document.body.dataset['businessType'] = currentBusinessType();
}
