export {
  openDriverAssignment,
  openEmployeeEditor,
  openOperationReasonEditor,
  openRoleEditor,
  openShiftEditor,
  renderPaymentMethods,
  renderSettings,
  renderSettingsView,
  renderStoreQrCode,
  renderTeam,
  showQr,
} from './pending';
