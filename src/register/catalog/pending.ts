import { LayoutDashboard, LockKeyhole, LogOut } from 'lucide';
import { draw, html, raw } from '../../shared/html';
import { icon } from '../../shared/icon';
import type { PosData } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { currentStore } from '../../shell/current-outlet';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/language';
import { bindPosFullscreenControls } from '../../shell/pos-fullscreen';
import { lockPos } from '../../shell/pos-lock';
import { signOutWorkAccount } from '../../shell/sign-out';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';

/** Downloads the catalog's pictures again when the service has others. */
export async function checkNativeImageManifest(_force = false): Promise<void> {}

/** Loads the register's data of the current outlet. */
export async function posData(_force = false): Promise<PosData> {
  throw new Error('The register cannot load its data yet.');
}

/** Updates the register's data, as the button of its rail does. */
export async function refreshCashierData(): Promise<void> {}

/** Whether the catalog that is loaded can be shown again without asking. */
export function canOpenLoadedPosCatalog(): boolean {
  return false;
}

/** Draws the register's view. So far it can be locked and left, but doesn't sell. */
export async function renderPOS(
  _force = false,
  _reuse = false,
  _background = false,
  _signal: AbortSignal | null = null,
): Promise<unknown> {
  const action = (name: string, label: string, shape: Parameters<typeof icon>[0]) =>
    html`<button type="button" class="button" id="${name}">${raw(icon(shape))}<span>${tr(label)}</span></button>`;
  const store = currentStore();
  const content = html`<section class="card empty placeholder">
    <img src="${store?.logo_url || '/assets/logo.svg'}" alt="" width="72" height="72">
    <h1 data-no-translate>${store?.name}</h1>
    <p data-no-translate>${state.boot?.user.name}</p>
    <p class="quiet">${tr('This screen is not available yet.')}</p>
    <div class="placeholder-actions">
      ${raw(action('register-lock', 'Lock screen', LockKeyhole))}
      <button type="button" class="button icon-only" data-action="toggle-fullscreen"></button>
      ${raw(!androidPosHost() && html`<a class="button" href="#dashboard">${raw(icon(LayoutDashboard))}<span>${tr('Dashboard')}</span></a>`)}
      ${raw(action('register-sign-out', 'Sign out', LogOut))}
    </div>
  </section>`;
  draw($('#main-content')!, ticket.cashierShell(state.posView, content));
  $('#register-lock')!.addEventListener('click', lockPos);
  $('#register-sign-out')!.addEventListener('click', event => void signOutWorkAccount(event));
  bindPosFullscreenControls();
  return true;
}
