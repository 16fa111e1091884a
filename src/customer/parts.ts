/** What the parts of the menu page do for each other, and where each of them lives. */
export {
  openQueue,
  orderClosed,
  refreshAvailability,
  renderTakeawayStatus,
  showClosedOrder,
} from './availability/ordering-availability';
export { showCustomerTab } from './frame/section-tabs';
export {
  // who orders
  identityChoice,
  memberSignup,
  // the order
  mountCustomerOrders,
  openReservation,
  readReviewOrders,
  refreshReviewEligibility,
  renderCustomerMembership,
  renderReviews,
  reviewCart,
  selectCustomerTip,
  showMemberAccount,
  showMemberAccountActions,
  updateMemberUi,
} from './pending';
export { followLivePreview } from './shop/live-preview';
export { updatePublicMetadata } from './shop/page-metadata';
export { applyCustomerBranding } from './shop/shop-branding';
export { openCustomerTableScanner } from './table-switch/table-switch';
