export { copyValue } from '../../shared/page/copy-value';
export { WEEK as promotionDayChoices } from '../../shared/time/week';
export { providerCompanyList, userList } from './account-lists';
export { type ChartEntry, chartSeries, countEntries, type SeriesRow } from './chart-series';
export { type DashboardRender, dashboardRenderCurrent, dashboardStatisticsAllowed } from './dashboard-guard';
export { setDeliveryStatus } from './delivery-status';
export { recordAddress, type SentRecord, savingRecord } from './editor/record-requests';
export { deleteResource } from './editor/resource-delete';
export { openResourceModal } from './editor/resource-editor';
export { savingForm } from './editor/resource-save';
export { openHelpCenter } from './help/help-centre';
export { positionHelpPopover, showHelpPopover } from './help/help-popover';
export {
  couponBenefit,
  couponRows,
  promotionChannelLabel,
  promotionDateInput,
  promotionSelectionLabel,
  promotionValidityTimestamp,
} from './helpers/offer-texts';
export {
  apiKeyStatus,
  deliveryRowId,
  openApiScopeCopy,
  operationReasonCategories,
  paymentBehaviorLabel,
  salesPlatformLabel,
  salesTypeCategoryLabel,
} from './helpers/setting-texts';
export { employeeNameParts, employeeRoleName, parseRolePermissions, rolePermissionCount } from './helpers/staff-texts';
export { openCatalogImport } from './import/catalog-import';
export { contact as contactColumn } from './lists/cells';
export { renderResourceTable } from './lists/resource-table';
export { loadResourceEditorModule, type ModuleScript } from './module-loader';
export { empty, insightGrid, pageHead, renderNoStore, signed, statusBadge } from './page-helpers';
export { deleteFeature, openFeatureModal } from './pages/feature-pages';
export { featureRecords } from './pages/feature-records';
export { classicHead, renderClassic } from './pages/menu-pages';
export { classicSettings, saveClassicSetting, saveSetting, settingToggle } from './pages/page-settings';
export { editRecord } from './record-editing';
export { openLinkedTab, openSectionTab, openStores } from './section-tabs';
export { renderCatalog } from './sections/catalog/catalog-section';
export { renderCustomers, renderResourceSection, tabRow } from './sections/resource-section';
export { openTab } from './sections/sections';
export { directStockItems, trackingDocuments, trackingStockIsLow } from './stock-workspaces';
export { renderOperations } from './store-operations';
export { recordUsage, submitUsage } from './usage-events';
