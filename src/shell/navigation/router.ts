import type { ReplyTo } from '../../shared/requests/service';
import { framework, offline, orders, registerCatalog, settings, workspace } from '../../subsystems';
import { signInAgain } from '../account/session-renewal';
import { clearQrOrderPushBanner, closeOrderPushAudio } from '../alerts/order-alarm-audio';
import { androidPosHost } from '../android-host';
import { currentStore } from '../current-outlet';
import { closeLeftDialog, closeModal, isDialogOpen, isHeldByChanges, isSheetTyped } from '../dialogs/dialogs';
import { endReadToasts, loading, toast, withBackofficeLoading } from '../dialogs/notices';
import { $ } from '../dom';
import type { ApiError } from '../request/api-error';
import { api } from '../request/request';
import { beginCacheGeneration, resource } from '../request/request-cache';
import { page, state } from '../state';
import { language } from '../texts/language';
import { restartMotion } from '../window/motion';
import { setMobileNavigation, syncActiveNavigation } from './navigation';
import { refreshNotificationCount } from './notification-count';
import { renderRouteError, showRegisterForbidden } from './route-error';
import { allowedRoute, DASHBOARD, type Route } from './routes';
import { onSignInScreen } from './visible-screen';
import { normalizeWorkspaceEntry, showPageMode } from './workspace-entry';

/** One run of the router. Several may overlap; only the newest finishes its screen. */
interface Navigation {
  run: number;
  force: boolean;
  /** The register's view before; undefined when coming from elsewhere. */
  viewBefore: string | undefined;
  toRegister: boolean;
}

let endLastLoading = (): void => undefined;
/** Where the newest screen begins; another node there is a late one's. */
let shown: ChildNode | null = null;
/** What the office shows, while it is complete. */
let shownPlace = '';
/** The same of the register. */
let shownView = '';

/** Draws the screen that the address names. `force` reads its data anew. */
export async function route(force = false): Promise<void> {
  if (!state.boot || onSignInScreen()) return;
  normalizeWorkspaceEntry();
  // Whoever still has to choose an outlet gets to the address after that.
  if (state.outletSelectionRequired) return;
  if (force ? isInHand() : isHeldByChanges()) return;
  const run = ++page.routeRequest;
  const viewBefore = state.route === 'pos' ? state.posView : undefined;
  state.posNavigationController?.abort();
  state.posNavigationController = null;
  // In the office, somebody may have opened the next record while the last change was on its way.
  if (force && state.route === 'pos') closeModal();
  else closeLeftDialog();
  endReadToasts();

  readAddress();
  if (state.route === 'pos' && viewBefore !== state.posView) workspace.leaveView();
  const allowed = allowedRoute(state.route);
  if (!allowed && androidPosHost()) {
    showMode();
    showRegisterForbidden();
    return;
  }
  if (!allowed) state.route = 'dashboard';
  const toRegister = state.route === 'pos';
  if (toRegister) state.posNavigationController = new AbortController();
  else if (viewBefore !== undefined) leaveRegister();
  showMode();
  await drawScreen(allowed ?? DASHBOARD, { run, force, viewBefore, toRegister });
}

/** What is saved late in the office takes nothing out of hand on the register, or in the sheet to which somebody has gone on. */
function isInHand(): boolean {
  if (state.route !== 'pos') return isSheetTyped();
  if (shownView !== `${state.storeId} ${state.posView}` || !orders.posLiveInputFocused()) return false;
  orders.refreshPosFromLiveEvent();
  return true;
}

function readAddress(): void {
  const [name = '', second, third] = (location.hash.slice(1) || 'dashboard').split('/');
  state.route = name;
  if (name === 'bookkeeping')
    state.bookkeepingTab = second === 'expenditure' || second === 'income' ? second : 'expenses';
  if (name === 'classic') state.classicView = second || 'online-outlet';
  if (name === 'orders') {
    if (second === 'cancelled') state.backofficeOrderFilter = 'cancelled';
    else if (state.backofficeOrderFilter === 'cancelled') state.backofficeOrderFilter = 'all';
  }
  if (name === 'pos') {
    state.posView = second || 'sale';
    if (second === 'settings' && (third === 'offline' || third === 'peers')) state.cashierSettingsTab = third;
  }
}

function leaveRegister(): void {
  state.offlineMode.preparationAbort?.abort();
  clearQrOrderPushBanner();
  closeOrderPushAudio();
  orders.syncNativeOrderStream();
}

function showMode(): void {
  showPageMode();
  // The register speaks fewer languages than the back office.
  if (globalThis.VezERIR18a?.syncSurface()) {
    beginCacheGeneration();
    state.boot!.language = language();
  }
  syncActiveNavigation();
  setMobileNavigation(false);
}

