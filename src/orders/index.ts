export { cancelOrder } from './cancel-order';
export { posLiveInputFocused, refreshPosFromLiveEvent } from './live-refresh';
export { paymentDescription } from './payment-description';
export { rememberPaymentMethodSettings } from './payment-settings';
export {
  catchUpApprovedQrPrints,
  catchUpQrOrders,
  connectOrderPush,
  enableOrderSystemNotifications,
  invalidatePosTransactionData,
  loadOperationalNotifications,
  openImportedOrderRequests,
  openNotifications,
  openPaidOrderReopen,
  orderHistoryMarkup,
  paidOrderReopenButton,
  placeLegacyOrderDrafts,
  primeOrderPushAudio,
  reconnectOrderPush,
  refreshLocalPushedOrder,
  renderLibraryOrders,
  renderOrders,
  showOrderPushBanner,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
  testOrderPush,
} from './pending';
export { setKitchenStatus, viewOrder } from './view-order';
