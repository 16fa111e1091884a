/*
 * Builds the navigation that the report screens share, as markup and without touching the page.
 * Tabs are filtered by the rights of the person, and the order tab brings an extra button for
 * imported requests.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { Resource } from '../../shared/records';
import { can } from '../../shell/permissions';
import { tr } from '../../shell/texts/language';

interface ReportTab {
  key: string;
  label: string;
  address: string;
  /** One right of each group is needed. */
  needs: Resource[][];
}

/**
 * The order here is the order on the screen. Materials needs reports and, besides, either
 * ingredients or inventory; handover needs both reports and users.
 */
const TABS: ReportTab[] = [
  { key: 'sales', label: 'Sales', address: '#reports/sales', needs: [['reports']] },
  { key: 'order', label: 'Order', address: '#orders', needs: [['orders']] },
  { key: 'transaction', label: 'Transaction', address: '#reports/transaction', needs: [['reports']] },
  { key: 'pnl', label: 'Profit & Loss', address: '#pnl', needs: [['finance']] },
  { key: 'finance', label: 'Finance statements', address: '#finance', needs: [['finance']] },
  { key: 'handover', label: 'Handover', address: '#reports/handover/shifts', needs: [['reports'], ['users']] },
  {
    key: 'materials',
    label: 'Materials',
    address: '#reports/materials',
    needs: [['reports'], ['ingredients', 'inventory']],
  },
  { key: 'multi_outlet', label: 'Multi Outlet', address: '#reports/multi-outlet/daily', needs: [['reports']] },
];

/** The tabs above every report screen, as far as the person may open them. */
export function legacyReportNav(active = 'sales'): Markup {
  // Rights are asked at each call, so a changed session shows at the next drawing.
  const open = TABS.filter(({ needs }) => needs.every(group => group.some(right => can(right))));
  const links = open.map(({ key, label, address }) => {
    const isActive = key === active;
    // aria-current tells a screen reader which tab is open, which the class alone does not.
    return html`<a href="${address}" class="${isActive && 'active'}"${raw(isActive && html` aria-current="page"`)}>${tr(label)}</a>`;
  });
  // Needs the right to orders as well, since the caller chooses the active tab whatever the person
  // may do.
  const imported =
    active === 'order' &&
    can('orders') &&
    html`<button type="button" class="button" data-imported-order-requests="all">${tr('Imported requests')}</button>`;
  return html`<nav class="report-tabs" aria-label="${tr('Report sections')}">${raw(links)}${raw(imported)}</nav>`;
}
