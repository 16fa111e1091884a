export { setKitchenStatus } from './kitchen-status';
export { syncNotificationButton } from './notification-button';
export {
  cancelOrder,
  catchUpApprovedQrPrints,
  catchUpQrOrders,
  connectOrderPush,
  loadOperationalNotifications,
  openImportedOrderRequests,
  openNotifications,
  openPaidOrderReopen,
  placeLegacyOrderDrafts,
  primeOrderPushAudio,
  refreshPosFromLiveEvent,
  renderLibraryOrders,
  renderOrders,
  showOrderPushBanner,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
  viewOrder,
} from './pending';
