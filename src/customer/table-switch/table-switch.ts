/*
 * Moves the open menu page and its cart to the table whose QR code the guest has scanned. The
 * scanner passes the text to `applyScannedTableQr`, which reads that table's menu, checks it
 * against the cart and only then lets `sitDown` change the shared `state` and the visit. Errors
 * thrown before that point go back to the scanner and leave both as they were. Afterwards the tray
 * is opened anew and filled with what the guest had typed.
 */
import type { GuestCartLine, PublicMenuReply } from '../../shared/records';
import type { GuestReply } from '../../shared/requests/service/guests';
import { updateCart } from '../cart/guest-cart';
import { renderCustomerCategories } from '../catalog/category-chips';
import { productRows } from '../catalog/product-grid';
import { pageLanguage, tr } from '../frame/language';
import { rememberCheckout } from '../frame/menu-dialog';
import { takeMenu } from '../frame/menu-reading';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { scrollToTop } from '../frame/section-tabs';
import { sitDownAt, storePath, visit } from '../frame/visit';
import {
  applyCustomerBranding,
  mountCustomerOrders,
  renderReviews,
  reviewCart,
  showCustomerTab,
  updateMemberUi,
} from '../parts';
import { isSending } from '../tray/send-button';
import { cartForScannedTable } from './cart-at-table';

/** Lets the guest scan the code on their table, which makes their order one for that table. */
export function openCustomerTableScanner(): void {
  const { storePublicId } = visit;
  globalThis.NalvoCustomerQrScanner?.open({ storePublicId, onResult: applyScannedTableQr, tr });
}

/** Takes the page and its cart to the table of a scanned link. Until the service has confirmed it, nothing changes. */
async function applyScannedTableQr(text: string, { signal }: { signal?: AbortSignal } = {}): Promise<void> {
  if (hasSubmittedOrder())
    throw new Error(tr('A submitted order cannot be moved to another table here. Please ask the cashier.'));
  const code = globalThis.NalvoCustomerQrScanner!.tableCodeFromQr(text, visit.storePublicId, location.href);
  // Holds on to the very array that will be priced, so that the check after the wait can tell
  // whether another has taken its place.
  const { cart } = state;
  const query = new URLSearchParams({ table: code, lang: pageLanguage() });
  const reply = await request<GuestReply<'GET /menu'>>(storePath(`/menu?${query}`), signal && { signal }).catch(
    failure => {
      // A scan that was called off is no failure to tell the guest about, so it becomes null;
      // other failures go on to the scanner.
      if (signal?.aborted) return null;
      throw failure;
    },
  );
  // The signal is asked again because the scan may have been called off although a reply came.
  if (!reply || signal?.aborted) return;
  // Without this, the page could sit down at a table that the service did not confirm.
  if (reply.table?.code !== code) throw new Error(tr('Unable to verify this table. Please try again.'));
  // Only an explicit false refuses; a menu without this setting lets the guest go on.
  if (reply.ordering_rules.dine_in_enabled === false)
    throw new Error(tr('Dine-in ordering is unavailable at this store.'));
  // Repeats the first check, since an order may have been sent while the service was answering.
  if (state.cart !== cart || hasSubmittedOrder())
    throw new Error(tr('Your order changed while scanning. Please review your cart and try again.'));

  // Throws when something can't be had, so it has to come before `sitDown` changes anything.
  const lines = cartForScannedTable(cart, reply);
  rememberCheckout();
  // Taken before the page is drawn anew. A draft counts only while its form is on the page;
  // otherwise nothing is filled in later.
  const typed = document.getElementById('guest-checkout') && state.checkoutDraft;
  sitDown(code, reply, lines);
  await mountCustomerOrders();
  if (state.cart.length) {
    await reviewCart();
    if (typed) fillCheckout(typed);
  } else {
    showCustomerTab('order');
    scrollToTop(document.getElementById('guest-products')!);
  }
  toast(tr('Table verified. Your order is now dine-in.'));
}

function hasSubmittedOrder(): boolean {
  return !!(state.addToOrder || state.unpaidOrder || state.pendingRequest) || isSending();
}

function sitDown(code: string, reply: PublicMenuReply, lines: GuestCartLine[]): void {
  // The visit and the state come first, since several of the steps below get no arguments and have
  // to find the new table in place. The category goes back to `all` because the old one may not
  // exist on this menu.
  sitDownAt(code);
  Object.assign(state, { cart: lines, orderChannel: 'dine_in', category: 'all' });
  takeMenu(reply);
  applyCustomerBranding(reply);
  renderCustomerCategories(reply);
  updateMemberUi();
  renderReviews();
  productRows();
  updateCart();
}

const KEPT_FIELDS = ['guest_name', 'guest_count', 'voucher_code', 'coupon_code'];

/** Puts what was typed into the table's own form, as far as that has a place for it. */
function fillCheckout(typed: Record<string, string>): void {
  const form = document.getElementById('guest-checkout') as HTMLFormElement | null;
  for (const name of KEPT_FIELDS) {
    const field = form?.elements.namedItem(name) as HTMLInputElement | HTMLSelectElement | null;
    const value = typed[name];
    if (!field || value === undefined) continue;
    // A select without a matching option would end up with nothing selected, so it keeps its own
    // value instead.
    const isOffered = !('options' in field) || [...field.options].some(option => option.value === value);
    if (isOffered) field.value = value;
  }
  const chosen = (typed['coupon_code'] ?? '').split(',');
  const coupons = [...document.querySelectorAll<HTMLInputElement>('#guest-modal [data-coupon-code]')];
  for (const coupon of coupons) coupon.checked = chosen.includes(coupon.value);
  // Setting `checked` from code fires no event. One `change` after the last box lets listeners
  // work from the finished set; without coupons there is nothing to tell.
  coupons[0]?.dispatchEvent(new Event('change', { bubbles: true }));
}
