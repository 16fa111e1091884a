export { providerCompanyList, providerUserList, userList } from './account-lists';
export { type ChartEntry, chartPalette, chartSeries, countEntries, type SeriesRow } from './chart-series';
export { type DashboardRender, dashboardRenderCurrent, dashboardStatisticsAllowed } from './dashboard-guard';
export { loadResourceEditorModule } from './module-loader';
export { empty, insightGrid, pageHead, renderNoStore, statusBadge } from './page-helpers';
export { recordUsage, renderCatalog, renderClassic, renderCustomers, renderOperations } from './pending';
