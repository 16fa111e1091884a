export { renderPaymentMethods, renderSettings, renderSettingsView, renderStoreQrCode, renderTeam } from './pending';
