export {
  cancelOrder,
  catchUpQrOrders,
  connectOrderPush,
  posLiveInputFocused,
  refreshPosFromLiveEvent,
  renderLibraryOrders,
  renderOrders,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
} from './pending';
