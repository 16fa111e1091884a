export { dropPosSettingsApproval, posSettingsEditable } from './admin-approvals';
export { cashierCheckoutChoices, chooseCashierBill } from './checkout-choices';
export { clearTicket } from './clear-ticket';
export { controlIcon } from './control-icons';
export {
  cashierDisplayStoreKey,
  clearCustomerDisplay,
  customerDisplayController,
  customerDisplayEnabled,
  publishCustomerCart,
  publishCustomerOrder,
  publishCustomerSnapshot,
  resetCustomerReview,
} from './customer-display-publishing';
export {
  bindCashierOlderOrders,
  openPlacedOrderCancellation,
  repaintCashierFloor,
  toggleTableOrderOperations,
} from './floor-actions';
export { cashierTableShape, guestQrLifetime } from './floor-labels';
export { keepFrameSteady } from './frame-upkeep';
export { addToLine, takeFromLine } from './line-quantity';
export { cashierMemberButton } from './member-button';
export { posCatalogMenuLocked } from './menu-lock';
export { cartOrderPayload } from './order-payload';
export {
  deleteGuestDigit,
  leaveOrderSetup,
  toggleTicketPromotions,
  toggleTicketSetting,
  typeGuestDigit,
} from './order-setup';
export {
  buildOfflineLocalOrder,
  cashierSavedDrafts,
  checkoutCurrentTicket,
  holdCurrentTicket,
  newCashierTicket,
  openLinePriceEditor,
  openManualDiscount,
  openTicketDetails,
  repriceCart,
  repriceLocalOrder,
  resetCurrentTicket,
  resumeCashierDraft,
  saveCurrentTicketDraft,
  showCashierServiceDrafts,
  submitOrder,
  syncCartMeta,
  toggleTicketOperations,
} from './pending';
export {
  cancellationHasPayment,
  canSplitPlacedOrder,
  cashierBoardUnpaidOrders,
  cashierCheckoutBill,
  cashierUnpaidOrder,
  tableOpenOrder,
} from './placed-order-rules';
export { watchRegisterActivity } from './register-auto-lock';
export {
  cashierDock,
  cashierDockActionState,
  cashierDockPrimaryAction,
  refreshCashierDockAction,
} from './register-dock';
export { cashierShell, cashierTop, referenceTabs } from './register-frame';
export { cashierRail } from './register-rail';
export { cashierNavItems, cashierViewAllowed } from './register-views';
export { mountCashierTableNameSort } from './table-name-sort';
export { changeTicketChannel } from './ticket-channel';
export {
  cashierTicketSalesType,
  ensureSalesTypeSelection,
  salesTypeRows,
  selectedSalesTypeName,
  selectPosOrderChannel,
  selectPosSalesType,
} from './ticket-sales-type';
export { selectCashierTable } from './ticket-table';
