import type { Order } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { state } from '../../../shell/state';
import { registerCatalog } from '../../../subsystems';

/** Where the cashier finds a bill like this one. */
export function ordersAddress({ channel }: Order): string {
  if (state.route !== 'pos') return '#orders';
  // The list of orders is loaded without the tables: they aren't known to be missing.
  const data = state.posData?.ordersScreenOnly ? null : state.posData;
  return registerCatalog.cashierUsesOrderCards(data, channel) ? '#pos/sale' : '#pos/orders';
}

/** The bill stays open. */
export function leavePayment(order: Order): void {
  closeModal();
  location.hash = ordersAddress(order);
}
