import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { offlinePendingCount } from '../status/offline-status';

/**
 * The device holds news of an order back while work of its own on it waits there. The answer to that work may be older than
 * the news: the order is read again afterwards.
 */
export function holdOrder(id: number): void {
  if (offlinePendingCount() === 0) return;
  state.offlineMode.heldOrders ??= new Set();
  state.offlineMode.heldOrders.add(id);
}

export function readHeldOrders(): void {
  const { heldOrders = [] } = state.offlineMode;
  delete state.offlineMode.heldOrders;
  for (const id of heldOrders) orders.storePushedOrder(id);
}
