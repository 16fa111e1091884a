import type { Resource } from '../../shared/records';
import { posEntryAllowed } from '../account/account-checks';
import { androidPosHost } from '../android-host';
import { $, $$ } from '../dom';
import { can } from '../permissions';
import { state } from '../state';
import { MAIN_MENU, MENU_RESOURCES } from './navigation-menu';

/** Shows each navigation link to those who may read what it opens. */
export function showAllowedLinks(): void {
  const systemOwner = state.boot?.user.role === 'admin_it_provider';
  for (const id of ['system-debug-link', 'vorn-system-debug-link', 'usage-heatmap-link'])
    $(`#${id}`)!.hidden = !systemOwner;
  $('#finance-nav-link')!.hidden = !can('finance');

  for (const link of $$('[data-menu-key]')) {
    if (link.id === 'usage-heatmap-link') continue;
    const { menuKey, classicView } = link.dataset;
    link.hidden = !isAllowed(menuKey!, classicView);
  }
  for (const link of $$('a[href="#pos"], a[href="/app#pos"]')) {
    if (androidPosHost()) link.setAttribute('href', '#pos');
    link.hidden = !posEntryAllowed() || !can('pos');
  }
  hideReportKinds();
  for (const group of $$('.vorn-nav .nav-group'))
    group.hidden = !$$('[data-menu-key]', group).some(link => !link.hidden);
}

/**
 * Where somebody begins who may not see the dashboard: at the register, unless their view is the office, or else on the first
 * page on which they may change something. Whoever comes from the register to the office gets to the first page of their menu.
 */
export function ownPage(fromRegister = false): string {
  if (can('dashboard')) return '#dashboard';
  const toOffice = fromRegister || state.boot?.user.work_mode === 'backoffice';
  if (!toOffice && posEntryAllowed() && can('pos')) return '#pos';
  const links = MAIN_MENU.flatMap(entry => ('links' in entry ? entry.links : entry));
  const pages = links.flatMap(({ address, menuKey = '' }) => {
    const resource = MENU_RESOURCES[menuKey];
    const isTheirs = resource && address.startsWith('#') && isAllowed(menuKey, address.split('/')[1]);
    return isTheirs ? { address, resource } : [];
  });
  const own = (!fromRegister && pages.find(({ resource }) => can(resource, 'update'))) || pages[0];
  // Everybody may see the shifts.
  return own?.address ?? (fromRegister ? '#classic/shifts' : '#dashboard');
}

function isAllowed(menuKey: string, view = ''): boolean {
  // Only who was denied the turnover doesn't see it.
  if (SHOW_TURNOVER.includes(menuKey) && state.boot?.permissions.sales_totals?.read === false) return false;
  const resources = [MENU_RESOURCES[menuKey] ?? [], VIEW_RESOURCES[view] ?? []].flat();
  return resources.every(resource => can(resource));
}

const SHOW_TURNOVER = ['report_orders', 'library_orders'];

/** What some pages need besides what opens their group. */
const VIEW_RESOURCES: Record<string, Resource[] | undefined> = {
  blacklist: ['features'],
  evaluations: ['features'],
  'sales-types': ['fees'],
  'ingredient-ratio': ['items', 'categories', 'variants'],
  'ingredient-in': ['inventory'],
  'ingredient-out': ['inventory'],
  'ingredient-profit': ['inventory'],
  'tracking-suppliers': ['inventory'],
  'tracking-stock': ['inventory'],
  'tracking-in': ['inventory'],
  'tracking-out': ['inventory'],
  'tracking-opname': ['inventory'],
  roles: ['roles'],
  drivers: ['users'],
};

/** Some reports need a right of their own besides; one is enough where a report names several. */
const REPORT_RESOURCES: Record<string, Resource[]> = {
  'member-list': ['members'],
  'member-summary': ['members'],
  handover: ['users'],
  materials: ['ingredients', 'inventory'],
};

function hideReportKinds(): void {
  for (const [kind, resources] of Object.entries(REPORT_RESOURCES)) {
    if (resources.some(resource => can(resource))) continue;
    for (const link of $$(`[data-report-kind="${kind}"]`)) link.hidden = true;
  }
}
