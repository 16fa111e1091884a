export { dropPosSettingsApproval, posSettingsEditable } from './admin-approvals';
export { controlIcon } from './control-icons';
export { keepFrameSteady } from './frame-upkeep';
export { cashierMemberButton } from './member-button';
export { posCatalogMenuLocked } from './menu-lock';
export { cartOrderPayload } from './order-payload';
export {
  buildOfflineLocalOrder,
  checkoutCurrentTicket,
  clearCustomerDisplay,
  renderNoStore,
  repriceCart,
  repriceLocalOrder,
  resetCurrentTicket,
  resetCustomerReview,
  saveCurrentTicketDraft,
} from './pending';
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
