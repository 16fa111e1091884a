export { renderBookkeeping } from './bookkeeping/bookkeeping-route';
export { bookkeepingCacheKey, bookkeepingData } from './bookkeeping-data';
export { barChart, donutChart, sumEntries } from './chart-cards';
export { showDashboardPeriod, showDashboardView } from './dashboard-choice';
export {
  downloadSalesReport,
  renderDashboard,
  renderFinance,
  renderProfitLoss,
  renderReports,
} from './pending';
export { renderReceivables } from './receivables/receivables-route';
export { defaultReportAnchor } from './report-anchor';
