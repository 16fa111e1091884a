export { acknowledgeQrOrderAlarm } from './alerts/alarm-acknowledgement';
export { enableOrderSystemNotifications, testOrderPush } from './alerts/alert-settings';
export { syncNativeOrderStream } from './alerts/native-order-stream';
export { loadOperationalNotifications, openNotifications } from './alerts/operational-notifications';
export { showOrderPushBanner } from './alerts/order-banner';
export { primeOrderPushAudio } from './alerts/order-tones';
export { cancelOrder } from './cancel-order';
export { setKitchenStatus } from './detail/kitchen-status';
export { viewOrder } from './detail/order-detail';
export { orderHistoryMarkup } from './detail/order-history';
export { paymentDescription } from './detail/payment-description';
export { renderOrders } from './lists/order-lists';
export { legacyReportNav } from './lists/report-tabs';
export { connectOrderPush, reconnectOrderPush } from './live/connection';
export { posLiveInputFocused, refreshPosFromLiveEvent } from './live/live-refresh';
export { rememberPaymentMethodSettings } from './live/payment-settings';
export { refreshLocalPushedOrder } from './live/pushed-orders';
export { readPosQrApprovals } from './live/qr-backlog';
export { catchUpApprovedQrPrints, printApprovedQrRequest, startPosQrBacklogAfterPaint } from './live/qr-prints';
export { catchUpQrOrders } from './live/qr-requests';
export { invalidatePosTransactionData } from './live/transaction-data';
export {
  openImportedOrderRequests,
  placeLegacyOrderDrafts,
  renderLibraryOrders,
} from './pending';
export { openPaidOrderReopen } from './reopen/order-reopen';
export { paidOrderReopenButton } from './reopen/reopen-button';
