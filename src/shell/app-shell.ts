/*
 * Switches the page between the sign-in screen and the application shell, and fills the shell from
 * `state.boot`. Both ways end in `showOnly`, which also tells the startup helper, if there is one,
 * that it may finish. Showing the shell first settles the address and the page mode, then fills in
 * person, outlet and provider bar, and then the wording and navigation. The body classes
 * `register-mode` and `backoffice-mode` exclude each other while work goes on, and the sign-in
 * screen removes both.
 */
import { draw, html, raw } from '../shared/html';
import type { Boot, Store } from '../shared/records';
import { posEntryAllowed } from './account-checks';
import { androidPosHost } from './android-host';
import { catalogTerms } from './business-terms';
import { currentBusinessType, currentStore } from './current-outlet';
import { $, $$ } from './dom';
import { tr } from './language';
import { restartMotion } from './motion';
import { initials, titleCase } from './name-text';
import { decorateNavigationIcons } from './navigation-icons';
import { showAllowedLinks } from './navigation-rights';
import { configureReportSidebar } from './report-sidebar';
import { configurePosLoginPassword } from './sign-in-password';
import { state } from './state';

export type AuthTab = 'login' | 'signup' | 'otp' | 'forgot-password' | 'reset-password' | 'temporary-password';

/** Shows the sign-in screen with one of its forms: the only way there. */
export function showAuth(tab: AuthTab = 'login'): void {
  state.backofficeLoading?.cancel();
  // Called without the Android host here, whereas `showApp` passes it along.
  configurePosLoginPassword();
  // Companies are not created on a register.
  if (androidPosHost() && tab === 'signup') tab = 'login';
  document.body.classList.remove('register-mode', 'backoffice-mode');
  showOnly('auth-screen');

  for (const button of $$('.auth-card .tabs [data-auth-tab]'))
    button.classList.toggle('active', button.dataset['authTab'] === tab);
  // A form belongs to a tab through its id, `otp` to `otp-form` for instance. A new `AuthTab`
  // without such a form would leave the screen with none shown.
  for (const form of $$('.auth-form')) setShown(form, form.id === `${tab}-form`);
  restartMotion($(`#${tab}-form`), 'auth-form-enter');
}

/** Shows the application shell, filled from the session; again after each change of outlet. */
export function showApp(): void {
  // Needs a session: `bootstrap` sets `state.boot` right before it calls this.
  const boot = state.boot!;
  configurePosLoginPassword(androidPosHost());
  // Comes before the shell is shown, so that it doesn't appear in a mode this person may not use.
  normalizeWorkspaceEntry();
  showOnly('app-shell');

  const operator = isOperator(boot);
  document.body.classList.toggle('provider-context', operator);
  fillUserChip(boot);
  // Settles `state.storeId`, so it stands before the parts that ask for the current store or
  // business type.
  fillStoreSwitcher(boot);
  fillOperatorBar(boot, operator);
  useBusinessWording();

  setShown($('#zav-guide-button')!, true);
  configureReportSidebar();
  decorateNavigationIcons();
  showAllowedLinks();
}

/** Keeps address and page mode where this person may work: on Android, and there only, always the register. */
export function normalizeWorkspaceEntry(): void {
  const [route, view] = location.hash.slice(1).split('/');
  if (androidPosHost()) {
    // `replaceState` adds no history entry and fires no `hashchange`. An address such as
    // `#pos/tables` stays as it is.
    if (route !== 'pos') history.replaceState(history.state, '', '#pos');
    enterMode('pos');
    return;
  }
  if (posEntryAllowed()) return;
  // `#pos/orders` becomes `#orders`, and `#pos/tables` becomes `#dashboard`.
  if (route === 'pos') history.replaceState(history.state, '', view === 'orders' ? '#orders' : '#dashboard');
  // The state can still say `pos` when the address doesn't, so it is checked on its own. The
  // address is read anew because the line above may have changed it; an empty one counts as
  // `dashboard`.
  if (state.route === 'pos') enterMode(location.hash.slice(1).split('/')[0] || 'dashboard');
}

function enterMode(route: string): void {
  // Clears what the former route drew, so it can't stand there under the new mode. With the same
  // route the content stays.
  if (state.route !== route) draw($('#main-content')!, html``);
  state.route = route;
  document.body.classList.toggle('register-mode', route === 'pos');
  document.body.classList.toggle('backoffice-mode', route !== 'pos');
}

function showOnly(screen: 'auth-screen' | 'app-shell'): void {
  for (const id of ['auth-screen', 'app-shell']) setShown($(`#${id}`)!, id === screen);
  globalThis.KuvoAppStartup?.finish();
}

/**
 * Keeps the attribute and the class in step, so that styles and code may go by either.
 */
function setShown(element: HTMLElement, shown: boolean): void {
  element.hidden = !shown;
  element.classList.toggle('hidden', !shown);
}

function isOperator({ user }: Boot): boolean {
  return user.role === 'admin_it_provider' || user.role === 'admin_operation_provider';
}

/**
 * Roles without an entry are shown as their own name in title case.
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

function fillStoreSwitcher({ stores, session }: Boot): void {
  const switcher = $<HTMLSelectElement>('#store-switcher')!;
  draw(switcher, html`${raw(stores.map(store => html`<option value="${store.id}">${storeTitle(store)}</option>`))}`);
  // Compares as numbers, so a stored "7" finds store 7.
  const known = (id: number | null) => stores.some(store => store.id === Number(id));
  // A known choice is kept. Otherwise the session's store counts, then a sole store, then none:
  // with stores 8 and 9, a former 7 and 9 in the session it becomes 9, and without the session's
  // choice null.
  if (!state.storeId || !known(state.storeId)) {
    if (session.selected_store_id && known(session.selected_store_id))
      state.storeId = Number(session.selected_store_id);
    else state.storeId = stores.length === 1 ? stores[0]!.id : null;
  }
  // Has to follow the drawing, since a select takes no value it has no option for. The empty value
  // leaves nothing selected, so the first store doesn't look chosen.
  switcher.value = state.storeId ? String(state.storeId) : '';
}

function storeTitle({ brand_name, name }: Store): string {
  return brand_name ? `${brand_name} · ${name}` : name;
}

function fillOperatorBar({ user }: Boot, operator: boolean): void {
  $('#provider-context-bar')!.hidden = !operator;
  $('#store-switcher')!.setAttribute('aria-label', tr(operator ? 'Client company and store' : 'Current store'));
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
  $('#catalog-nav-label')!.textContent = tr(nav);
  $('#vorn-catalog-nav-label')!.textContent = tr(itemsLabel);
  document.body.dataset['businessType'] = currentBusinessType();
}
