export { copyStoreQrUrl } from './copy-link';
export { renderMultiMenus } from './multi-menus';
export {
  openDriverAssignment,
  openEmployeeEditor,
  openOperationReasonEditor,
  openRoleEditor,
  openSalesTypeEditor,
  openShiftEditor,
  renderCustomerMenuSettings,
  renderOpenApiSettings,
  renderPaymentMethods,
  renderReceiptDesigner,
  renderSettings,
  renderSettingsView,
  renderStoreQrCode,
  renderTeam,
  showQr,
} from './pending';
export { type QrReadiness, qrCompatibilityPanel } from './qr-readiness';
