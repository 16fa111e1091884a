import type { Order } from '../../../shared/records';
import { state } from '../../../shell/state';

/** A changed bill takes the place of the one on the screen. */
export function showBill(order: Order): void {
  state.order = order;
  if (Number(state.cashierTableOrder?.id) === Number(order.id)) state.cashierTableOrder = order;
}
