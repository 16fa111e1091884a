export { acknowledgeQrOrderAlarm } from './alerts/alarm-acknowledgement';
export { enableOrderSystemNotifications, testOrderPush } from './alerts/alert-settings';
export { syncNativeOrderStream } from './alerts/native-order-stream';
export { loadOperationalNotifications, openNotifications } from './alerts/operational-notifications';
export { showOrderPushBanner } from './alerts/order-banner';
export { primeOrderPushAudio } from './alerts/order-tones';
export { cancelOrder } from './cancel-order';
export { connectOrderPush, reconnectOrderPush } from './live/connection';
export { posLiveInputFocused, refreshPosFromLiveEvent } from './live/live-refresh';
export { rememberPaymentMethodSettings } from './live/payment-settings';
export { refreshLocalPushedOrder } from './live/pushed-orders';
export { readPosQrApprovals } from './live/qr-backlog';
export { catchUpApprovedQrPrints, printApprovedQrRequest, startPosQrBacklogAfterPaint } from './live/qr-prints';
export { catchUpQrOrders } from './live/qr-requests';
export { invalidatePosTransactionData } from './live/transaction-data';
export { paymentDescription } from './payment-description';
export {
  openImportedOrderRequests,
  openPaidOrderReopen,
  orderHistoryMarkup,
  paidOrderReopenButton,
  placeLegacyOrderDrafts,
  renderLibraryOrders,
  renderOrders,
} from './pending';
export { setKitchenStatus, viewOrder } from './view-order';
