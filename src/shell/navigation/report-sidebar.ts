/*
 * Lets one sidebar link serve several reports by pointing it at the first one that the person may
 * read.
 */
import type { Resource } from '../../shared/records';
import { $ } from '../dom';
import { can } from '../permissions';

interface ReportDestination {
  route: string;
  menuKey: string;
  resource: Resource;
}

/**
 * The order is the preference: somebody with `orders` and `finance` but not `reports` is led to
 * the orders.
 */
const DESTINATIONS: readonly ReportDestination[] = [
  { route: 'reports', menuKey: 'report_sales', resource: 'reports' },
  { route: 'orders', menuKey: 'report_orders', resource: 'orders' },
  { route: 'pnl', menuKey: 'report_pnl', resource: 'finance' },
  { route: 'finance', menuKey: 'report_finance', resource: 'finance' },
];

/** The first report that this person may see. */
export function reportSidebarDestination(): ReportDestination | undefined {
  return DESTINATIONS.find(({ resource }) => can(resource));
}

/** Points the sidebar's report link there, or hides it. */
export function configureReportSidebar(): void {
  const link = $<HTMLAnchorElement>('#backoffice-report-link');
  if (!link) return;
  const destination = reportSidebarDestination();
  // Without a destination the link keeps its former address and is merely hidden.
  link.hidden = !destination;
  if (!destination) return;
  // The three change together: the marking of the current entry reads `data-route`, and the check
  // of rights reads `data-menu-key`.
  link.setAttribute('href', `#${destination.route}`);
  link.dataset['route'] = destination.route;
  link.dataset['menuKey'] = destination.menuKey;
}
