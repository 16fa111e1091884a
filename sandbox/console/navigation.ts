/*
 * Holds the table from which the operator console's sidebar, panels and script list are all drawn.
 * The keys are the headings of the sidebar, and under each stand its views in order. The page
 * draws the groups as buttons, then flattens them to draw a panel for each view and to collect the
 * scripts. A view either brings ready markup in panel, or names a host element and the script that
 * draws into it, and some bring a panel and a script as well. Adding a view means adding an entry
 * here; the page itself needs no change.
 */
import {
  Activity,
  ArrowRightLeft,
  ChartLine,
  CreditCard,
  Database,
  DatabaseBackup,
  Globe,
  History,
  type IconNode,
  KeyRound,
  Mail,
  MonitorSmartphone,
  QrCode,
  Radio,
  ScrollText,
  Server,
  Settings,
  Store,
  Trash2,
  TriangleAlert,
  User,
  Users,
} from 'lucide';
import type { Markup } from '../../src/shared/page/html';
import { analytics } from './panels/analytics';
import { database } from './panels/database';
import { live } from './panels/live';
import { logs } from './panels/logs';
import { migration } from './panels/migration';
import { overview } from './panels/overview';
import { passwords } from './panels/passwords';
import { paymentGateway } from './panels/payment-gateway';
import { tenants } from './panels/tenants';

/** A view's button and panel in the console's page. */
export interface ConsoleView {
  /**
   * The key that ties a button to its panel: it becomes data-view on the one and data-panel on the
   * other, and a CSS class on the panel. So it must be unique across all groups and hold no
   * spaces.
   */
  view: string;
  /**
   * Shown on the button, read out as the name of the panel, and used as the heading of the notice
   * that stands in for a view with no content.
   */
  label: string;
  /**
   * The shape data from lucide, not markup; the page turns it into an SVG when it draws the
   * button.
   */
  icon: IconNode;
  /** The element that the view's own script draws into. */
  host?: string;
  /** That script, once it ships, after those that it or its panel needs. */
  script?: string | string[];
  /** The panel of a view that the main script fills; a file each in panels/. */
  panel?: Markup;
}

/** In the order of the sidebar. What has neither script nor panel says that it isn't there yet. */
export const NAVIGATION: Record<string, ConsoleView[]> = {
  Watch: [
    { view: 'overview', label: 'Health', icon: Activity, panel: overview },
    { view: 'logs', label: 'Request logs', icon: ScrollText, panel: logs },
    { view: 'live', label: 'Live access', icon: Radio, panel: live },
    { view: 'analytics', label: 'Traffic analytics', icon: ChartLine, panel: analytics },
    { view: 'landing', label: 'Landing pages', icon: Globe, host: 'landing-stats-workspace', script: 'landing-stats' },
  ],
  Registers: [
    {
      view: 'pos-sessions',
      label: 'Register sessions',
      icon: MonitorSmartphone,
      host: 'zorim-pos-sessions',
      script: 'zorim-pos-sessions',
    },
    {
      view: 'pos-activity',
      label: 'Register activity',
      icon: History,
      host: 'zorim-pos-activity',
      script: 'zorim-pos-activity',
    },
    {
      view: 'outlet-errors',
      label: 'Outlet errors',
      icon: TriangleAlert,
      host: 'zorim-outlet-errors',
      script: 'outlet-errors',
    },
  ],
  Service: [
    { view: 'server', label: 'Server', icon: Server, host: 'zorim-server', script: 'zorim-server' },
    { view: 'database', label: 'Database', icon: Database, panel: database },
    { view: 'site-setup', label: 'Site set-up', icon: Settings, host: 'zorim-site-setup', script: 'zorim-site-setup' },
    { view: 'payments', label: 'Payment gateway', icon: CreditCard, panel: paymentGateway },
  ],
  Merchants: [
    { view: 'outlets', label: 'New outlet', icon: Store, host: 'zorim-outlets', script: 'zorim-outlets' },
    {
      view: 'migration',
      label: 'Migration',
      icon: DatabaseBackup,
      panel: migration,
      script: ['migration-progress', 'incomplete-launch', 'migration-transfer'],
    },
    {
      view: 'migration2',
      label: 'Migration 2.0',
      icon: ArrowRightLeft,
      host: 'zorim-migration2',
      script: ['migration2-source', 'migration2-view'],
    },
    { view: 'tenants', label: 'Tenant deletion', icon: Trash2, panel: tenants, script: 'zorim-tenants' },
  ],
  Print: [
    {
      view: 'qr-studio',
      label: 'QR print studio',
      icon: QrCode,
      host: 'zorim-qr-studio',
      script: ['qr-artwork', 'qr-studio'],
    },
    {
      view: 'rebranding',
      label: 'Rebranding letters',
      icon: Mail,
      host: 'zorim-rebranding',
      script: 'zorim-rebranding',
    },
  ],
  Access: [
    { view: 'passwords', label: 'Temporary passwords', icon: KeyRound, panel: passwords, script: 'zorim-passwords' },
    { view: 'ext-accounts', label: 'Staff accounts', icon: Users, host: 'zorim-ext-accounts', script: 'ext-accounts' },
    { view: 'account', label: 'My account', icon: User, host: 'zorim-account', script: 'zorim-account' },
  ],
};
