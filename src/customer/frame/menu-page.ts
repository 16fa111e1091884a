import { leaveKeysToWords } from '../../shared/page/focus';
import { takePlainText } from '../../shared/page/plain-text';
import { followFingers } from '../../shared/page/steady-list';
import { keepNumbersFromWheel, typeOverNumbers } from '../../shared/page/type-over';
import { showInitials } from '../catalog/product-card';
import { productRows } from '../catalog/product-grid';
import {
  applyCustomerBranding,
  applyCustomerStoreInfo,
  followBill,
  followLivePreview,
  orderClosed,
  readReviewOrders,
  refreshAvailability,
  renderReviews,
  reviewCart,
  showMemberAccount,
  updateMemberUi,
} from '../parts';
import { onPress } from './menu-clicks';
import { isDialogOpen } from './menu-dialog';
import { init, isMenuOld, refreshMenu, tryAgainNow } from './menu-reading';
import { state } from './menu-state';
import { clearNotices, tellFailure } from './notices';
import { onlineOrderChannel } from './order-channels';
import { readVisit, visit } from './visit';

const SCROLLED_PX = 14;

/** Starts the menu page, from top to bottom. */
export function startMenuPage(): void {
  readVisit();
  state.reviewOrders = readReviewOrders();
  followLivePreview();
  listen();
  void init();
}

function listen(): void {
  const press = (id: string, run: () => unknown) =>
    document.getElementById(id)!.addEventListener('click', () => {
      Promise.resolve(run()).catch(tellFailure);
    });
  document.addEventListener('click', onPress);
  leaveKeysToWords();
  takePlainText();
  followFingers();
  typeOverNumbers();
  keepNumbersFromWheel();
  press('guest-cart-button', () => {
    // The tray itself shows what was added.
    clearNotices();
    return reviewCart();
  });
  press('guest-account', () => showMemberAccount());
  document.getElementById('guest-search')!.addEventListener('input', ({ target }) => {
    state.hasBegun = true;
    productRows((target as HTMLInputElement).value);
  });
  // A picture's failure doesn't travel upwards.
  document.addEventListener('error', showInitials, true);
  document.getElementById('guest-cart-button')!.addEventListener('animationend', ({ currentTarget }) => {
    (currentTarget as Element).classList.remove('cart-bump');
  });
  addEventListener('zavpos-language-change', () => {
    if (!state.data) return;
    applyCustomerBranding(state.data);
    updateMemberUi();
    renderReviews();
    productRows();
    // Dishes have names of their own in each language. An open preview shows what isn't saved yet.
    if (!visit.previewMode) refreshMenu().catch(() => {});
  });
  addEventListener('scroll', () => document.body.classList.toggle('guest-scrolled', scrollY > SCROLLED_PX), {
    passive: true,
  });
  const comeBack = () => void lookAgain().catch(() => {});
  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && comeBack());
  // A phone that wakes up may have no network yet.
  addEventListener('online', comeBack);
}

/** Whoever comes back to the menu sees what is on sale now; and to their tray, that the outlet has opened. */
async function lookAgain(): Promise<void> {
  tryAgainNow();
  if (!state.data || state.catalogStale || visit.previewMode) return;
  if (isMenuOld() && isLookingAround()) {
    if (await refreshMenu(isLookingAround)) applyCustomerStoreInfo(state.data);
  } else if (orderClosed(onlineOrderChannel())) {
    await refreshAvailability();
    followBill();
  }
}

/** Whoever has chosen something hears of new prices and ended offers when they send it, compared with what they saw. */
function isLookingAround(): boolean {
  return state.customerTab === 'order' && !state.cart.length && !isDialogOpen();
}
