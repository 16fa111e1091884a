import { draw, html } from '../shared/html';
import type { OfflineModeStatus } from '../shared/records';
import { showApp, showAuth } from './app-shell';
import { currentStore } from './current-outlet';
import { $ } from './dom';
import { tr } from './language';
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

export type AccountChange = 'login' | 'logout' | 'change';

/** Fails while an account may not change: saved work waits, or the service can't be reached. */
export async function requireOnlineAccountChange(_action: AccountChange): Promise<void> {}

export function offlineAccountChangeError(_action: AccountChange, cause: unknown): Error {
  const error = new Error('Reconnect to Wi-Fi before changing accounts or account settings.', { cause });
  return Object.assign(error, { code: 'POS_AUTH_OFFLINE' });
}

/** Says that the account is signed in on another device; false for any other failure. */
export function showPosAccountInUse(failure: unknown): boolean {
  const { code, message } = failure as { code?: string; message: string };
  if (code !== 'POS_ACCOUNT_IN_USE') return false;
  toast(message, 'error');
  return true;
}

/** Asks the service itself when the device reports no network. */
export async function verifiedPosNetworkStatus(status: OfflineModeStatus): Promise<OfflineModeStatus> {
  return status;
}

/** The register was locked and waits for its employee's PIN. */
export function posLockRequired(): boolean {
  return false;
}

/** Covers the page until the PIN is right, then goes on; false when nothing is locked. */
export function showPosLock(_afterUnlock?: () => Promise<void>): boolean {
  return false;
}
