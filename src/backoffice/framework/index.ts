export { providerCompanyList, providerUserList, userList } from './account-lists';
export { type ChartEntry, chartPalette, chartSeries, countEntries, type SeriesRow } from './chart-series';
export { classicHead, renderClassic } from './classic/classic-views';
export { type DashboardRender, dashboardRenderCurrent, dashboardStatisticsAllowed } from './dashboard-guard';
export { setDeliveryStatus } from './delivery-status';
export { loadResourceEditorModule } from './module-loader';
export { empty, insightGrid, pageHead, renderNoStore, statusBadge } from './page-helpers';
export {
  deleteFeature,
  deleteResource,
  openCatalogImport,
  openFeatureModal,
  openHelpCenter,
  openResourceModal,
  positionHelpPopover,
  recordUsage,
  renderCatalog,
  renderCustomers,
  renderOperations,
  showHelpPopover,
} from './pending';
export { editRecord } from './record-editing';
export { openLinkedTab, openSectionTab, openStores } from './section-tabs';
export { submitUsage } from './usage-reports';
