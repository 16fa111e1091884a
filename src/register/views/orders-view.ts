/*
 * Shows the cashier's orders in three steps: the history page that the filters ask for is read and
 * added to the register's data, markup is made from the result, then the fields on the page are
 * bound. Drawing and binding share `receipt`: the callback given to the drawing sets its order,
 * and the cancel button is bound to that order afterwards. Search and filters write to the shared
 * state first and then ask for page 1.
 */
import { type Markup, nodesOf } from '../../shared/page/html';
import type { Order, PosData } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import type { ApiError } from '../../shell/request/api-error';
import { page, state } from '../../shell/state';
import { offline } from '../../subsystems';
import { bindCashierOrderCancellation } from '../workspace/cancellation/cancel-button';
import { mountCashierQrApprovals } from '../workspace/messages/qr-approvals-mount';
import { normalizeCashierHistoryFilters } from '../workspace/orders/history-filters';
import { openCashierOrderDate } from '../workspace/orders/order-date';
import { cashierOrderHistory, orderHistoryUpdateNotice } from '../workspace/orders/order-history';
import { showCashierOrder, showCashierOrderPage } from '../workspace/orders/order-list-choice';
import { receipt } from '../workspace/orders/order-selection';
import { cashierOrdersReference } from '../workspace/orders/orders-view';
import { turnToSought } from '../workspace/orders/sought-order';
import { afterPosPaint } from './after-paint';
import type { Drawing } from './drawing';
import { goOffline } from './opening/opening';
import type { OpeningReads } from './opening/opening-reads';
import { tellFailure } from './tell-failure';

/**
 * Each keystroke starts this pause again, so a word typed quickly is looked up once, after its
 * last letter.
 */
const TYPING_PAUSE_MS = 200;

/**
 * Kept outside the binding, so that typing in a redrawn field still cancels the search started
 * from the field before it.
 */
let typingTimer: ReturnType<typeof setTimeout> | undefined;

/** Adds the page of the order history that the filters ask for. */
export async function withOrderHistory(
  data: PosData,
  drawing: Drawing,
  reads?: OpeningReads,
): Promise<PosData | undefined> {
  // Noted before any read, because reading may itself switch the register to offline mode; the
  // check further down compares the two.
  const { active } = state.offlineMode;
  if (active && !offline.localFirstEnabled()) return data;
  // The history that the opening began to read counts only while those reads are usable; otherwise
  // this starts from nothing and asks for itself.
  let history = await readHistory(drawing, reads?.isUsable() ? reads.history : undefined);
  // When the check answers true, the page in hand is given up and read again, this time without
  // the opening's read.
  if (history && normalizeCashierHistoryFilters(data, history)) history = await readHistory(drawing);
  if (history) history = await turnToSought(history, () => readHistory(drawing));
  if (!history) {
    // No history has two meanings: the drawing is no longer wanted, or the register went offline
    // during the read. Only the second goes on, with the saved data. If offline mode was already
    // on at the start, this ends with undefined instead of calling itself again.
    const wentOffline = !active && state.offlineMode.active && drawing.isCurrent();
    if (!wentOffline) return undefined;
    drawing.startReading();
    return withOrderHistory(await offline.offlinePosData(), drawing);
  }
  const { meta, data: orders = [] } = history;
  // A reply without `meta` is a bare list of orders. It replaces the loaded orders only where
  // `ordersComplete` is exactly false; if that field is true or missing, the loaded ones stay.
  const listsOrders = !meta && data.ordersComplete === false;
  return {
    ...data,
    orderHistory: meta ? history : null,
    orderHistoryUpdateRequired: !meta,
    ...(listsOrders && { orders }),
  };
}

/**
 * Gives undefined both when the drawing is no longer wanted and after a failure that led offline;
 * the caller tells them apart by the offline state.
 */