async function drawScreen(screen: Route, navigation: Navigation): Promise<void> {
  const { run, force, viewBefore, toRegister } = navigation;
  const host = $('#main-content')!;
  host.setAttribute('aria-busy', 'true');
  host.classList.remove('route-enter');
  const changesView = toRegister && viewBefore !== undefined && viewBefore !== state.posView;
  const showsLoaded = changesView && !force && registerCatalog.canShowLoadedPosView();
  // Somebody may have left a view that still loads.
  endLastLoading();
  const place = toRegister ? '' : `${state.storeId} ${location.hash}`;
  // Whoever saves a record of a long list stays at their place in it.
  const isReadAnew = !!place && place === shownPlace && !!host.firstChild;
  if (place && !isReadAnew && page.routeCompleted) forgetWhatOthersChange();
  if (isReadAnew) host.style.minHeight = `${host.offsetHeight}px`;
  const endLoading = showsLoaded || isReadAnew ? () => {} : loading(changesView);
  const view = toRegister ? `${state.storeId} ${state.posView}` : '';
  const staysInSight = !!view && view === shownView;
  shownPlace = '';
  shownView = '';
  endLastLoading = endLoading;
  try {
    if (!state.storeId && !screen.withoutOutlet) {
      framework.renderNoStore();
      complete(run, host);
      return;
    }
    const isUpToDate = showsLoaded && registerCatalog.canOpenLoadedPosCatalog();
    const render = () => screen.render(force, showsLoaded);
    const result = await (isReadAnew ? withBackofficeLoading(render) : render());
    if (isOvertaken(navigation, host)) return;
    if (state.route === 'settings' && state.settingsTarget) {
      await openSettingsTarget(state.settingsTarget);
      if (isOvertaken(navigation, host)) return;
    }
    if (!toRegister) syncActiveNavigation();
    complete(run, host);
    shownPlace = place;
    shownView = view;
    // Some screens begin in a field of theirs. Whoever only has one read anew stays where they are, such as at "Refresh".
    const isPlaced = isReadAnew ? document.activeElement !== document.body : host.contains(document.activeElement);
    if (!isPlaced && !isDialogOpen()) host.focus({ preventScroll: true });
    followUp(navigation, result !== false);
    if (showsLoaded && !isUpToDate) await registerCatalog.refreshShownView();
  } catch (failure) {
    if (run !== page.routeRequest) return;
    if (staysInSight && offline.offlineNetworkFailure(failure)) {
      // An old floor is better than none; it is read again as soon as something changes.
      complete(run, host);
      shownView = view;
      toast((failure as Error).message, 'error');
    } else showFailure(run, host, failure as ApiError);
  } finally {
    host.style.minHeight = '';
    endLoading();
  }
}

/** Whoever goes to and fro between long lists doesn't wait for them each time. */
const GOOD_FOR_MS = 30_000;
let forgottenAt = 0;

/**
 * Others book, buy and count meanwhile. Only of orders and the menu does the live connection tell. Without a network,
 * what was read before is better than nothing.
 */
function forgetWhatOthersChange(): void {
  if (Date.now() - forgottenAt < GOOD_FOR_MS) return;
  forgottenAt = Date.now();
  const { status } = page.orderPushConnection;
  if (status === 'live') orders.invalidatePosTransactionData();
  else if (status !== 'reconnecting') beginCacheGeneration();
}

/** Whether a newer run has begun. When that one is already complete, a late screen may have covered it. */
function isOvertaken({ run, toRegister }: Navigation, host: HTMLElement): boolean {
  if (run === page.routeRequest) return false;
  if (!toRegister && run < page.routeCompleted && host.firstChild !== shown) void route(true);
  return true;
}

function complete(run: number, host: HTMLElement): void {
  host.setAttribute('aria-busy', 'false');
  page.routeCompleted = run;
  shown = host.firstChild;
  restartMotion(host, 'route-enter');
}

/** Somebody asked for one view of the settings. */
async function openSettingsTarget(target: string): Promise<void> {
  state.settingsTarget = null;
  const [company, tables, tableGroups] = await Promise.all([
    api<ReplyTo<'GET /api/company'>>(`/api/company?company_id=${currentStore()?.company_id ?? ''}`),
    resource('tables'),
    resource('table-groups'),
  ]);
  await settings.renderSettingsView(target, { company: company.data, tables, tableGroups });
}

function followUp({ run, viewBefore, toRegister }: Navigation, drawn: boolean): void {
  if (drawn) {
    orders.startPosQrBacklogAfterPaint(run);
    const opensRegister = toRegister && viewBefore === undefined;
    if (opensRegister && !androidPosHost() && page.orderPushConnection.status === 'live') void orders.catchUpQrOrders();
  }
  if (!toRegister && viewBefore !== undefined) void refreshNotificationCount();
  framework.recordUsage(state.route, 'view');
}

function showFailure(run: number, host: HTMLElement, failure: ApiError): void {
  if (failure.status === 401) {
    signInAgain();
    return;
  }
  renderRouteError(host, failure);
  complete(run, host);
  toast(failure.message, 'error');
}
