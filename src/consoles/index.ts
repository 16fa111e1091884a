export { renderUsageAnalytics } from './pending';
