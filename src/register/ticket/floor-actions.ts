import { nodesOf } from '../../shared/html';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { orders, registerCatalog, workspace } from '../../subsystems';
import { cancellationHasPayment } from './placed-order-rules';
import { refreshCashierDockAction } from './register-dock';
import { repaintRegister } from './register-navigation';

/** Draws the floor anew in its place; false when it isn't on screen. */
export function repaintCashierFloor(): boolean {
  const floor = $('#main-content .cashier-table-layout');
  if (!floor || !state.posData || (state.posView !== 'sale' && state.posView !== 'tables')) return false;
  floor.replaceWith(nodesOf(workspace.cashierTableSetup(state.posData)));
  registerCatalog.bindFloor(state.posData);
  refreshCashierDockAction();
  return true;
}

/** Remembers whether the fold with old orders is open; the floor is drawn again and again. */
export function bindCashierOlderOrders(): void {
  const fold = $<HTMLDetailsElement>('[data-cashier-older-orders]');
  fold?.addEventListener('toggle', () => {
    state.cashierOlderOrdersOpen = fold.open ? Number(fold.dataset['cashierOlderOrders']) : null;
  });
}

/** Opens or closes the operations of the bill that is selected on the floor. */
export function toggleTableOrderOperations(orderId: number | string): void {
  const id = Number(orderId);
  if (Number(state.cashierTableOrder?.id) !== id) return;
  state.cashierTableEdit = null;
  state.cashierTableOperations = state.cashierTableOperations === id ? null : id;
  repaintRegister(registerCatalog.refreshLocalPosView);
}

/** Starts cancelling the bill that is selected on the floor. */
export async function openPlacedOrderCancellation(orderId: number | string): Promise<void> {
  const order = state.cashierTableOrder;
  if (!order || Number(order.id) !== Number(orderId)) return;
  if (cancellationHasPayment(order)) await orders.cancelOrder(order.id, null, order);
  else await workspace.openOrderCancellation(order);
}
