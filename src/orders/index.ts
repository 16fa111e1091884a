export { cancelOrder } from './cancel-order';
export { setKitchenStatus } from './kitchen-status';
export { posLiveInputFocused, refreshPosFromLiveEvent } from './live-refresh';
export { syncNotificationButton } from './notification-button';
export { paymentDescription } from './payment-description';
export { rememberPaymentMethodSettings } from './payment-settings';
export {
  catchUpApprovedQrPrints,
  catchUpQrOrders,
  connectOrderPush,
  invalidatePosTransactionData,
  loadOperationalNotifications,
  openImportedOrderRequests,
  openNotifications,
  openPaidOrderReopen,
  orderHistoryMarkup,
  paidOrderReopenButton,
  placeLegacyOrderDrafts,
  primeOrderPushAudio,
  refreshLocalPushedOrder,
  renderLibraryOrders,
  renderOrders,
  showOrderPushBanner,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
} from './pending';
export { viewOrder } from './view-order';
