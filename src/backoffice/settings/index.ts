export { renderClassicPrinterSettings } from './classic-printer-settings';
export { copyStoreQrUrl } from './copy-link';
export { renderMerchant } from './merchant-profile';
export { renderMultiMenus } from './multi-menus';
export { renderDeliverySettings } from './online/delivery-settings';
export { renderPublicLibrary } from './online/public-library-settings';
export { renderReservationSettings } from './online/reservation-settings';
export { renderOpenApiSettings } from './open-api-keys';
export { openOperationReasonEditor, renderOperationReasons } from './operation-reasons';
export { renderPaymentMethods } from './payment-methods';
export {
  renderCustomerMenuSettings,
  renderTeam,
} from './pending';
export { type QrReadiness, qrCompatibilityPanel } from './qr-readiness';
export { renderReceiptDesigner } from './receipt/receipt-designer';
export { renderStoreQrCode } from './receipt/store-qr';
export { showQr } from './receipt/table-qr';
export { renderSalesSettings } from './sales-settings';
export { openSalesTypeEditor } from './sales-type-editor';
export { renderSalesTypes } from './sales-types';
export { renderSettings } from './settings-route';
export { renderSettingsView } from './settings-views';
export { renderBackofficeAttendance } from './staff/attendance-history';
export { openDriverAssignment } from './staff/driver-assignment';
export { openEmployeeEditor } from './staff/employee-editor';
export { renderDriverWorkflow, renderEmployeeWorkflow } from './staff/employees-page';
export { openRoleEditor } from './staff/role-editor';
export { renderRoleWorkflow } from './staff/roles-page';
export { openShiftEditor, renderShiftWorkflow } from './staff/work-shifts';
