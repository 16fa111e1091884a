export {
  cancelOrder,
  catchUpQrOrders,
  connectOrderPush,
  renderLibraryOrders,
  renderOrders,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
} from './pending';
