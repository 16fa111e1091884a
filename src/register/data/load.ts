import type { CashierProfile } from '../../shared/records';
import type { FloorStartup } from '../../shared/requests/service/accounts';
import { androidPosHost } from '../../shell/android-host';
import { noteVisit } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { isReadKnown } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { offline } from '../../subsystems';
import { noteData } from '../views/drawing';
import type { PosAccess } from '../views/opening/pos-access';
import { isPosCatalogView, posFloorScreenEligible } from '../views/view-resolution';
import { cacheKeys } from './cache-keys';
import type { TableLayout } from './layout';

export type Access = PosAccess | Promise<PosAccess | undefined> | null | undefined;

export interface LoadRequest {
  /** Read everything anew. */
  force: boolean;
  /** A whole copy for the device. The settings that somebody may be changing stay as they are. */
  download: boolean;
  /** What the access check brought, or will bring. */
  access: Access;
  /** Somebody waits for the current view. */
  opensView: boolean;
  signal: AbortSignal | null;
}

/** One load of the register's data, and how much of it the view that waits can do without. */
export interface Load extends LoadRequest {
  view: string;
  /** The same outlet, person and cache generation, and not cancelled. */
  isCurrent(): boolean;
  /** And no other view or newer drawing of this one was asked for. */
  isOpening(): boolean;

  /** A view opens on the tablet, where reads are hedged and repeated. */
  onTablet: boolean;
  /** What the register has loaded won't do for a whole view. */
  isFirst: boolean;
  startup: FloorStartup | undefined;
  ordersView: boolean;
  /** On the tablet, the orders view comes without the rest. */
  ordersAlone: boolean;
  /** The floor view, which may come before the catalog. */
  floorView: boolean;
  /** The floor is drawn from its own reads. */
  floorFirst: boolean;
  /** On the tablet, as long as the catalog was never opened, without anything else. */
  floorAlone: boolean;
  /** The other reads wait for it. */
  floorLeads: boolean;
  /** The catalog opens, and needs no more than its products. */
  catalogFirst: boolean;
  /** Combos may follow after the catalog is drawn. */
  combosLater: boolean;
}

export function beginLoad(request: LoadRequest): Load {
  const { force, download, opensView, signal } = request;
  const { posView: view, posData: known } = state;
  const onRegister = state.route === 'pos';
  const sameContext = noteData();
  const sameVisit = noteVisit(signal);
  const render = page.posRenderRequest;
  const isCurrent = () => sameContext() && !signal?.aborted;
  const isOpening = () => sameVisit() && sameContext() && onRegister && page.posRenderRequest === render;

  const forTablet = !force || ['sale', 'tables', 'orders'].includes(view);
  const onTablet = androidPosHost() && onRegister && opensView && forTablet;
  const inParts = onRegister && opensView && !download;
  const floorView = inParts && ['sale', 'tables'].includes(view) && (!force || onTablet);
  const startup = onTablet && floorView ? startupOf(request.access) : undefined;
  const opensMenu = !!startup?.cashierProfile && showsCatalog(view, startup.cashierProfile, startup.posLayout);
  const floorFirst = floorView && !opensMenu;
  const catalogFirst = inParts && !force && (view === 'catalog' || opensMenu);
  const ordersView = inParts && view === 'orders' && (!force || androidPosHost());
  return {
    ...request,
    view,
    isCurrent,
    isOpening,
    onTablet,
    isFirst: !known || !!known.screenDataOnly || !!known.ordersScreenOnly,
    startup,
    ordersView,
    ordersAlone: ordersView && androidPosHost(),
    floorView,
    floorFirst,
    floorAlone: floorFirst && onTablet && !isCatalogKnown(),
    floorLeads: floorFirst && !known,
    catalogFirst,
    combosLater: catalogFirst && view === 'catalog' && androidPosHost() && can('items') && !state.cart.length,
  };
}

function isCatalogKnown(): boolean {
  return isReadKnown(cacheKeys.menuItems()) && isReadKnown(cacheKeys.combos());
}

function startupOf(access: Access): FloorStartup | undefined {
  return access && 'startup' in access ? access.startup : undefined;
}

export function showsCatalog(view: string, profile: CashierProfile, layout: TableLayout | undefined): boolean {
  return !!layout && isPosCatalogView(view, profile, layout);
}

/** Whether the device can keep a copy of the outlet for this session. */
export function mayWorkOffline(): boolean {
  return offline.offlineBridgeAvailable() && state.boot?.session?.offline_allowed !== false;
}

export function allowsOfflineWork({ behavior }: CashierProfile): boolean {
  return behavior?.offline_mode_allowed === true;
}

/**
 * Whether what the view doesn't show may come later. An outlet that has forbidden offline work can't wait: the
 * device's copy goes with the first whole load.
 */
export function restMayWait(profile: CashierProfile): boolean {
  return !mayWorkOffline() || allowsOfflineWork(profile);
}

/** Whether the floor can be drawn now, without the catalog. */
export function floorSuffices(profile: CashierProfile, layout: TableLayout): boolean {
  return posFloorScreenEligible(profile, layout) && restMayWait(profile);
}
