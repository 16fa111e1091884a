import { draw, html } from '../../shared/page/html';
import { posEntryAllowed } from '../account/account-checks';
import { androidPosHost } from '../android-host';
import { $ } from '../dom';
import { state } from '../state';
import { ownPage } from './navigation-rights';

/** Keeps address and page mode where this person may work: on Android, and there only, always the register. */
export function normalizeWorkspaceEntry(): void {
  const [route, view] = location.hash.slice(1).split('/');
  if (androidPosHost()) {
    if (route !== 'pos') history.replaceState(history.state, '', '#pos');
    enterRoute('pos');
    return;
  }
  const hasEntry = posEntryAllowed();
  if (!hasEntry && route === 'pos')
    history.replaceState(history.state, '', view === 'orders' ? '#orders' : '#dashboard');
  if (['', '#dashboard'].includes(location.hash) && ownPage() !== '#dashboard')
    history.replaceState(history.state, '', ownPage());
  if (!hasEntry && state.route === 'pos') enterRoute(location.hash.slice(1).split('/')[0] || 'dashboard');
}

function enterRoute(route: string): void {
  if (state.route !== route) draw($('#main-content')!, html``);
  state.route = route;
  showPageMode();
}

/** The register fills the page; every other screen has the navigation beside it. */
export function showPageMode(): void {
  document.body.classList.toggle('register-mode', state.route === 'pos');
  document.body.classList.toggle('backoffice-mode', state.route !== 'pos');
}
