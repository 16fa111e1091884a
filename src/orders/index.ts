export {
  catchUpQrOrders,
  connectOrderPush,
  renderLibraryOrders,
  renderOrders,
  startPosQrBacklogAfterPaint,
  syncNativeOrderStream,
} from './pending';
