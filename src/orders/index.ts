export { cancelOrder } from './cancel-order';
export { posLiveInputFocused, refreshPosFromLiveEvent } from './live/live-refresh';
export { rememberPaymentMethodSettings } from './live/payment-settings';
export { paymentDescription } from './payment-description';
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
export { setKitchenStatus, viewOrder } from './view-order';
