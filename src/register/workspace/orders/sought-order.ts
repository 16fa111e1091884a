import type { Order, OrderHistoryPage } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { cashierOrderDateKey } from './order-texts';

/** A bill that is paid now may have been placed hours ago, pages behind the newest order. */
let sought: Order | null = null;
/** The day that the list was turned to for it, which nobody chose. */
let soughtDay = '';

/** Has the orders view open on the page that holds this order. */
export function seekInOrders(order: Order): void {
  sought = order;
  Object.assign(state, { cashierSelectedOrderId: order.id, cashierOrderPage: 1 });
  // Whoever works through a filtered list goes on with it; from elsewhere a forgotten filter would hide the order.
  if (state.posView === 'orders') return;
  const everything = { cashierOrderFilter: 'all', cashierOrderCashier: 'all', cashierOrderStatus: 'all' };
  Object.assign(state, { ...everything, cashierOrderPayment: 'all', cashierOrderSearch: '' });
  const day = cashierOrderDateKey(order.create_time);
  const wanted = day === cashierOrderDateKey(Date.now()) ? 'latest' : day;
  if (['all', wanted].includes(state.cashierOrderDate)) return;
  soughtDay = wanted;
  state.cashierOrderDate = wanted;
}

/** Whoever comes back finds the newest orders, not the day of a bill that was paid after midnight. */
export function leaveSoughtDay(): void {
  if (soughtDay && state.cashierOrderDate === soughtDay) state.cashierOrderDate = 'latest';
  soughtDay = '';
}

/** The order that the view is to open on; asked once. */
export function takeSought(): Order | null {
  const order = soughtOrder();
  sought = null;
  return order;
}

const soughtOrder = (): Order | null => (sameId(sought?.id, state.cashierSelectedOrderId) ? sought : null);

/** Turns the history, whose newest orders come first, to the page of the sought order. `read` reads the current page. */
export async function turnToSought(
  first: OrderHistoryPage,
  read: () => Promise<OrderHistoryPage | undefined>,
): Promise<OrderHistoryPage | undefined> {
  const order = soughtOrder();
  if (!order || !first.meta) return first;
  let history: OrderHistoryPage | undefined = first;
  let [from, to] = [1, first.meta.page_count];
  while (history && !history.data.some(({ id }) => sameId(id, order.id))) {
    const page = state.cashierOrderPage;
    if (order.create_time <= (history.data.at(-1)?.create_time ?? 0)) from = page + 1;
    else to = page - 1;
    if (from > to) {
      takeSought();
      state.cashierOrderPage = 1;
      return first;
    }
    // It is rarely far back.
    state.cashierOrderPage = Math.min(Math.ceil((from + to) / 2), from + 3);
    history = await read();
  }
  // A drawing that was overtaken leaves the search to the next one.
  if (history) takeSought();
  return history;
}
