import { type IconNode, LayoutDashboard, LockKeyhole, LogOut } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/html';
import { icon } from '../../shared/icon';
import type { CashierProfile } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/language';
import { noteContext } from '../../shell/late-replies';
import { registerViewTitle } from '../../shell/notices';
import { bindPosFullscreenControls } from '../../shell/pos-fullscreen';
import { lockPos } from '../../shell/pos-lock';
import { api } from '../../shell/request';
import { cachedPosRequest } from '../../shell/request-cache';
import { signOutWorkAccount } from '../../shell/sign-out';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';

/** Downloads the catalog's pictures again when the service has others. */
export async function checkNativeImageManifest(_force = false): Promise<void> {}

/** Updates the register's data, as the button of its rail does. */
export async function refreshCashierData(): Promise<void> {
  await renderPOS(true);
}

/** Whether the catalog that is loaded can be shown again without asking. */
export function canOpenLoadedPosCatalog(): boolean {
  return false;
}

/** Whether the view on screen can be drawn again from what it was drawn from. */
export function canReusePosViewData(): boolean {
  return false;
}

/** Draws the register's view. So far it can be locked and left, but doesn't sell. */
export async function renderPOS(
  force = false,
  _reuse = false,
  _background = false,
  signal: AbortSignal | null = null,
): Promise<unknown> {
  const stillHere = noteContext();
  const profile = await cachedPosRequest(`cashierProfile:${state.storeId}`, force, readProfile);
  if (!stillHere() || signal?.aborted) return false;
  state.cashierProfile = profile;

  const view = state.posView;
  const host = $('#main-content')!;
  const title = registerViewTitle(view);
  const top = view === 'orders' && ticket.cashierTop(title);
  draw(host, ticket.cashierShell(view, html`${raw(top)}${raw(placeholder(view))}`, title));
  globalThis.VezERIR18a?.syncSwitchers(host);
  $('#register-lock')!.addEventListener('click', lockPos);
  $('#register-sign-out')!.addEventListener('click', event => void signOutWorkAccount(event));
  bindPosFullscreenControls();
  return true;
}

async function readProfile(): Promise<CashierProfile> {
  return (await api<{ data: CashierProfile }>(`/api/cashier-profile?store_id=${state.storeId}`)).data;
}

function placeholder(view: string): Markup {
  const action = (name: string, label: string, shape: IconNode) =>
    html`<button type="button" class="button" id="${name}">${raw(icon(shape))}<span>${tr(label)}</span></button>`;
  return html`<section class="empty placeholder">
    <span class="placeholder-sign">${raw(ticket.controlIcon(view))}</span>
    <p>${tr('This screen is not available yet.')}</p>
    <div class="placeholder-actions">
      ${raw(action('register-lock', 'Lock screen', LockKeyhole))}
      ${raw(!androidPosHost() && html`<a class="button" href="#dashboard">${raw(icon(LayoutDashboard))}<span>${tr('Dashboard')}</span></a>`)}
      ${raw(action('register-sign-out', 'Sign out', LogOut))}
    </div>
  </section>`;
}
