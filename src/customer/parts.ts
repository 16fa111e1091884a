/** What the parts of the menu page do for each other, and where each of them lives. */
export { mountCustomerOrders } from './additions/follow-orders';
export {
  openQueue,
  orderClosed,
  refreshAvailability,
  renderTakeawayStatus,
  tellClosed,
} from './availability/ordering-availability';
export { showCustomerTab } from './frame/section-tabs';
export { showMemberAccountActions } from './member/account-actions';
export { identityChoice, type ReturnTarget } from './member/identity-choice';
export { renderCustomerMembership, showMemberAccount, updateMemberUi } from './member/member-header';
export { memberLogin } from './member/member-login';
export { memberSignup } from './member/member-signup';
export { openReservation } from './reservation/open-reservation';
export {
  forgetReviewOrders,
  readReviewOrders,
  refreshReviewEligibility,
  rememberReviewOrder,
} from './reviews/review-orders';
export { renderReviews } from './reviews/reviews-panel';
export { followLivePreview } from './shop/live-preview';
export { updatePublicMetadata } from './shop/page-metadata';
export { applyCustomerBranding } from './shop/shop-branding';
export { applyCustomerStoreInfo } from './shop/shop-facts';
export { openCustomerTableScanner } from './table-switch/table-switch';
export { followBill, reviewCart } from './tray/checkout-tray';
export { selectCustomerTip } from './tray/tray-tip';
