import type { Subsystem } from '../../subsystem';
import { dashboard } from './dashboard';
import { receivableAccounts, receivables } from './receivables';
import { saleViews } from './sale-views';
import { salesReport } from './sales-report';

/** What the outlets sold and took. Each figure has one query. */
export const reports: Subsystem = {
  families: [dashboard, receivables],
  collections: { receivables: receivableAccounts },
  views: saleViews,
  reports: [salesReport('/api/pos/reports/sales')],
  indexes: { 'receivable-entries': ['account_id'] },
};
