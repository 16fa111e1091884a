import { html, type Markup } from '../shared/html';
import { notBuilt } from '../shared/not-built';
import type { Order, OrderEvent } from '../shared/records';
import type { OperationalNotifications } from '../shell/navigation/notification-count';
import { drawPlaceholder } from '../shell/navigation/placeholder-screen';
import { beginCacheGeneration } from '../shell/request/request-cache';
import { state } from '../shell/state';

/** Prints the customers' orders that were approved elsewhere. None is printed yet. */
export async function catchUpApprovedQrPrints(): Promise<void> {}

/** Reads the customers' orders that wait for approval, and announces them. */
export async function catchUpQrOrders(): Promise<boolean> {
  return false;
}

/** Has the service tell of new orders. */
export function connectOrderPush(): void {}

/** Forgets what was read of orders, which a change has overtaken. So far it forgets the catalog too. */
export function invalidatePosTransactionData(): void {
  beginCacheGeneration();
}

/** What needs attention in the outlet. It isn't counted yet. */
export async function loadOperationalNotifications(_force = false): Promise<OperationalNotifications> {
  return {};
}

/** Orders that an earlier system handed over. */
export const openImportedOrderRequests = notBuilt('Imported orders cannot be shown yet.');

export const openNotifications = notBuilt('Notifications cannot be shown yet.');

export const openPaidOrderReopen = notBuilt<[orderId: number]>('Paid orders cannot be reopened yet.');

/** Places what was saved of an order but never sent. */
export const placeLegacyOrderDrafts = notBuilt<[orderId: number]>('Saved items cannot be placed yet.');

/** Readies the page's sound for the alerts to come. It has none yet. */
export function primeOrderPushAudio(): void {}

export async function renderLibraryOrders(): Promise<unknown> {
  return drawPlaceholder('Order');
}

export async function renderOrders(_force = false): Promise<unknown> {
  return drawPlaceholder('Orders');
}

/** Announces an order at the head of the page. */
export function showOrderPushBanner(_event: OrderEvent, _title: string, _body: string, _restored = false): void {}

/** Fetches the customers' orders that came while the register was closed. */
export function startPosQrBacklogAfterPaint(_run: number): void {}

/** Starts or ends the app's own notifications of new orders. */
export function syncNativeOrderStream(): void {}

/** What became of an order, and who served it. Nothing is told yet. */
export function orderHistoryMarkup(_order: Order): Markup {
  return html``;
}

/** A way back for a paid order. There is none yet. */
export function paidOrderReopenButton(_order: Order, _onReceipt = false): Markup {
  return html``;
}

/**
 * Writes an order that the service changed into the register's own database, which was at `watermark` before. So far
 * only one that the caller has at hand.
 */
export async function refreshLocalPushedOrder(
  _event: Pick<OrderEvent, 'order_id'>,
  committed: { order: Order; watermark: number },
): Promise<Order | undefined> {
  const reply = await globalThis.POSBridge!.localPosData({ action: 'remote-order', ...committed });
  const { order, applied } = reply;
  if (!applied || !order) return undefined;
  const rows = state.posData?.orders;
  if (rows) state.posData!.orders = [order, ...rows.filter(({ id }) => Number(id) !== Number(order.id))];
  return order;
}
