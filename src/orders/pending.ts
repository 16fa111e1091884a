import { html, type Markup } from '../shared/html';
import { notBuilt } from '../shared/not-built';
import type { Order } from '../shared/records';
import { drawPlaceholder } from '../shell/navigation/placeholder-screen';

/** Orders that an earlier system handed over. */
export const openImportedOrderRequests = notBuilt('Imported orders cannot be shown yet.');

export const openPaidOrderReopen = notBuilt<[orderId: number]>('Paid orders cannot be reopened yet.');

/** Places what was saved of an order but never sent. */
export const placeLegacyOrderDrafts = notBuilt<[orderId: number]>('Saved items cannot be placed yet.');

export async function renderLibraryOrders(_force = false): Promise<unknown> {
  return drawPlaceholder('Order');
}

export async function renderOrders(_force = false): Promise<unknown> {
  return drawPlaceholder('Orders');
}

/** What became of an order, and who served it. Nothing is told yet. */
export function orderHistoryMarkup(_order: Order): Markup {
  return html``;
}

/** A way back for a paid order. There is none yet. */
export function paidOrderReopenButton(_order: Order, _onReceipt = false): Markup {
  return html``;
}
