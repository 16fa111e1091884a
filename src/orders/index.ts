export {
  cancelOrder,
  catchUpQrOrders,
  connectOrderPush,
  invalidatePosTransactionData,
  posLiveInputFocused,
  refreshPosFromLiveEvent,
  renderLibraryOrders,
  renderOrders,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
} from './pending';
