import { hasTyped, isInHand } from '../../shared/page/in-hand';
import { isFingerDown } from '../../shared/page/steady-list';
import { isDialogOpen } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { refreshNotificationCount } from '../../shell/navigation/notification-count';
import { page, state } from '../../shell/state';
import { orders, registerCatalog, reports } from '../../subsystems';
import { createBurst } from './burst';
import { liveDrawing } from './live-drawing';

const SOON_MS = 120;
const LATER_MS = 250;
/** The floor and the orders are patched in their places. */
const PATCHED = '.cashier-table-layout, .orders-view';

const burst = createBurst();

const drawRegister = liveDrawing(async () => {
  if (state.route === 'pos') await registerCatalog.renderPOS(false, false, true);
});

/** Lists of the office that show orders. */
export const refreshOfficeFromLiveEvent = liveDrawing(async () => {
  const drawAnew = {
    orders: orders.renderOrders,
    'library-orders': orders.renderLibraryOrders,
    receivables: reports.renderReceivables,
  }[state.route];
  if (!drawAnew) return;
  const view = $('#main-content')!;
  // A report only reads its rows anew: whoever is in its filter, perhaps for hours, goes on there.
  const isInUse = !$('[data-report-screen]', view) && isInHand(view);
  if (isDialogOpen() || isFingerDown() || isInUse) setTimeout(refreshOfficeFromLiveEvent, LATER_MS);
  else await drawAnew(true);
});

/** What needs attention. A slow line is left to what people wait for. */
export const refreshBellFromLiveEvent = liveDrawing(() => refreshNotificationCount());

/** Draws the register's view again because its data changed elsewhere, as soon as that disturbs nobody. */
export function refreshPosFromLiveEvent(): void {
  const { posView } = state;
  const refresh = () => {
    burst.end();
    if (state.route !== 'pos' || state.posView !== posView) return;
    if (isViewLoading() || isFingerDown() || posLiveInputFocused()) schedule(LATER_MS);
    else drawRegister();
  };
  const schedule = (delay: number) => {
    clearTimeout(page.posLiveRefreshTimer ?? undefined);
    page.posLiveRefreshTimer = setTimeout(refresh, delay);
  };
  schedule(burst.delay(SOON_MS));
}

function isViewLoading(): boolean {
  return $('#main-content')?.getAttribute('aria-busy') === 'true';
}

/** Whether the cashier is in the middle of something: a dialog, a product, what is typed. An empty search can wait. */
export function posLiveInputFocused(): boolean {
  if (isDialogOpen() || $('#cashier-product-editor')) return true;
  const view = $('#main-content');
  // People watch these all day, and a field may keep the focus for hours.
  if (view && $(PATCHED, view)) return hasTyped(view);
  const search = $<HTMLInputElement>('#pos-search', view ?? undefined);
  if (!search || search !== document.activeElement) return !!view && isInHand(view);
  const { posSearchEditing, posComposing } = search.dataset;
  return !!search.value || !!posSearchEditing || !!posComposing;
}
