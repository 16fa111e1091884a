export { openPlacedOrderChange } from './bill/bill-change';
export { runPlacedOrderOperation } from './bill/bill-operations';
export { placedOrderItemsEditable, placedOrderItemsShortcut } from './bill/editable-items';
export { followShownBill } from './bill/follow-shown-bill';
export { editPlacedOrderItems, openPlacedOrderItems } from './bill/item-editor';
export { printKitchenRevision } from './bill/kitchen-change-tickets';
export { saveTableOrderEdit } from './bill/line-revision';
export { sendBillChange } from './bill/send-change';
export { openPlacedOrderSplit } from './bill/split-bill';
export { bindCashierOrderCancellation } from './cancellation/cancel-button';
export { openOrderCancellation } from './cancellation/order-cancellation';
export { posCancellationPending } from './cancellation/pending-cancellations';
export { cancellationServerOrderId } from './cancellation/server-order-id';
export { addItemsToTableOrder } from './floor/add-items-to-bill';
export { openTableOrder } from './floor/open-table-order';
export { startCashierSetupOrder } from './floor/start-order';
export { cashierTableSetup } from './floor/table-floor';
export { openTemporaryGuestQrGenerator } from './guest-qr/guest-qr-generator';
export { chooseMember, openMemberPicker } from './member-choice';
export { memberPortrait } from './member-portrait';
export {
  currentCashierMembers,
  keepCashierMembers,
  keepMemberPortraits,
  refreshMemberActions,
  stopCashierMemberPortraits,
} from './members-view';
export { clearOpeningCash, deleteOpeningCashDigit, typeOpeningCashDigit } from './opening-cash';
export { normalizeCashierHistoryFilters } from './orders/history-filters';
export { openCashierOrderDate } from './orders/order-date';
export { cashierOrderHistory, cashierOrderHistoryQuery, orderHistoryUpdateNotice } from './orders/order-history';
export { filterCashierOrders, showCashierOrder, showCashierOrderPage } from './orders/order-list-choice';
export { cashierOrderMatchesSearch } from './orders/order-search';
export { cashierOrderDateKey, cashierOrderDateLabel, cashierOrderPayments } from './orders/order-texts';
export { cashierOrdersReference, patchOrdersView } from './orders/orders-view';
export { receiptSections } from './orders/receipt-panel';
export {
  cashierMessages,
  cashierOfflineAttendance,
  cashierSeasonalPricing,
  cashierShiftRecords,
  mountCashierQrApprovals,
  openMemberCouponGift,
  openMemberPointGift,
  openPosMemberTopup,
  openSavedHandover,
  printCashierShift,
  removePosMemberCard,
  renderCashierAttendance,
  renderCashierBookkeeping,
  renderCashierMembers,
  renderCashierMessages,
  renderCashierSalesReports,
  renderCashierShift,
  renderCashierSoldOut,
  reservationPage,
  startCashierShift,
  submitAttendance,
} from './pending';
export { sharedPrintPreviewFrame } from './print-preview-frame';
export { cashierTemplateGroups } from './print-template-options';
export { startReservationBill } from './reservation-bill';
export { filterReservations, toggleReservationSearch } from './reservation-filters';
export { setReservationStatus } from './reservation-status';
export { cancelTableOrderEdit, changeTableLine, closeTableOrder, showTableGroup } from './selected-bill';
export { showPastShift, showShiftView } from './shift-choice';
export {
  cashierShiftBelongsTo,
  cashierShiftCacheKey,
  cashierShiftTabs,
  cashierShiftUnavailable,
  clearCashierShiftRecords,
  loadCashierShiftViewSummary,
} from './shift-records';
