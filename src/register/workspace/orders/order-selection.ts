/*
 * Switches the receipt panel to another order while the list stays in place. `selectCashierOrder`
 * marks the row, locks the panel, waits for the details and draws them only if no later press,
 * redraw or change of view has overtaken it. A shared counter on `page` tells the presses apart,
 * and `state.cashierSelectedOrderId` and `receipt.order` change before the details arrive. A
 * failed read brings both back and shows a toast, yet the result is still true: false means that
 * nothing was begun.
 */
import { draw, html, raw } from '../../../shared/page/html';
import type { Order, PosData } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { noteView } from '../../../shell/late-replies';
import { page, state } from '../../../shell/state';
import { languageText } from '../../../shell/texts/language';
import { orders } from '../../../subsystems';
import { canReusePosViewData } from '../../views/opening/painted-data';
import { renderPOS } from '../../views/render-pos';
import { bindCashierOrderCancellation } from '../cancellation/cancel-button';
import { cashierOrderDetail } from './order-detail';
import { orderHistoryUpdateNotice } from './order-history';
import { cashierOrderReceipt } from './receipt-panel';

const PANEL = '.cashier-order-detail';

/** Whose receipt the view shows, or will. */
export const receipt: { order: Order | null } = { order: null };

/** Shows an order's receipt beside the list, without drawing the list anew; false when that isn't possible. */
export async function selectCashierOrder(orderId: number, force = false): Promise<boolean> {
  const data = state.posData;
  const panel = $(PANEL);
  const drawnOffline = page.posViewDataContext?.offline;
  const order = data && findOrder(data, orderId);
  if (!panel || !order || !isShown() || drawnOffline !== state.offlineMode.active) return false;

  // Each press takes the next number, so with presses on 5 and then 6, a late answer for 5 finds a
  // higher number and is dropped.
  const selection = ++page.posOrderSelectionRequest;
  // Both must be read before the row is marked below, as `giveUp` goes back to them.
  const before = state.cashierSelectedOrderId;
  const shown = receipt.order;
  // The mark is there until a first read ends. Such a panel has no earlier receipt to fall back
  // on, so a failure draws the hint to try again.
  const wasPending = panel.dataset['initialOrderDetail'] !== undefined;
  const inView = noteView();
  const isNewest = () => page.posOrderSelectionRequest === selection && $(PANEL) === panel;
  const isCurrent = () => isNewest() && inView();
  const giveUp = (failure: Error) => {
    markSelected(before);
    receipt.order = shown;
    toast(failure.message, 'error');
    if (wasPending) showRetry(panel, data);
  };

  if (!canReusePosViewData() || page.posViewDataContext?.cache !== state.cache) {
    // Others have changed orders. The list that is being drawn for it marks the order before this one.
    page.posRenderRequest += 1;
    orders.refreshPosFromLiveEvent();
  }
  markSelected(order.id);
  // A list that is drawn meanwhile may have newer orders in its place.
  receipt.order = order;
  // Until the details are in, the panel still holds the former receipt, whose buttons would act on
  // an order that is no longer marked.
  panel.inert = true;
  panel.setAttribute('aria-busy', 'true');
  try {
    const detail = await cashierOrderDetail(order, force, state.posNavigationController?.signal);
    if (isCurrent()) showReceipt(panel, detail!, data);
  } catch (failure) {
    if (isCurrent()) giveUp(failure as Error);
  }
  // The register went offline over it: the row is marked, but the receipt is another's.
  if (isNewest() && isShown() && !isCurrent()) await renderPOS().catch(giveUp);
  // Asked anew after the waiting: an overtaken press must not unlock a panel that a later one
  // still holds.
  if (isNewest()) {
    delete panel.dataset['initialOrderDetail'];
    panel.inert = false;
    panel.removeAttribute('aria-busy');
  }
  return true;
}

function findOrder({ orderHistory, orders }: PosData, id: number): Order | undefined {
  const isWanted = (order: Order) => sameId(order.id, id);
  return orderHistory?.data.find(isWanted) ?? orders?.find(isWanted);
}

function isShown(): boolean {
  return state.route === 'pos' && state.posView === 'orders';
}

/**
 * With null no row stays marked, since `Number` never yields null.
 */
function markSelected(id: number | null): void {
  state.cashierSelectedOrderId = id;
  for (const row of $$('[data-pos-order]')) row.classList.toggle('active', Number(row.dataset['posOrder']) === id);
}

/**
 * Drawing comes first, because the cancel button must be in the panel before it can be bound. The
 * detailed order then replaces the list's row in `receipt`.
 */
function showReceipt(panel: HTMLElement, order: Order, data: PosData): void {
  draw(panel, html`${raw(updateNotice(data))}${raw(cashierOrderReceipt(order))}`);
  bindCashierOrderCancellation(panel, order);
  receipt.order = order;
  globalThis.NalvoPosOperations?.mount({ view: 'orders', data, signal: state.posNavigationController?.signal ?? null });
}

function showRetry(panel: HTMLElement, data: PosData): void {
  const retry = languageText({
    en: 'Select an order to retry loading its details.',
    id: 'Pilih pesanan untuk mencoba memuat detail lagi.',
    'zh-CN': '请重新选择订单以加载详情。',
  });
  draw(panel, html`${raw(updateNotice(data))}<p class="empty" role="status">${retry}</p>`);
}

function updateNotice({ orderHistoryUpdateRequired }: PosData) {
  return !!orderHistoryUpdateRequired && orderHistoryUpdateNotice();
}
