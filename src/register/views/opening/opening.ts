import { androidPosHost } from '../../../shell/android-host';
import { $ } from '../../../shell/dom';
import { renderRouteError } from '../../../shell/navigation/route-error';
import { can } from '../../../shell/permissions';
import type { ApiError } from '../../../shell/request/api-error';
import { keptRead } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cacheKeys } from '../../data/cache-keys';
import type { TableLayout } from '../../data/layout';
import type { Drawing } from '../drawing';
import { posViewDataReady } from '../view-data-ready';
import { type OpeningReads, startOpeningReads } from './opening-reads';
import { isPaintedDataCurrent } from './painted-data';
import { type PosAccess, refreshPosAccess } from './pos-access';

/** What the access check of an opening view brought, and its reads that began with it. */
export interface Opening {
  access?: PosAccess | undefined;
  reads?: OpeningReads;
  /** 0: nobody could be asked. */
  checkedAt: number;
  /** The register starts with its floor, and the catalog is still to come. */
  coldFloor?: boolean;
}

/** Views that have no use for the sales settings; the floor of the tablet reads them later. */
const WITHOUT_OPTIONS = 'attendance bookkeeping reports settings messages shift members print-tasks sold-out'.split(
  ' ',
);
const FLOOR = ['sale', 'tables'];

/** Checks the person's access while the view's own reads begin. Nothing when the register may not be opened. */
export async function checkAccess(drawing: Drawing, startup: boolean): Promise<Opening | undefined> {
  const { view, force, signal } = drawing;
  const onTablet = androidPosHost();
  const coldFloor = onTablet && FLOOR.includes(view) && !isFloorKnown();
  const reservationsBasis = reservationsAlone(drawing) ? state.posData! : undefined;
  const leavesOptions = onTablet && [...FLOOR, 'orders'].includes(view);
  const access = refreshPosAccess({
    cashierOptions: !leavesOptions && !reservationsBasis && !WITHOUT_OPTIONS.includes(view),
    messagesOnly: view === 'messages',
    startup: startup && coldFloor && !force && can('orders', 'create'),
    isCurrent: drawing.isCurrent,
    signal,
  });
  const reads = startOpeningReads(drawing, access, { reservationsBasis, coldFloor });
  try {
    return { access: await access, reads, coldFloor, checkedAt: Date.now() };
  } catch (failure) {
    if (!drawing.isCurrent()) return undefined;
    if ((failure as ApiError).status === 403) {
      renderRouteError($('#main-content')!, failure);
      return undefined;
    }
    await goOffline(failure);
    return { checkedAt: 0 };
  }
}

const LAYOUT_GRACE_MS = 30_000;

function isFloorKnown(): boolean {
  const layout = keptRead<TableLayout>(cacheKeys.posLayout(), LAYOUT_GRACE_MS);
  return Array.isArray(layout?.tables) || posViewDataReady(state.posData, true);
}

/** On the tablet, the reservations open with nothing but themselves where the rest is on screen. */
function reservationsAlone({ view, force, local }: Drawing): boolean {
  const online = !state.offlineMode.active && !offline.localFirstEnabled();
  return androidPosHost() && view === 'reservations' && !force && !local && online && isPaintedDataCurrent();
}

/** Goes over to the device's copy of the outlet where only the way to the service is cut; else the failure stands. */
export async function goOffline(failure: unknown): Promise<void> {
  const away = offline.offlineNetworkFailure(failure) || offline.posGatewayUnavailable(failure);
  if (!away || !(await offline.activateOfflineMode(failure))) throw failure;
}
