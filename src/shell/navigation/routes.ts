import { consoles, framework, offline, orders, registerCatalog, reports, settings } from '../../subsystems';
import { can } from '../permissions';
import { page, state } from '../state';

export interface Route {
  /**
   * Draws the screen; false when it drew nothing. `force` reads its data anew, `showLoaded` lets the
   * register show what it has loaded.
   */
  render(force: boolean, showLoaded: boolean): Promise<unknown>;
  allowed?(): boolean;
  /** It has something to show before there is an outlet. */
  withoutOutlet?: true;
}

const seesFinance = () => can('finance');

/**
 * Nobody tells the office of all that others book and repay: what adds up money is read whenever it is opened. Without a
 * network, what was read before is better than nothing.
 */
const readsAnew = (force: boolean) => force || page.orderPushConnection.status !== 'reconnecting';

const ROUTES: Record<string, Route> = {
  dashboard: { render: force => reports.renderDashboard(readsAnew(force)) },
  pos: { render: renderPosRouteWithRetry, allowed: () => can('pos') },
  orders: { render: force => orders.renderOrders(force) },
  'library-orders': { render: () => orders.renderLibraryOrders() },
  reports: { render: force => reports.renderReports(readsAnew(force)) },
  pnl: { render: force => reports.renderProfitLoss(readsAnew(force)), allowed: seesFinance },
  finance: { render: force => reports.renderFinance(readsAnew(force)), allowed: seesFinance },
  bookkeeping: { render: force => reports.renderBookkeeping(readsAnew(force)), allowed: seesFinance },
  receivables: { render: force => reports.renderReceivables(readsAnew(force)), allowed: seesFinance },
  catalog: { render: force => framework.renderCatalog(force) },
  customers: { render: force => framework.renderCustomers(force) },
  operations: { render: force => framework.renderOperations(force) },
  analytics: {
    render: () => consoles.renderUsageAnalytics(),
    allowed: () => state.boot?.user.role === 'admin_it_provider',
  },
  team: { render: force => settings.renderTeam(force), withoutOutlet: true },
  settings: { render: force => settings.renderSettings(force), withoutOutlet: true },
  classic: { render: renderClassicView },
};

function renderClassicView(force: boolean): Promise<unknown> {
  if (state.classicView === 'qr-code') return settings.renderStoreQrCode(force);
  if (state.classicView === 'payment-methods') return settings.renderPaymentMethods(force);
  return framework.renderClassic(force);
}

/** The route of that name, if there is one that this person may open. */
export function allowedRoute(name: string): Route | undefined {
  const route = Object.hasOwn(ROUTES, name) ? ROUTES[name] : undefined;
  return route?.allowed?.() === false ? undefined : route;
}

export const DASHBOARD = ROUTES['dashboard']!;

/** Milliseconds before each new try. */
const PAUSES = [700, 2000];
/** Whoever has waited so long wants to know. */
const LONGEST_MS = 10_000;

/**
 * Draws the register's view. A service that is just coming back, or still preparing, gets another chance, and then only has to
 * answer what it hasn't: a view needs some twenty answers, which on a bad day never all come at once.
 */
async function renderPosRouteWithRetry(force: boolean, showLoaded: boolean): Promise<unknown> {
  const { signal } = state.posNavigationController!;
  const begun = performance.now();
  for (let attempt = 0; ; attempt++) {
    try {
      return await registerCatalog.renderPOS(force && !attempt, showLoaded, false, signal);
    } catch (failure) {
      if (signal.aborted) return false;
      const isLate = performance.now() - begun > LONGEST_MS;
      if (isLate || attempt === PAUSES.length || !passesSoon(failure)) throw failure;
    }
    await new Promise(done => setTimeout(done, PAUSES[attempt]));
    if (signal.aborted) return false;
  }
}

/** Reading changes nothing: whatever the service says there, but that there is nothing for this person, may pass. */
function passesSoon(failure: unknown): boolean {
  const { code, status } = failure as { code?: string; status?: number };
  const isCut = navigator.onLine !== false && offline.offlineNetworkFailure(failure);
  const mayPass = !!status && ![401, 403, 404].includes(status);
  return isCut || mayPass || code === 'POS_DATA_PREPARING' || offline.posGatewayUnavailable(failure);
}
