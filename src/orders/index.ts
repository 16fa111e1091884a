export {
  cancelOrder,
  catchUpQrOrders,
  connectOrderPush,
  refreshPosFromLiveEvent,
  renderLibraryOrders,
  renderOrders,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
} from './pending';
