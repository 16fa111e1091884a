export {
  renderBookkeeping,
  renderDashboard,
  renderFinance,
  renderProfitLoss,
  renderReceivables,
  renderReports,
} from './pending';
