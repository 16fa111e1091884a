export { chooseMember, openMemberPicker } from './member-choice';
export {
  currentCashierMembers,
  keepCashierMembers,
  keepMemberPortraits,
  refreshMemberActions,
  stopCashierMemberPortraits,
} from './members-view';
export { clearOpeningCash, deleteOpeningCashDigit, typeOpeningCashDigit } from './opening-cash';
export { cashierOrderHistory, cashierOrderHistoryQuery, orderHistoryUpdateNotice } from './order-history';
export { filterCashierOrders, showCashierOrder, showCashierOrderPage } from './order-list-choice';
export { cashierOrderDateKey, cashierOrderDateLabel, cashierOrderPayments } from './order-texts';
export {
  addItemsToTableOrder,
  bindCashierOrderCancellation,
  cashierMessages,
  cashierOfflineAttendance,
  cashierOrdersReference,
  cashierSeasonalPricing,
  cashierShiftRecords,
  cashierTableSetup,
  editPlacedOrderItems,
  mountCashierQrApprovals,
  normalizeCashierHistoryFilters,
  openCashierOrderDate,
  openMemberCouponGift,
  openMemberPointGift,
  openOrderCancellation,
  openPosMemberTopup,
  openSavedHandover,
  openTableOrder,
  openTemporaryGuestQrGenerator,
  placedOrderItemsShortcut,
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
  runPlacedOrderOperation,
  saveTableOrderEdit,
  selectCashierOrder,
  startCashierSetupOrder,
  startCashierShift,
  submitAttendance,
} from './pending';
export { posCancellationPending } from './pending-cancellations';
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
