export { renderProviderCompanies } from './office/companies-page';
export { openCompanyStatus } from './office/company-status';
export { renderUsageAnalytics } from './office/usage-heatmap';
