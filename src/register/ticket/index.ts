export {
  approvalCancelled,
  authorizePosLinePrice,
  authorizePosMenuPrice,
  requestPosAdminApproval,
} from '../approvals/admin-approvals';
export { operationReasonsFor, useCartReason, withOperationReason } from '../approvals/operation-reasons';
export {
  dropPosSettingsApproval,
  lockPosSettings,
  posSettingsEditable,
  revokePosSettingsApproval,
  unlockPosSettings,
} from '../approvals/settings-approval';
export { controlIcon } from '../frame/control-icons';
export { keepFrameSteady } from '../frame/frame-upkeep';
export { watchRegisterActivity } from '../frame/register-auto-lock';
export {
  cashierDock,
  cashierDockActionState,
  cashierDockPrimaryAction,
  refreshCashierDockAction,
} from '../frame/register-dock';
export { cashierShell, cashierTop, referenceTabs } from '../frame/register-frame';
export { cashierRail, refreshCashierRail } from '../frame/register-rail';
export { cashierNavItems, cashierViewAllowed } from '../frame/register-views';
export { cartLineMeta, cartLineMinimum } from './cart-line-rules';
export { cashierCatalogMenu, changePosCatalogMenu, posCatalogMenuChoices } from './channel/catalog-menu-choice';
export {
  bindCashierOlderOrders,
  openPlacedOrderCancellation,
  patchCashierFloor,
  repaintCashierFloor,
  toggleTableOrderOperations,
} from './channel/floor-actions';
export { guestQrLifetime } from './channel/floor-labels';
export { posCatalogMenuLocked } from './channel/menu-lock';
export {
  deleteGuestDigit,
  leaveOrderSetup,
  toggleTicketPromotions,
  toggleTicketSetting,
  typeGuestDigit,
} from './channel/order-setup';
export { posMultiMenuControls } from './channel/sales-type-lists';
export { posSelectedMenuUnavailable } from './channel/selected-menu';
export { mountCashierTableNameSort } from './channel/table-name-sort';
export { changeTicketChannel } from './channel/ticket-channel';
export {
  cashierTicketSalesType,
  ensureSalesTypeSelection,
  firstSalesType,
  salesTypeRows,
  selectedSalesTypeName,
  selectPosOrderChannel,
  selectPosSalesType,
} from './channel/ticket-sales-type';
export { selectCashierTable } from './channel/ticket-table';
export { cashierCheckoutChoices, chooseCashierBill } from './checkout-choices';
export { clearTicket } from './clear-ticket';
export {
  cashierDisplayStoreKey,
  clearCustomerDisplay,
  customerDisplayController,
  customerDisplayEnabled,
  publishCustomerCart,
  publishCustomerOrder,
  publishCustomerSnapshot,
  resetCustomerReview,
} from './display/customer-display-publishing';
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
export { addToLine, takeFromLine } from './panel/line-quantity';
export { cashierMemberButton } from './panel/member-button';
export { refreshCart } from './panel/refresh-cart';
export { openTicketDetails } from './panel/ticket-details-dialog';
export { keepTypedHeader, syncCartMeta } from './panel/ticket-header-fields';
export { toggleTicketOperations } from './panel/ticket-operations';
export { cashierTicket, paintCartPanel } from './panel/ticket-panel';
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
export { cancelPendingCartPreview, cartPricingKey, dropCartPreview, requestCartPreview } from './prices/cart-preview';
export { checkoutPricingRequest, checkoutPricingTarget } from './prices/checkout-pricing-request';
export { itemPrices, memberCardBenefit, posComboPrice, posItemPrice } from './prices/client-pricing';
export { posItemPriceRange } from './prices/item-price-range';
export { cartLineFlags, measuredQuantity, orderLineMeasureFromSnapshot, saleUnitHint } from './prices/line-measures';
export { openLinePriceEditor } from './prices/line-price-editor';
export { localCartQuote, localPricingLines, repriceLocalOrder } from './prices/local-pricing-lines';
export { openManualDiscount } from './prices/manual-discount';
export { repriceCart } from './prices/reprice-cart';
export { resetCurrentTicket } from './reset-ticket';
export { refuseWhileSending } from './ticket-state';
