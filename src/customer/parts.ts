/** What the parts of the menu page do for each other, and where each of them lives. */
export { mountCustomerOrders } from './additions/follow-orders';
export {
  openQueue,
  orderClosed,
  refreshAvailability,
  renderTakeawayStatus,
  showClosedOrder,
} from './availability/ordering-availability';
export { showCustomerTab } from './frame/section-tabs';
export {
  // reviews
  forgetReviewOrders,
  // who orders
  identityChoice,
  memberLogin,
  memberSignup,
  openReservation,
  readReviewOrders,
  refreshReviewEligibility,
  rememberReviewOrder,
  renderCustomerMembership,
  renderReviews,
  showMemberAccount,
  showMemberAccountActions,
  updateMemberUi,
} from './pending';
export { followLivePreview } from './shop/live-preview';
export { updatePublicMetadata } from './shop/page-metadata';
export { applyCustomerBranding } from './shop/shop-branding';
export { openCustomerTableScanner } from './table-switch/table-switch';
export { reviewCart } from './tray/checkout-tray';
export { selectCustomerTip } from './tray/tray-tip';
