import { nodesOf } from '../../../shared/page/html';
import { patchElement } from '../../../shared/page/patch';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { refreshCashierDockAction } from '../../frame/register-dock';
import { repaintRegister } from '../../frame/register-navigation';
import { bindFloor } from '../../views/floor-view';
import { knowsTableBills } from '../../views/opening/painted-data';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { cashierTableSetup } from '../../workspace/floor/table-floor';
import { showBillOperations } from '../open-bill';
import { mountCashierTableNameSort } from './table-name-sort';

/** Brings the floor on the screen up to date; false when there is none. */
export function repaintCashierFloor(): boolean {
  const floor = $('#main-content .cashier-table-layout');
  if (!floor || !state.posData || (state.posView !== 'sale' && state.posView !== 'tables')) return false;
  if (!knowsTableBills(state.posData)) return false;
  patchCashierFloor(floor, nodesOf(cashierTableSetup(state.posData)).firstElementChild!);
  bindFloor(state.posData);
  globalThis.NalvoPosOperations?.mount({ view: state.posView, data: state.posData });
  refreshCashierDockAction();
  return true;
}

/** Tables that stay as they are stay in the page: a floor has many of them. Its fields need to be bound again. */
export function patchCashierFloor(floor: Element, next: Element): void {
  mountCashierTableNameSort(next);
  patchElement(floor, next);
}

/** Remembers whether the fold with old orders is open; the floor is drawn again and again. */
export function bindCashierOlderOrders(): void {
  const fold = $<HTMLDetailsElement>('[data-cashier-older-orders]');
  if (!fold) return;
  fold.ontoggle = () => {
    state.cashierOlderOrdersOpen = fold.open ? Number(fold.dataset['cashierOlderOrders']) : null;
  };
}

/** Opens or closes the operations of the bill that is selected on the floor. */
export function toggleTableOrderOperations(orderId: number | string): void {
  const id = Number(orderId);
  if (Number(state.cashierTableOrder?.id) !== id) return;
  showBillOperations(state.cashierTableOperations === id ? null : id);
  repaintRegister(refreshLocalPosView);
}
