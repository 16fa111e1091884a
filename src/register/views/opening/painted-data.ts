import type { PosData } from '../../../shared/records';
import type { PaintedData } from '../../../shell/page-fields';
import { catalogGeneration } from '../../../shell/request/request-cache';
import { page, state } from '../../../shell/state';
import { posMenuAccessScope } from '../register-view-utilities';
import { posViewDataReady } from '../view-data-ready';
import { isPosCatalogView, posFloorScreenEligible } from '../view-resolution';

const ACCESS_HOLDS_MS = 15_000;

const FLOOR = ['sale', 'tables'];

/** What the views that sell were last drawn from. It stands ready while others are shown, which know less. */
let selling: PaintedData | null = null;
/** The floor among them. The catalog may have been opened without the tables' bills. */
let shownFloor: PosData | undefined;

/** Notes what a drawing shows, in which cache generation that began to be read, and when the person's access was last checked. */
export function notePaintedData(data: PosData, cache: object, accessCheckedAt: number, menuAccessScope: string): void {
  if (!state.storeId || !state.boot) return;
  const isFloor = FLOOR.includes(state.posView);
  const painted = {
    data,
    accessCheckedAt,
    menuAccessScope,
    cache,
    storeId: state.storeId,
    userId: state.boot.user.id,
    offline: state.offlineMode.active,
  };
  page.posViewDataContext = painted;
  if (isFloor) shownFloor = data;
  if (isFloor || state.posView === 'catalog') selling = painted;
}

/** Whether what is on the screen was drawn from the register's current data. What others order is drawn by itself. */
export function isPaintedDataCurrent(): boolean {
  const painted = page.posViewDataContext;
  return !!painted && painted.data === state.posData && isOfNow(painted);
}

function isOfNow(painted: PaintedData): boolean {
  return (
    catalogGeneration(painted.cache) === catalogGeneration() &&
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
  const isFloor = FLOOR.includes(view) && data === shownFloor;
  return (
    isFloor || data.ordersComplete !== false || view === 'orders' || isPosCatalogView(view, data.cashierProfile, data)
  );
}

/** Whether the floor or the catalog can be shown at once, as it is loaded. */
export function canShowLoadedPosView(): boolean {
  // An emptied context takes everything with it.
  if (state.offlineMode.active || !page.posViewDataContext || !selling || !isOfNow(selling)) return false;
  const { data, menuAccessScope } = selling;
  if (data !== state.posData && !isOfAnotherView(state.posData)) return false;
  // Whoever comes back to the floor must not find a table free that others have taken.
  if (FLOOR.includes(state.posView)) return data === shownFloor && selling.cache === state.cache;
  const isComplete = !data.screenDataOnly && data.catalogComplete !== false;
  return state.posView === 'catalog' && isComplete && menuAccessScope === posMenuAccessScope();
}

/** Any other data is newer than what these views last showed. */
function isOfAnotherView(data: PosData | null | undefined): boolean {
  return !!data && (!!data.ordersScreenOnly || !!data.reservationsScreenOnly || 'orderHistory' in data);
}

/** What the orders were drawn from knows no tables' bills: every table would look free. */
export function knowsTableBills(data: PosData): boolean {
  return data.ordersComplete !== false || !isOfAnotherView(data);
}

/** Goes back to that data after another view, unless the view can do with the data at hand. */
export function takeLoadedPosData(): void {
  if (canReusePosViewData() || !canShowLoadedPosView()) return;
  page.posViewDataContext = selling;
  state.posData = selling!.data;
}

/** Whether the catalog that is loaded can be opened without asking anybody. */
export function canOpenLoadedPosCatalog(): boolean {
  return state.posView === 'catalog' && isPaintedDataCurrent() && isAccessFresh() && canShowLoadedPosView();
}

/** Whether the person's access was checked just now. A clock that was set back counts as long ago. */
export function isAccessFresh(): boolean {
  const age = Date.now() - (page.posViewDataContext?.accessCheckedAt ?? 0);
  return age >= 0 && age < ACCESS_HOLDS_MS;
}
