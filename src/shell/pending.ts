import { draw, html } from '../shared/html';
import { showApp, showAuth } from './app-shell';
import { currentStore } from './current-outlet';
import { $ } from './dom';
import { fitLanguage, language, tr } from './language';
import { syncActiveNavigation } from './navigation';
import { toast } from './notices';
import { api } from './request';
import { state } from './state';

/** Draws the screen that the address names. */
export async function route(): Promise<void> {
  if (!state.boot) return;
  state.route = location.hash.slice(1).split('/')[0] || 'dashboard';
  document.body.classList.toggle('register-mode', state.route === 'pos');
  document.body.classList.toggle('backoffice-mode', state.route !== 'pos');
  if (fitLanguage()) {
    state.cache = {};
    state.boot.language = language();
  }
  syncActiveNavigation();

  const store = currentStore();
  draw(
    $('#main-content')!,
    html`<section class="card empty welcome">
      <img src="/assets/logo.svg" alt="" width="64" height="64">
      <h1 data-no-translate>${store?.name ?? 'Kuvo POS'}</h1>
      <p>${tr('This screen is not available yet.')}</p>
      <button type="button" class="button" id="welcome-sign-out">${tr('Sign out')}</button>
    </section>`,
  );
  $('#welcome-sign-out')!.addEventListener('click', () => void signOutWorkAccount());
}

/** Lets the person choose an outlet and goes on; takes the first one. */
export async function openOutletSelector(goOn: () => Promise<void>): Promise<void> {
  state.storeId = state.boot!.stores[0]!.id;
  showApp();
  await goOn();
}

/** Works in the outlet that the switcher names. */
export async function changeActiveStore(): Promise<void> {
  state.storeId = Number($<HTMLSelectElement>('#store-switcher')!.value);
  state.cache = {};
  showApp();
  await route();
}

/** Ends the session on the service and goes back to the sign-in screen. */
export async function signOutWorkAccount(): Promise<void> {
  try {
    await api('/auth/logout', { method: 'POST' });
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return;
  }
  state.boot = null;
  state.cache = {};
  showAuth();
}
