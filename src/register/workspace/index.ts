export {
  currentCashierMembers,
  keepCashierMembers,
  keepMemberPortraits,
  refreshMemberActions,
  stopCashierMemberPortraits,
} from './members-view';
export { cashierOrderHistory, cashierOrderHistoryQuery, orderHistoryUpdateNotice } from './order-history';
export { cashierOrderDateKey, cashierOrderDateLabel, cashierOrderPayments } from './order-texts';
export {
  bindCashierOrderCancellation,
  cashierMessages,
  cashierOfflineAttendance,
  cashierOrdersReference,
  cashierSeasonalPricing,
  cashierShiftRecords,
  cashierTableSetup,
  mountCashierQrApprovals,
  normalizeCashierHistoryFilters,
  openCashierOrderDate,
  openOrderCancellation,
  openSavedHandover,
  placedOrderItemsShortcut,
  renderCashierAttendance,
  renderCashierBookkeeping,
  renderCashierMembers,
  renderCashierMessages,
  renderCashierSalesReports,
  renderCashierShift,
  renderCashierSoldOut,
  reservationPage,
  selectCashierOrder,
  submitAttendance,
} from './pending';
export { posCancellationPending } from './pending-cancellations';
export { sharedPrintPreviewFrame } from './print-preview-frame';
export { cashierTemplateGroups } from './print-template-options';
export {
  cashierShiftBelongsTo,
  cashierShiftCacheKey,
  cashierShiftTabs,
  cashierShiftUnavailable,
  clearCashierShiftRecords,
  loadCashierShiftViewSummary,
} from './shift-records';
