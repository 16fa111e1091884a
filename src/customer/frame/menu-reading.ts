import { draw, html } from '../../shared/page/html';
import type { PublicMenuReply } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { GuestReply } from '../../shared/requests/service/guests';
import { repriceCart, updateCart } from '../cart/guest-cart';
import { catalogTerms } from '../catalog/catalog-texts';
import { followCategories } from '../catalog/category-chips';
import { productRows } from '../catalog/product-grid';
import {
  applyCustomerBranding,
  identityChoice,
  mountCustomerOrders,
  refreshReviewEligibility,
  renderReviews,
  showCustomerTab,
  showMemberAccount,
  showMemberAccountActions,
  tellClosed,
  updateMemberUi,
  updatePublicMetadata,
} from '../parts';
import { pageLanguage, tr } from './language';
import { isDialogOpen } from './menu-dialog';
import { failureText, type RequestFailure, request } from './menu-request';
import { state } from './menu-state';
import { tellFailure } from './notices';
import { placeNote } from './order-channels';
import { catalogNote, rememberPublicCatalog, showSavedCatalog } from './saved-menu';
import { storePath, visit } from './visit';

const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 300_000;
const MENU_HOLDS_MS = 60_000;

let catalogRetryDelay = FIRST_RETRY_MS;
let retryTimer: ReturnType<typeof setTimeout> | undefined;
/** Reads of the menu, as they were asked for; the newest that was applied. */
let asked = 0;
let applied = 0;
/** Reads that are under way. */
let underWay = 0;
/** When the menu was read that is shown. */
let readAt = Number.POSITIVE_INFINITY;
/** The page has nothing to show, as the outlet couldn't be reached. */
let isCutOff = false;

export function menuRequestUrl(): string {
  const query = new URLSearchParams({ table: visit.tableCode ?? '', lang: pageLanguage() });
  if (visit.guestQrToken) query.set('guest', visit.guestQrToken);
  return storePath(`/menu?${query}`);
}

/** Shows the outlet's menu: the saved one at once, the service's as soon as it is there. Also tries again later. */
export async function init(): Promise<void> {
  const saved = state.catalogStale || (!state.data && showSavedCatalog());
  try {
    const reply = await readMenu();
    if (!reply) {
      // What was faster has only shown the menu, such as a change of language.
      await mountCustomerOrders();
      return;
    }
    const shown = state.data;
    takeMenu({ ...reply, customer_menu: { ...reply.customer_menu, ...state.pendingPreviewProfile } });
    paintMenu(reply, shown);
    // Whoever already looks around stays where they are.
    if (!saved) showCustomerTab(state.customerTab);
    const orders = await mountCustomerOrders();
    if (!visit.previewMode && !isDialogOpen()) openFirstDialog(orders);
  } catch (failure) {
    if (state.data && !state.catalogStale) tellFailure(failure);
    else if (saved) {
      // Whoever is refused has a connection: the outlet may have closed since.
      catalogNote(isRefusal(failure) ? failureText(failure) : 'Saved menu · Reconnecting in the background');
      retryLater();
    } else {
      showUnavailable(failure);
      isCutOff = !(failure as Partial<RequestFailure>).status;
      if (isCutOff) retryLater();
    }
  }
}

/** Reads the menu again, and the orders: another guest may be signed in now. A failure is the caller's. */
export async function refreshMenuSession(): Promise<void> {
  if (await refreshMenu()) globalThis.NalvoCustomerOrders?.reconnect();
}

/**
 * Reads the menu again after something has changed for this guest. False when a newer one is already shown, or none is
 * wanted by then.
 */
export async function refreshMenu(isWanted = () => true): Promise<boolean> {
  const reply = await readMenu();
  if (!reply || !isWanted()) return false;
  const shown = state.data;
  takeMenu(reply);
  followCategories(reply, shown);
  updateMemberUi();
  productRows();
  updateCart();
  renderReviews();
  return true;
}

/** Prices may have changed since: it was long ago, or something happened that has it read again. */
export function isMenuOld(): boolean {
  return underWay > 0 || Date.now() - readAt > MENU_HOLDS_MS;
}

/** Somebody came back to a page that shows a saved menu, or none. */
export function tryAgainNow(): void {
  if (!state.catalogStale && !isCutOff) return;
  clearTimeout(retryTimer);
  void init();
}

/** The reply, or nothing when a newer one is already shown. One for another table, guest or language is no use. */
async function readMenu(): Promise<PublicMenuReply | null> {
  const place = ++asked;
  const guest = guestKey();
  underWay++;
  const reply = await request<GuestReply<'GET /menu'>>(menuRequestUrl()).finally(() => underWay--);
  if (place < applied) return null;
  if (guest !== guestKey()) return readMenu();
  applied = place;
  return reply;
}

function guestKey(): string {
  return JSON.stringify([visit.tableCode, visit.guestQrToken, state.member?.id, pageLanguage()]);
}

/** Makes a reply the page's menu, and the cart's prices its own. */
export function takeMenu(reply: PublicMenuReply): void {
  rememberPublicCatalog(reply);
  state.catalogStale = isCutOff = false;
  catalogRetryDelay = FIRST_RETRY_MS;
  clearTimeout(retryTimer);
  state.data = reply;
  catalogNote(placeNote());
  readAt = Date.now();
  state.availability = null;
  // Whoever comes next sees nothing that the last member typed.
  if (state.member && state.member.id !== reply.member?.id)
    Object.assign(state, { checkoutDraft: null, deliveryLocationDraft: null });
  state.member = reply.member ?? null;
  repriceCart();
}

function paintMenu(reply: PublicMenuReply, shown: PublicMenuReply | null): void {
  updatePublicMetadata(reply);
  applyCustomerBranding(state.data!);
  updateMemberUi();
  renderReviews();
  refreshReviewEligibility().catch(tellFailure);
  followCategories(reply, shown);
  productRows();
  updateCart();
  requestAnimationFrame(() => document.body.classList.add('guest-ready'));
}

/** On a slow line somebody may be choosing by then: they can sign in from the tray, too. */
function openFirstDialog(orders: number): void {
  const { member, hasBegun } = state;
  if (!orders && !hasBegun) {
    if (!member) identityChoice('menu');
    else tellClosed();
  }
  if (visit.coupon !== null)
    Promise.resolve(member ? showMemberAccountActions() : showMemberAccount()).catch(tellFailure);
}

function retryLater(): void {
  clearTimeout(retryTimer);
  // A hidden page reads nothing; it tries again as soon as somebody looks at it.
  retryTimer = setTimeout(() => document.visibilityState === 'visible' && init(), catalogRetryDelay);
  catalogRetryDelay = Math.min(2 * catalogRetryDelay, LONGEST_RETRY_MS);
}

function showUnavailable(failure: unknown): void {
  for (const id of ['guest-company-name', 'guest-header-store', 'guest-table', 'customer-ongoing-orders'])
    document.getElementById(id)!.textContent = '';
  draw(
    document.getElementById('guest-products')!,
    html`<div class="empty" role="alert"><strong>${tr(catalogTerms().unavailable)}</strong><p>${failureText(failure)}</p></div>`,
  );
}
