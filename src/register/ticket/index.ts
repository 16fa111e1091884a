export { approvalCancelled, approveLinePrice, requestPosAdminApproval } from '../approvals/admin-approvals';
export {
  dropPosSettingsApproval,
  lockPosSettings,
  posSettingsEditable,
  revokePosSettingsApproval,
  unlockPosSettings,
} from '../approvals/settings-approval';
export { findPrinters, printGuestStickers } from '../deeds/deed-prints';
export { reserveKitchenPrintWindow } from '../deeds/kitchen-print-routes';
export { printPlacedKitchenLines } from '../deeds/placed-kitchen-print';
export { controlIcon } from '../frame/control-icons';
export { keepFrameSteady } from '../frame/frame-upkeep';
export { watchRegisterActivity } from '../frame/register-auto-lock';
export { cashierShell, cashierStage, cashierTop, worktopTools } from '../frame/register-frame';
export { countGuestOrders } from '../frame/register-rail';
export { cashierViewAllowed } from '../frame/register-views';
export { repaintCashierFloor, toggleTableOrderOperations } from './channel/floor-actions';
export { guestQrLifetime } from './channel/floor-texts';
export {
  changeTicketChannel,
  deleteGuestDigit,
  leaveOrderSetup,
  toggleTicketPromotions,
  toggleTicketSetting,
  typeGuestDigit,
} from './channel/order-setup';
export { selectCashierTable } from './channel/ticket-table';
export { clearTicket } from './clear-ticket';
export {
  cashierDisplayStoreKey,
  clearCustomerDisplay,
  customerDisplayController,
  publishCustomerOrder,
  resetCustomerReview,
} from './display/customer-display-publishing';
export { holdCurrentTicket } from './drafts/hold-ticket';
export { newCashierTicket } from './drafts/new-ticket';
export { resumeCashierDraft } from './drafts/resume-draft';
export { showCashierServiceDrafts } from './drafts/service-drafts';
export { takeBackToTicket } from './drafts/taken-back';
export { preservePendingTicketOnPageHide, saveCurrentTicketDraft } from './drafts/ticket-draft';
export { waitingTickets } from './drafts/waiting-tickets';
export { billFace, billInHand, replaceBill, showBillOperations } from './open-bill';
export { keepBillAddress } from './panel/bill-address';
export { addToLine, takeFromLine } from './panel/line-quantity';
export { refreshCart } from './panel/refresh-cart';
export { openTicketDetails } from './panel/ticket-details-dialog';
export { keepTypedHeader, syncCartMeta } from './panel/ticket-header-fields';
export { toggleTicketOperations } from './panel/ticket-operations';
export { paintCartPanel } from './panel/ticket-panel';
export { cancellationHasPayment } from './placed-order-rules';
export { checkoutCurrentTicket } from './placing/checkout-hand-off';
export { followClosedBill } from './placing/closed-bill';
export { buildOfflineLocalOrder, orderedLine } from './placing/offline-order-build';
export { cartOrderPayload } from './placing/order-payload';
export { submitOrder } from './placing/order-placement';
export { dropCartPreview, requestCartPreview } from './prices/cart-preview';
export { billOffersToCheck } from './prices/earned-offers';
export { orderLineMeasureFromSnapshot } from './prices/line-measures';
export { openLinePriceEditor } from './prices/line-price-editor';
export { localPricingLines, repriceLocalOrder } from './prices/local-pricing-lines';
export { openManualDiscount } from './prices/manual-discount';
export { followPriceHours } from './prices/price-hours';
export { beginTicket, leaveTicket } from './ticket-in-hand';
