export { dropPosSettingsApproval, posSettingsEditable } from './admin-approvals';
export { posCatalogMenuLocked } from './menu-lock';
export { cashierShell, cashierTop, resetCustomerReview } from './pending';
