export {
  cancelOrder,
  catchUpQrOrders,
  connectOrderPush,
  invalidatePosTransactionData,
  refreshPosFromLiveEvent,
  renderLibraryOrders,
  renderOrders,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
} from './pending';
