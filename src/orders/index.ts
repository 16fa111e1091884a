export { setKitchenStatus } from './kitchen-status';
export {
  cancelOrder,
  catchUpQrOrders,
  connectOrderPush,
  openImportedOrderRequests,
  openPaidOrderReopen,
  placeLegacyOrderDrafts,
  refreshPosFromLiveEvent,
  renderLibraryOrders,
  renderOrders,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
  viewOrder,
} from './pending';
