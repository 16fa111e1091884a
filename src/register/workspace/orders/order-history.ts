/*
 * Loads one page of the order history for the filters in the shared state. The filters become a
 * query string, which serves both as the address to read and as the key in the request cache. A
 * failed read is dealt with in `readCashierOrder`, not here.
 */
import { html, type Markup } from '../../../shared/page/html';
import type { OrderHistoryPage } from '../../../shared/records';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { filteredSalesType } from './order-channels';
import { readCashierOrder } from './order-detail';
import { searchAtService } from './order-search';
import { PAGE_SIZE } from './orders-page';

const FRESH_MS = 5000;

export function cashierOrderHistory(force = false, signal: AbortSignal | null = null): Promise<OrderHistoryPage> {
  // Built once, before the read is handed over, so that key and address agree even if a filter
  // changes meanwhile.
  const query = cashierOrderHistoryQuery();
  // A register's own database has an answer as well: its screens wait less for the service.
  const timeoutMs = offline.localFirstEnabled() ? 0 : 12_000;
  // On a tablet that works live, `readCashierOrder` puts its own time limits in place of this one.
  const read = () =>
    readCashierOrder<OrderHistoryPage>(`/api/orders?${query}`, { timeoutMs, cache: 'no-store', signal });
  return cachedPosRequest(`order-history:${query}`, force, read, FRESH_MS, signal);
}

/** What the orders view asks for, by its filters. */
export function cashierOrderHistoryQuery(): string {
  // An older name of the same filter.
  if (state.cashierOrderStatus === 'completed') state.cashierOrderStatus = 'paid';
  // Empty filters are sent as "all", and a page of 0 or none as 1.
  const query = new URLSearchParams({
    store_id: String(state.storeId),
    view: 'pos-history',
    page: String(state.cashierOrderPage || 1),
    page_size: String(PAGE_SIZE),
    date: state.cashierOrderDate || 'all',
    cashier: state.cashierOrderCashier || 'all',
    status: state.cashierOrderStatus || 'all',
    payment: state.cashierOrderPayment || 'all',
    q: searchAtService(state.cashierOrderSearch ?? ''),
  });
  // A filter such as "all" gives no pair, and the query then goes without a channel restriction.
  const [name, value] = channelFilter(state.cashierOrderFilter) ?? [];
  if (name && value) query.set(name, value);
  return query.toString();
}

/**
 * The single filter of the screen maps to one of three parameters: "sales_type:12" gives
 * sales_type_id=12, "pickup" gives channel=pickup, and "paid" gives flow=paid.
 */
function channelFilter(filter: string): [name: string, value: string] | undefined {
  const salesType = filteredSalesType(filter);
  if (salesType !== undefined) return ['sales_type_id', String(salesType)];
  if (['dine_in', 'pickup', 'delivery'].includes(filter)) return ['channel', filter];
  return filter === 'open' || filter === 'paid' ? ['flow', filter] : undefined;
}

/** For a service that can't page the history. */
export function orderHistoryUpdateNotice(): Markup {
  return html`<aside class="note warn" role="note">
    <strong>${tr('Server update required')}</strong>
    <p>${tr('Order history is limited until the POS server is restarted with the latest version.')}</p>
  </aside>`;
}
