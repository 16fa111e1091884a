import { state } from '../../../shell/state';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { renderPOS } from '../../views/render-pos';
import { selectCashierOrder } from './order-selection';

export function filterCashierOrders(filter: string): Promise<unknown> {
  state.cashierOrderFilter = filter;
  return showCashierOrderPage(1);
}

export function showCashierOrderPage(number: number): Promise<unknown> {
  state.cashierOrderPage = number || 1;
  return refreshLocalPosView();
}

/** Shows an order beside the list, in place where that is possible. */
export async function showCashierOrder(id: number, force = false): Promise<void> {
  if (await selectCashierOrder(id, force)) return;
  state.cashierSelectedOrderId = id;
  await renderPOS();
}
