export {
  renderBookkeeping,
  renderDashboard,
  renderFinance,
  renderProfitLoss,
  renderReceivables,
  renderReports,
} from './pending';
export { defaultReportAnchor } from './report-anchor';
