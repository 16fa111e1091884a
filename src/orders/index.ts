export { setKitchenStatus } from './kitchen-status';
export { syncNotificationButton } from './notification-button';
export {
  cancelOrder,
  catchUpApprovedQrPrints,
  catchUpQrOrders,
  connectOrderPush,
  invalidatePosTransactionData,
  loadOperationalNotifications,
  openImportedOrderRequests,
  openNotifications,
  openPaidOrderReopen,
  placeLegacyOrderDrafts,
  posLiveInputFocused,
  primeOrderPushAudio,
  refreshPosFromLiveEvent,
  renderLibraryOrders,
  renderOrders,
  showOrderPushBanner,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
  viewOrder,
} from './pending';
