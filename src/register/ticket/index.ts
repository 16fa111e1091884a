export { dropPosSettingsApproval, posSettingsEditable } from './admin-approvals';
export { posCatalogMenuLocked } from './menu-lock';
export {
  cashierShell,
  cashierTop,
  clearCustomerDisplay,
  controlIcon,
  renderNoStore,
  resetCurrentTicket,
  resetCustomerReview,
  saveCurrentTicketDraft,
} from './pending';
