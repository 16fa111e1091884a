export { attendanceEvidenceButtons, viewAttendanceEvidence } from './attendance/attendance-evidence';
export { runPlacedOrderOperation } from './bill/bill-operations';
export { takeDeliveredBills } from './bill/follow-shown-bill';
export { editPlacedOrderItems } from './bill/item-editor';
export { saveTableOrderEdit } from './bill/line-revision';
export { openOrderCancellation } from './cancellation/order-cancellation';
export { cancellationServerOrderId } from './cancellation/server-order-id';
export { connectOperations } from './connect-operations';
export { addItemsToTableOrder } from './floor/add-items-to-bill';
export { openTableOrder } from './floor/open-table-order';
export { startCashierSetupOrder } from './floor/start-order';
export { openTemporaryGuestQrGenerator } from './guest-qr/guest-qr-generator';
export { openMemberCouponGift } from './members/member-coupon-gift';
export { openMemberPointGift } from './members/member-point-gift';
export { memberPortrait } from './members/member-portrait';
export { chooseMember, openMemberPicker, refreshMemberActions } from './members/members-view';
export { removePosMemberCard } from './members/remove-member-card';
export { readOpenOrders } from './messages/message-alerts';
export {
  filterCashierOrders,
  followDeliveredOrder,
  openBillAnywhere,
  showCashierOrder,
  showCashierOrderPage,
  showReopenedOrder,
} from './orders/order-list-choice';
export { cashierOrderMatchesSearch } from './orders/order-search';
export { sharedPrintPreviewFrame } from './print-preview-frame';
export { cashierTemplateGroups } from './print-template-options';
export { startReservationBill } from './reservations/reservation-bill';
export { filterReservations, setReservationStatus, toggleReservationSearch } from './reservations/reservation-controls';
export { openPosReservation } from './reservations/reservation-editor';
export { channelMark } from './sales-reports/report-orders';
export { salesFigure, salesPanel, salesTrend } from './sales-reports/sales-report-content';
export {
  cancelTableOrderEdit,
  changeTableLine,
  closeTableOrder,
  leaveView,
  showTableGroup,
} from './selected-bill';
export { printCashierShift } from './shifts/print-cashier-shift';
export { startCashierShift } from './shifts/register-shifts';
export { openSavedHandover } from './shifts/saved-handover';
export {
  clearOpeningCash,
  deleteOpeningCashDigit,
  showPastShift,
  showShiftView,
  typeOpeningCashDigit,
} from './shifts/shift-controls';
export { cashierShiftBelongsTo } from './shifts/shift-records';
export { openPosMemberTopup } from './topup/member-topup-entry';
