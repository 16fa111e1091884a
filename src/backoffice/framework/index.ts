export { providerCompanyList, providerUserList, userList } from './account-lists';
export { type ChartEntry, chartPalette, chartSeries, countEntries, type SeriesRow } from './chart-series';
export { type DashboardRender, dashboardRenderCurrent, dashboardStatisticsAllowed } from './dashboard-guard';
export { setDeliveryStatus } from './delivery-status';
export { deleteResource } from './editor/resource-delete';
export { openResourceModal } from './editor/resource-editor';
export { loadResourceEditorModule } from './module-loader';
export { empty, insightGrid, pageHead, renderNoStore, statusBadge } from './page-helpers';
export {
  deleteFeature,
  openCatalogImport,
  openFeatureModal,
  openHelpCenter,
  positionHelpPopover,
  recordUsage,
  renderCatalog,
  renderClassic,
  renderCustomers,
  renderOperations,
  showHelpPopover,
} from './pending';
export { editRecord } from './record-editing';
export { openLinkedTab, openSectionTab, openStores } from './section-tabs';
export { submitUsage } from './usage-reports';
