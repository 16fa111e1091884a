/*
 * Lists the console's views as data and decides which of them an address opens. switchView finds a
 * row by its name and runs its enter and leave; viewOfAddress reads the hash for a page that
 * loads, viewAfterSignIn for somebody who has just signed in. Some rows call imported functions,
 * others get their actions from drawnBy, for scripts published on globalThis, or from toldBy, for
 * scripts that listen to document events.
 */
import { loadMigration } from '../../migration/center/source';
import { leaveDoku, loadDoku } from '../admin/payment-gateway';
import { loadDatabase } from '../database/database-browser';
import { discardSqlPreview } from '../database/sql-console';
import { loadAnalytics } from '../monitoring/analytics';
import { loadHealth } from '../monitoring/health';
import { openLive } from '../monitoring/live-access';
import { loadLogs } from '../monitoring/request-logs';
import { $ } from './markup';
import { drawnBy, toldBy, type View } from './view-kinds';

/** A new view is a row here, and one in the page that the service serves. */
export const VIEWS: readonly View[] = [
  {
    name: 'overview',
    // switchView hands itself in as open, so this list needn't import the module that already
    // imports it.
    enter: open => {
      loadHealth();
      // The place and the script may each be absent; the health reading has been started
      // regardless.
      const landing = $('#landing-stats-overview');
      if (landing) globalThis.KuvoLandingStats?.mount(landing, { compact: true, onOpen: () => open('landing') });
    },
  },
  { name: 'logs', enter: () => loadLogs() },
  { name: 'live', enter: openLive },
  { name: 'analytics', enter: loadAnalytics },
  { name: 'landing', ...drawnBy('landing-stats-workspace', () => globalThis.KuvoLandingStats) },
  {
    name: 'site-setup',
    hash: 'in console',
    hashAfterSignIn: true,
    ...drawnBy('zorim-site-setup', () => globalThis.KuvoSiteSetup, '_siteSetup'),
  },
  {
    name: 'rebranding',
    hash: 'in console',
    hashAfterSignIn: true,
    ...drawnBy('zorim-rebranding', () => globalThis.KuvoRebranding, '_rebranding'),
  },
  {
    name: 'qr-studio',
    hash: 'in console',
    hashAfterSignIn: true,
    ...drawnBy('zorim-qr-studio', () => globalThis.KuvoQrStudio, '_qrStudio'),
  },
  { name: 'payments', enter: () => loadDoku(), leave: leaveDoku },
  { name: 'migration', hash: 'everywhere', enter: loadMigration },
  {
    name: 'migration2',
    hash: 'everywhere',
    hashAfterSignIn: true,
    ...toldBy('kuvo-migration2-load', 'kuvo-migration2-unload'),
  },
  { name: 'tenants', hash: 'in console', ...toldBy('nalvo-tenants-load', 'nalvo-tenants-unload') },
  {
    name: 'passwords',
    hash: 'in console',
    hashAfterSignIn: true,
    ...toldBy('nalvo-passwords-load', 'nalvo-passwords-unload'),
  },
  { name: 'pos-sessions', hash: 'everywhere', ...drawnBy('zorim-pos-sessions', () => globalThis.KuvoPosSessions) },
  { name: 'pos-activity', hash: 'everywhere', ...drawnBy('zorim-pos-activity', () => globalThis.KuvoPosActivity) },
  {
    name: 'outlet-errors',
    hash: 'everywhere',
    hashAfterSignIn: true,
    ...drawnBy('zorim-outlet-errors', () => globalThis.KuvoOutletErrors, '_outletErrors'),
  },
  {
    name: 'ext-accounts',
    hash: 'everywhere',
    ...drawnBy('zorim-ext-accounts', () => globalThis.KuvoExtAccounts, '_extAccounts'),
  },
  {
    name: 'server',
    hash: 'everywhere',
    hashAfterSignIn: true,
    ...drawnBy('zorim-server', () => globalThis.KuvoServerControl, '_serverControl'),
  },
  { name: 'outlets', hash: 'everywhere', ...drawnBy('zorim-outlets', () => globalThis.KuvoZorimOutlets, '_outlets') },
  {
    name: 'account',
    hash: 'everywhere',
    hashAfterSignIn: true,
    ...drawnBy('zorim-account', () => globalThis.KuvoZorimAccount),
    // Stands after the spread to replace the leave of drawnBy, which does nothing when no
    // controller is named.
    leave: () => globalThis.KuvoZorimAccount?.clear(),
  },
  {
    name: 'database',
    hash: 'everywhere',
    hashAfterSignIn: true,
    // Wrapped so that loadDatabase doesn't receive the open function that enter is called with.
    enter: () => loadDatabase(),
    leave: discardSqlPreview,
  },
];

/** The view that the address names when the page loads. */
export function viewOfAddress({ pathname, hash }: Pick<Location, 'pathname' | 'hash'>): string {
  const isWorkspace = isMigrationPath(pathname);
  // Compared with its # sign, so an empty hash matches no row and the default below applies.
  const named = VIEWS.find(view => view.hash && `#${view.name}` === hash);
  // On /migration, #tenants is refused and gives migration, while #outlets opens; elsewhere both
  // open.
  if (named && !(isWorkspace && named.hash === 'in console')) return named.name;
  return isWorkspace ? 'migration' : 'overview';
}

export function viewAfterSignIn(hash: string): string {
  // Stricter than on loading: #database is kept through the sign-in, while #outlets isn't marked
  // for it and gives overview.
  return VIEWS.find(view => view.hashAfterSignIn && `#${view.name}` === hash)?.name ?? 'overview';
}

export function isMigrationPath(pathname: string): boolean {
  // An exact match: /migration/ with a slash at its end is not the workspace.
  return pathname === '/migration';
}
