export { renderBookkeeping } from './bookkeeping/bookkeeping-route';
export { bookkeepingCacheKey, bookkeepingData } from './bookkeeping-data';
export { barChart, donutChart, sumEntries } from './chart-cards';
export { showDashboardPeriod, showDashboardView } from './dashboard-choice';
export {
  renderDashboard,
  renderFinance,
  renderProfitLoss,
  renderReceivables,
} from './pending';
export { defaultReportAnchor } from './report-anchor';
export { downloadSalesReport } from './report-export';
export { renderReports } from './report-route';
