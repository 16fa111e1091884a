/** What the parts of the menu page do for each other, and where each of them lives. */
export { showCustomerTab } from './frame/section-tabs';
export {
  // the outlet's own face
  applyCustomerBranding,
  followLivePreview,
  // who orders
  identityChoice,
  // the order
  mountCustomerOrders,
  openCustomerTableScanner,
  // whether the outlet takes orders, and its queue
  openQueue,
  openReservation,
  orderClosed,
  readReviewOrders,
  refreshAvailability,
  refreshReviewEligibility,
  renderCustomerMembership,
  renderReviews,
  renderTakeawayStatus,
  reviewCart,
  selectCustomerTip,
  showClosedOrder,
  showMemberAccount,
  showMemberAccountActions,
  updateMemberUi,
  updatePublicMetadata,
} from './pending';
