export { openCompanyStatus, renderUsageAnalytics } from './pending';
