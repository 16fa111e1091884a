import { type IconNode, LayoutDashboard, LockKeyhole, LogOut } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/html';
import { icon } from '../../shared/icon';
import { sum } from '../../shared/money';
import { notBuilt } from '../../shared/not-built';
import type { PosData, TicketTotals } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/language';
import { noteContext, noteOwner } from '../../shell/late-replies';
import { registerViewTitle } from '../../shell/notices';
import { bindPosFullscreenControls } from '../../shell/pos-fullscreen';
import { lockPos } from '../../shell/pos-lock';
import { cachedPosRequest } from '../../shell/request-cache';
import { signOutWorkAccount } from '../../shell/sign-out';
import { state } from '../../shell/state';
import { offline, ticket } from '../../subsystems';
import { afterPosPaint } from './after-paint';
import { readPosData } from './pos-data-reads';

/** Adds an item to the ticket, or asks for its choices first. */
export const addItem = notBuilt<[itemId: number]>('This register cannot sell yet.');
export const addCombo = notBuilt<[comboId: number]>('This register cannot sell yet.');

/** Draws the next products below the others; false when the list has changed meanwhile. */
export async function appendPosProductPage(_button: HTMLButtonElement): Promise<boolean> {
  return false;
}

/** Opens the editor of a ticket line, for a combo at one of its components. */
export const editCartItem = notBuilt<[line: number, component: number | null]>('Ticket lines cannot be changed yet.');
/** Adds something that isn't in the catalog. */
export const openCustomItemEditor = notBuilt<[line?: number]>('Custom items cannot be sold yet.');
/** Who may order an item, and through which channels. */
export const openMenuAccess = notBuilt<[itemId: number]>('Menu access cannot be changed yet.');

/** Draws the products anew in their place; false when they aren't on screen. */
export function refreshPosProductGrid(): boolean {
  return false;
}

/** Draws the reservations anew after another choice of them. */
export function refreshReservationFilters(): Promise<unknown> {
  return renderPOS();
}

/** Downloads the catalog's pictures again when the service has others. */
export async function checkNativeImageManifest(_force = false): Promise<void> {}

/** The register's data of the current outlet: from the service, and from the saved copy while that is away. */
export async function posData(force = false): Promise<PosData> {
  if (state.offlineMode.active || offline.localFirstEnabled()) return offline.offlinePosData();
  const stillHere = noteContext();
  const data = await cachedPosRequest(`posData:${state.storeId}`, force, readPosData);
  // Part of it came from the saved copy, which has more: what waits on the device.
  if (state.offlineMode.active) return offline.offlinePosData();
  const save = () =>
    offline.persistOfflineSnapshot(data).catch(failure => {
      state.offlineMode.lastError = (failure as Error).message;
    });
  if (stillHere()) afterPosPaint(() => void save());
  return data;
}

/** Updates the register's data, as the button of its rail does. */
export async function refreshCashierData(): Promise<void> {
  await renderPOS(true);
}

/** Adds up the ticket's lines. Charges and discounts don't count yet. */
export function clientCartTotals(_data: PosData): TicketTotals {
  const total = sum(state.cart.map(({ unitPrice, quantity }) => unitPrice * quantity));
  return { subtotal: total, discount: 0, fees: 0, tips: 0, roundingAdjustment: 0, total };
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
  const sameOwner = noteOwner();
  const data = await posDataOrSavedCopy(force);
  if (!sameOwner() || signal?.aborted) return false;
  Object.assign(state, { posData: data, cashierProfile: data.cashierProfile });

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

async function posDataOrSavedCopy(force: boolean): Promise<PosData> {
  if (state.apkResumePending && state.posData) return state.posData;
  try {
    return await posData(force);
  } catch (failure) {
    const away = offline.offlineNetworkFailure(failure) || offline.posGatewayUnavailable(failure);
    if (!state.offlineMode.active && !(away && (await offline.activateOfflineMode(failure)))) throw failure;
    return offline.offlinePosData();
  }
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
