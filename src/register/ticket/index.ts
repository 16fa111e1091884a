export {
  approvalCancelled,
  authorizePosLinePrice,
  authorizePosMenuPrice,
  requestPosAdminApproval,
} from './admin-approvals';
export { cartLineMeta, cartLineMinimum, lineToppingPrice } from './cart-line-rules';
export { cancelPendingCartPreview, cartPricingKey, dropCartPreview, requestCartPreview } from './cart-preview';
export { cashierCatalogMenu, changePosCatalogMenu, posCatalogMenuChoices } from './catalog-menu-choice';
export { cashierCheckoutChoices, chooseCashierBill } from './checkout-choices';
export { checkoutPricingRequest, checkoutPricingTarget } from './checkout-pricing-request';
export { clearTicket } from './clear-ticket';
export { itemPrices, posComboPrice, posItemPrice } from './client-pricing';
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
export { showTicketDraftConflict } from './drafts/draft-conflict';
export { holdCurrentTicket } from './drafts/hold-ticket';
export { newCashierTicket } from './drafts/new-ticket';
export { resumeCashierDraft } from './drafts/resume-draft';
export { cashierServiceDrafts, showCashierServiceDrafts } from './drafts/service-drafts';
export { setTicketAside } from './drafts/set-ticket-aside';
export {
  cashierSavedDrafts,
  discardCurrentTicketDraft,
  preservePendingTicketOnPageHide,
  saveCurrentTicketDraft,
  ticketDraftScope,
} from './drafts/ticket-draft';
export {
  bindCashierOlderOrders,
  openPlacedOrderCancellation,
  patchCashierFloor,
  repaintCashierFloor,
  toggleTableOrderOperations,
} from './floor-actions';
export { guestQrLifetime } from './floor-labels';
export { keepFrameSteady } from './frame-upkeep';
export { posItemPriceRange } from './item-price-range';
export { cartLineFlags, measuredQuantity, orderLineMeasureFromSnapshot, saleUnitHint } from './line-measures';
export { openLinePriceEditor } from './line-price-editor';
export { addToLine, takeFromLine } from './line-quantity';
export { localCartQuote, localPricingLines, repriceLocalOrder } from './local-pricing-lines';
export { openManualDiscount } from './manual-discount';
export { memberCardBenefit } from './member-benefit';
export { cashierMemberButton } from './member-button';
export { posCatalogMenuLocked } from './menu-lock';
export { operationReasonsFor, useCartReason, withOperationReason } from './operation-reasons';
export {
  deleteGuestDigit,
  leaveOrderSetup,
  toggleTicketPromotions,
  toggleTicketSetting,
  typeGuestDigit,
} from './order-setup';
export {
  cancellationHasPayment,
  canSplitPlacedOrder,
  cashierBoardUnpaidOrders,
  cashierCheckoutBill,
  cashierUnpaidOrder,
  tableOpenOrder,
} from './placed-order-rules';
export { checkoutCurrentTicket } from './placing/checkout-hand-off';
export { notifyKitchenPrintSetup, printKitchenRoutes, reserveKitchenPrintWindow } from './placing/kitchen-print-routes';
export { buildOfflineLocalOrder } from './placing/offline-order-build';
export { cartOrderPayload } from './placing/order-payload';
export { submitOrder } from './placing/order-placement';
export { beginNextTicket } from './placing/pay-placed-ticket';
export { printForKitchen } from './placing/placed-kitchen-print';
export { printPlacedCashier } from './placing/placed-order-prints';
export { mayHaveArrived } from './placing/placement-identity';
export { rememberSavedBillStatus, showSettledSavedBill } from './placing/saved-bill-status';
export { refreshCart } from './refresh-cart';
export { watchRegisterActivity } from './register-auto-lock';
export {
  cashierDock,
  cashierDockActionState,
  cashierDockPrimaryAction,
  refreshCashierDockAction,
} from './register-dock';
export { cashierShell, cashierTop, referenceTabs } from './register-frame';
export { cashierRail, refreshCashierRail } from './register-rail';
export { cashierNavItems, cashierViewAllowed } from './register-views';
export { repriceCart } from './reprice-cart';
export { resetCurrentTicket } from './reset-ticket';
export { saleUnitFields, saleUnitSnapshot } from './sale-units';
export { posMultiMenuControls } from './sales-type-lists';
export { posSelectedMenuUnavailable } from './selected-menu';
export {
  dropPosSettingsApproval,
  lockPosSettings,
  posSettingsEditable,
  revokePosSettingsApproval,
  unlockPosSettings,
} from './settings-approval';
export { mountCashierTableNameSort } from './table-name-sort';
export { changeTicketChannel } from './ticket-channel';
export { openTicketDetails } from './ticket-details-dialog';
export { keepTypedHeader, syncCartMeta } from './ticket-header-fields';
export { toggleTicketOperations } from './ticket-operations';
export { cashierTicket, paintCartPanel } from './ticket-panel';
export {
  cashierTicketSalesType,
  ensureSalesTypeSelection,
  firstSalesType,
  salesTypeRows,
  selectedSalesTypeName,
  selectPosOrderChannel,
  selectPosSalesType,
} from './ticket-sales-type';
export { refuseWhileSending } from './ticket-state';
export { selectCashierTable } from './ticket-table';
export { groupedItemVariants } from './variant-groups';
