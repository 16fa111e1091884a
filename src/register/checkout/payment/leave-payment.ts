import type { Order } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { state } from '../../../shell/state';
import { cashierUsesOrderCards } from '../../views/order-cards';
import { seekInOrders } from '../../workspace/orders/sought-order';

/** Where the cashier finds a bill like this one. */
export function ordersAddress({ channel }: Order): string {
  if (state.route !== 'pos') return '#orders';
  // The list of orders is loaded without the tables: they aren't known to be missing.
  const data = state.posData?.ordersScreenOnly ? null : state.posData;
  return cashierUsesOrderCards(data, channel) ? '#pos/sale' : '#pos/orders';
}

/** The bill stays open. */
export function leavePayment(order: Order): void {
  closeModal();
  seekInOrders(order);
  location.hash = ordersAddress(order);
}