async function readHistory({ force, signal, isWanted }: Drawing, begun?: Promise<unknown>) {
  try {
    // The filters may have changed since it began; then this reads again.
    if (begun) await begun;
    // After waiting for a read already begun, the history is asked for without force, even in a
    // forced drawing.
    const history = isWanted() ? await cashierOrderHistory(force && !begun, signal) : undefined;
    return isWanted() ? history : undefined;
  } catch (failure) {
    if (!isWanted()) return undefined;
    // A read begun early can be refused with 401 although the register is still online. It is then
    // forced once more, and a second failure goes to the caller.
    const signedInAnew = begun && (failure as ApiError).status === 401 && !state.offlineMode.active;
    if (signedInAnew) return cashierOrderHistory(true, signal);
    // The list is then drawn from the saved copy.
    await goOffline(failure);
    return undefined;
  }
}

export function drawOrders(
  data: PosData,
  { force, background }: Pick<Drawing, 'force' | 'background'>,
): Promise<Markup> {
  // Working local-first counts as not online here, even while the network is there.
  const online = !state.offlineMode.active && !offline.localFirstEnabled();
  // After a change of one's own, as after those of others, the receipt is still that of the same order.
  const stays = (background || force) && sameId(receipt.order?.id, state.cashierSelectedOrderId);
  const onDetail = (order: Order | null) => {
    receipt.order = order;
  };
  return cashierOrdersReference(data, force, online && !background, onDetail, stays ? receipt.order : null);
}

/** The view's fields may have been there before. */
export function bindOrders(data: PosData, { force, signal }: Drawing): void {
  // The detail pane may be missing; approvals, search and filters are bound all the same.
  const detail = $('.cashier-order-detail');
  if (detail) {
    if (data.orderHistoryUpdateRequired) detail.prepend(nodesOf(orderHistoryUpdateNotice()));
    if (receipt.order) bindCashierOrderCancellation(detail, receipt.order);
    showFirstOrder(detail, force);
  }
  mountCashierQrApprovals('orders', signal);
  bindSearch();
  bindFilters();
}

/** The list is on the screen before the details of its first order are read. */
function showFirstOrder(detail: HTMLElement, force: boolean): void {
  // A missing attribute gives NaN and an empty one 0, so both end here without a read.
  const id = Number(detail.dataset['initialOrderDetail']);
  // Taken before the paint: if the number has changed by then, another order was chosen and this
  // one must not cover it.
  const selection = page.posOrderSelectionRequest;
  if (!id) return;
  afterPosPaint(() => {
    // A newer drawing doesn't count until it is on the screen: it may yet yield to the cashier.
    const isWaiting = detail.isConnected && state.posView === 'orders' && page.posOrderSelectionRequest === selection;
    if (isWaiting) tellFailure(showCashierOrder(id, force));
  });
}

function bindSearch(): void {
  const search = $<HTMLInputElement>('#cashier-order-search');
  if (!search) return;
  const text = state.cashierOrderSearch ?? '';
  if (search.value !== text) search.value = text;
  // Set as a property, so that binding the same field again replaces the handler instead of adding
  // a second one.
  search.oninput = () => {
    Object.assign(state, { cashierOrderSearch: search.value, cashierOrderPage: 1 });
    // What is being drawn was found by the text before.
    page.posRenderRequest += 1;
    clearTimeout(typingTimer);
    // The route, the view and the owner may all change during the pause; the search then doesn't
    // run.
    const sameOwner = noteOwner();
    typingTimer = setTimeout(() => {
      if (state.route !== 'pos' || state.posView !== 'orders' || !sameOwner()) return;
      tellFailure(showCashierOrderPage(1));
    }, TYPING_PAUSE_MS);
  };
}

/**
 * The id of each select on the page, and the state field that it shows and changes.
 */
const FILTERS = {
  'cashier-order-cashier': 'cashierOrderCashier',
  'cashier-order-status': 'cashierOrderStatus',
  'cashier-order-payment': 'cashierOrderPayment',
} as const;

function bindFilters(): void {
  const date = $('#cashier-order-date');
  if (date) date.onclick = () => openCashierOrderDate();
  for (const [id, field] of Object.entries(FILTERS)) {
    const select = $<HTMLSelectElement>(`#${id}`);
    if (!select) continue;
    select.value = state[field];
    select.onchange = () => {
      state[field] = select.value;
      tellFailure(showCashierOrderPage(1));
    };
  }
}
