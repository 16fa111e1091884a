import { state } from '../../../shell/state';
import { registerCatalog } from '../../../subsystems';
import { selectCashierOrder } from './order-selection';

export function filterCashierOrders(filter: string): Promise<unknown> {
  state.cashierOrderFilter = filter;
  return showCashierOrderPage(1);
}

export function showCashierOrderPage(number: number): Promise<unknown> {
  state.cashierOrderPage = number || 1;
  return registerCatalog.refreshLocalPosView();
}

/** Shows an order beside the list, in place where that is possible. */
export async function showCashierOrder(id: number, force = false): Promise<void> {
  if (await selectCashierOrder(id, force)) return;
  state.cashierSelectedOrderId = id;
  await registerCatalog.renderPOS();
}
