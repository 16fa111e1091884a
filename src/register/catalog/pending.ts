import { type IconNode, LayoutDashboard, LockKeyhole, LogOut } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/html';
import { icon } from '../../shared/icon';
import type { Item, PosData, SeasonalPrice } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/language';
import { noteContext, noteOwner } from '../../shell/late-replies';
import { registerViewTitle } from '../../shell/notices';
import { bindPosFullscreenControls } from '../../shell/pos-fullscreen';
import { lockPos } from '../../shell/pos-lock';
import { cachedPosRequest } from '../../shell/request-cache';
import { signOutWorkAccount } from '../../shell/sign-out';
import { html, type Markup, raw } from '../../shared/html';
import { sum } from '../../shared/money';
import type { PosData, TicketTotals } from '../../shared/records';
import { registerPlaceholder } from '../../shell/register-placeholder';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';

/** The catalog view: the ticket, the products and their categories. It has no products yet. */
export function cashierCatalog(data: PosData): Markup {
  return html`<div class="cashier-catalog">
    <div id="cart-panel">${raw(ticket.cashierTicket(data))}</div>
    <section class="catalog-board">${raw(registerPlaceholder())}</section>
    ${raw(ticket.cashierDock('catalog'))}
  </div>`;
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
/** Adds up the ticket's lines. Charges and discounts don't count yet. */
export function clientCartTotals(_data: PosData): TicketTotals {
  const total = sum(state.cart.map(({ unitPrice, quantity }) => unitPrice * quantity));
  return { subtotal: total, discount: 0, fees: 0, tips: 0, roundingAdjustment: 0, total };
}

/** Whether the catalog that is loaded can be shown again without asking. */
export function canOpenLoadedPosCatalog(): boolean {
  return false;
}

/** The item with the prices that hold at a time. Seasons don't count yet. */
export function withEffectiveSeasonalPrice(item: Item, _windows: readonly SeasonalPrice[], _at: number): Item {
  return item;
}

/** Whether the view on screen can be drawn again from what it was drawn from. */
export function canReusePosViewData(): boolean {
  return false;
}
