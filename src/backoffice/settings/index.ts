export { copyStoreQrUrl } from './copy-link';
export {
  openDriverAssignment,
  openEmployeeEditor,
  openOperationReasonEditor,
  openRoleEditor,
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
