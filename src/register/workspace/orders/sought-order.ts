import type { Order, OrderHistoryPage } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { cashierOrderDateKey } from './order-texts';

/** A bill that is paid now may have been placed hours ago, pages behind the newest order. */
let sought: Order | null = null;
/** The day that the list was turned to for it, which nobody chose. */
let soughtDay = '';
/** The same for the page. */
let turnsPage = false;

/** Has the orders view open on the page that holds this order. */
export function seekInOrders(order: Order): void {
  sought = order;
  Object.assign(state, { cashierSelectedOrderId: order.id, cashierOrderPage: 1 });
  // Whoever works through a filtered list goes on with it; from elsewhere a forgotten filter would hide the order.
  if (state.posView === 'orders') return;
  turnsPage = true;
  const everything = { cashierOrderFilter: 'all', cashierOrderCashier: 'all', cashierOrderStatus: 'all' };
  Object.assign(state, { ...everything, cashierOrderPayment: 'all', cashierOrderSearch: '' });
  const day = cashierOrderDateKey(order.create_time);
  const wanted = day === cashierOrderDateKey(Date.now()) ? 'latest' : day;
  if (['all', wanted].includes(state.cashierOrderDate)) return;
  soughtDay = wanted;
  state.cashierOrderDate = wanted;
}

/** Whoever comes back finds the newest orders, not the page or the day of a bill that was paid long after its order. */
export function leaveSought(): void {
  if (turnsPage) state.cashierOrderPage = 1;
  turnsPage = false;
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
  for (let tries = 1; history && !history.data.some(({ id }) => sameId(id, order.id)); tries++) {
    const page = state.cashierOrderPage;
    const away = pagesAway(order, history.data);
    if (away > 0) {
      from = page + 1;
      // Orders that came meanwhile may have pushed it there.
      to = Math.min(Math.max(to, from), history.meta?.page_count ?? to);
    } else to = page - 1;
    if (from > to) {
      takeSought();
      state.cashierOrderPage = 1;
      return first;
    }
    // Where a quiet hour or a rush misleads, halves find it.
    const next = tries % 3 ? page + away : Math.ceil((from + to) / 2);
    state.cashierOrderPage = Math.min(Math.max(next, from), to);
    history = await read();
  }
  // A drawing that was overtaken leaves the search to the next one.
  if (history) takeSought();
  return history;
}

/** How many pages further back an order is likely to be, if orders came as quickly as on this one. */
function pagesAway({ create_time }: Order, shown: Order[]): number {
  const newest = shown[0]?.create_time ?? 0;
  const oldest = shown.at(-1)?.create_time ?? 0;
  const pace = Math.max(newest - oldest, 1);
  return create_time <= oldest
    ? Math.ceil((oldest - create_time) / pace) || 1
    : -Math.ceil((create_time - newest) / pace);
}
