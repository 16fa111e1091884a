import type { Subsystem } from '../../subsystem';
import { dashboard } from './dashboard';
import { finance } from './finance';
import { operationsReports } from './operations-reports';
import { orderDocuments } from './order-documents';
import { paymentReport } from './payment-report';
import { paymentViews } from './payment-views';
import { receivableAccounts, receivables } from './receivables';
import { saleViews } from './sale-views';
import { salesReport } from './sales-report';
import { salesSummaries } from './sales-summaries';
import { smallBookViews } from './small-book-views';
import { stockViews } from './stock-views';
import { workspaceReports } from './workspace-reports';

/** Others write them, some only after a while; queries need their tables from the start. */
const READ = [
  ...['sales-types', 'members', 'wallet-transactions', 'expense-types', 'bookkeeping-entries', 'items', 'options'],
  ...['variants', 'categories', 'ingredients', 'ingredient-categories', 'ingredient-documents', 'item-documents'],
  ...['suppliers', 'units', 'stock-rows', 'item-recipes', 'register-shifts', 'register-handovers', 'shifts', 'users'],
  ...['inventory-movements', 'payment-methods', 'bookkeeping-categories', 'member-points-settings'],
  ...['member-topup-plans', 'ratio-groups'],
];

/** What the outlets sold and took. Each figure has one query. */
export const reports: Subsystem = {
  indexes: { ...Object.fromEntries(READ.map(type => [type, []])), 'receivable-entries': ['account_id'] },
  families: [dashboard, orderDocuments, receivables],
  collections: { receivables: receivableAccounts },
  views: { ...saleViews, ...paymentViews, ...stockViews, ...smallBookViews },
  reports: [
    salesReport('/api/pos/reports/sales'),
    salesReport('/api/reports/sales'),
    finance,
    paymentReport,
    ...salesSummaries,
    ...operationsReports,
    ...workspaceReports,
  ],
};
