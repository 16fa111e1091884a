import type { PosData } from '../../shared/records';
import { page, state } from '../../shell/state';
import { posMenuAccessScope } from './register-view-utilities';
import { posViewDataReady } from './view-data-ready';
import { isPosCatalogView, posFloorScreenEligible } from './view-resolution';

const ACCESS_HOLDS_MS = 15_000;

const FLOOR = ['sale', 'tables'];

/** The data that the floor was last drawn from. Other views may have been opened without the tables' bills. */
let shownFloor: PosData | undefined;

/** Notes what a drawing shows, and when the person's access was last checked. */
export function notePaintedData(data: PosData, accessCheckedAt: number, menuAccessScope: string): void {
  if (!state.storeId || !state.boot) return;
  if (FLOOR.includes(state.posView)) shownFloor = data;
  page.posViewDataContext = {
    ...{ data, accessCheckedAt, menuAccessScope, cache: state.cache },
    ...{ storeId: state.storeId, userId: state.boot.user.id, offline: state.offlineMode.active },
  };
}

/** Whether what is on the screen was drawn from the register's current data. */
export function isPaintedDataCurrent(): boolean {
  const painted = page.posViewDataContext;
  return (
    !!painted &&
    painted.data === state.posData &&
    painted.cache === state.cache &&
    painted.storeId === state.storeId &&
    painted.userId === state.boot?.user.id &&
    painted.offline === state.offlineMode.active &&
    posViewDataReady(painted.data)
  );
}

/** Whether the current view can be drawn from that data, without a read. */
export function canReusePosViewData(): boolean {
  const data = state.posData;
  if (!data || !isPaintedDataCurrent()) return false;
  const { posView: view, offlineMode } = state;
  if (data.reservationsScreenOnly) return view === 'reservations' && !offlineMode.active;
  if (data.ordersScreenOnly && view !== 'orders') return false;
  if (data.screenDataOnly && !posFloorScreenEligible(data.cashierProfile, data)) return false;
  return data.ordersComplete !== false || view === 'orders' || isPosCatalogView(view, data.cashierProfile, data);
}

/** Whether the floor or the catalog can be shown at once, as it is loaded. */
export function canShowLoadedPosView(): boolean {
  const { posData: data, posView: view, offlineMode } = state;
  if (offlineMode.active) return false;
  if (FLOOR.includes(view)) return isPaintedDataCurrent() && data === shownFloor;
  if (view !== 'catalog' || !canReusePosViewData()) return false;
  const isComplete = !data!.screenDataOnly && data!.catalogComplete !== false;
  return isComplete && page.posViewDataContext!.menuAccessScope === posMenuAccessScope();
}

/** Whether the catalog that is loaded can be opened without asking anybody. */
export function canOpenLoadedPosCatalog(): boolean {
  return state.posView === 'catalog' && isAccessFresh() && canShowLoadedPosView();
}

/** Whether the person's access was checked just now. A clock that was set back counts as long ago. */
export function isAccessFresh(): boolean {
  const age = Date.now() - (page.posViewDataContext?.accessCheckedAt ?? 0);
  return age >= 0 && age < ACCESS_HOLDS_MS;
}
