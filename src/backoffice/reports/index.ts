export { renderBookkeeping } from './bookkeeping/bookkeeping-route';
export { bookkeepingCacheKey, bookkeepingData } from './bookkeeping-data';
export { barChart, donutChart, sumEntries } from './chart-cards';
export { showDashboardPeriod, showDashboardView } from './dashboard-choice';
export {
  renderDashboard,
  renderFinance,
  renderProfitLoss,
} from './pending';
export { renderReceivables } from './receivables/receivables-route';
export { defaultReportAnchor } from './report-anchor';
export { downloadSalesReport } from './report-export';
export { renderReports } from './report-route';
