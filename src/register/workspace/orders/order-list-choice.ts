import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { rowById } from '../../../shared/row-by-id';
import { noteScreen } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { openRegisterView } from '../../frame/register-navigation';
import { showBill } from '../../ticket/open-bill';
import { cashierUnpaidOrder } from '../../ticket/placed-order-rules';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { renderPOS } from '../../views/render-pos';
import { openTableOrder } from '../floor/open-table-order';
import { selectCashierOrder } from './order-selection';
import { seekInOrders, takeSought } from './sought-order';

export function filterCashierOrders(filter: string): Promise<unknown> {
  state.cashierOrderFilter = filter;
  return showCashierOrderPage(1);
}

/** From here on the cashier turns the pages, also while the bill that was just paid is still looked for. */
export function showCashierOrderPage(number: number): Promise<unknown> {
  takeSought();
  state.cashierOrderPage = number || 1;
  return refreshLocalPosView();
}

/** Shows an order beside the list, in place where that is possible. */
export async function showCashierOrder(id: number, force = false): Promise<void> {
  if (await selectCashierOrder(id, force)) return;
  state.cashierSelectedOrderId = id;
  await renderPOS();
}

/** Opens a bill where something can be done with it: at the floor while it is unpaid, else alone in the list of orders. */
export async function openBillAnywhere(id: number): Promise<void> {
  const inView = noteScreen();
  // The register only keeps the open ones. Without a number to search for, the list would show somebody else's.
  const bill =
    rowById(state.posData?.orders, id) ?? (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`)).data;
  const { order_number } = bill;
  if (!inView()) return;
  if (cashierUnpaidOrder(bill)) return openTableOrder(id);
  Object.assign(state, {
    cashierSelectedOrderId: id,
    cashierOrderSearch: order_number,
    cashierOrderPage: 1,
    cashierOrderDate: 'all',
    cashierOrderFilter: 'all',
    cashierOrderCashier: 'all',
    cashierOrderStatus: 'all',
    cashierOrderPayment: 'all',
  });
  openRegisterView('orders');
}

/** The service has a bill that the list shows under the tablet's own number: it goes on showing it. */
export function followDeliveredOrder(before: Order, order: Order): void {
  if (state.cashierOrderSearch === before.order_number) state.cashierOrderSearch = order.order_number;
  state.cashierSelectedOrderId = order.id;
}

/** A paid bill can be worked on again: it is taken in hand, and the list turns to it with no filter that hides it. */
export function showReopenedOrder(order: Order): void {
  showBill(order);
  seekInOrders(order);
  Object.assign(state, { cashierOrderStatus: 'all', cashierOrderPayment: 'all' });
  if (state.cashierOrderFilter === 'paid') state.cashierOrderFilter = 'all';
  if (state.route === 'pos') openRegisterView('orders');
}
