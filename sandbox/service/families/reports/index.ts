import type { Subsystem } from '../../subsystem';
import { dashboard } from './dashboard';
import { saleViews } from './sale-views';
import { salesReport } from './sales-report';
import { salesSummaries } from './sales-summaries';

/** What the outlets sold and took. Each figure has one query. */
export const reports: Subsystem = {
  families: [dashboard],
  views: saleViews,
  reports: [salesReport('/api/pos/reports/sales'), salesReport('/api/reports/sales'), ...salesSummaries],
};
