import { state } from '../../shell/state';
import { deselectBill, leaveBills, showBillOperations } from '../ticket/open-bill';
import { refreshLocalPosView } from '../views/register-view-utilities';

/** Puts away the bill that was selected on the floor. A ticket that adds to a bill goes on doing so. */
export function closeTableOrder(): Promise<unknown> {
  const { editingOrderId, cart, cartMeta } = state;
  if (editingOrderId) deselectBill();
  else leaveBills();
  // The next guests would get a second bill at this table.
  if (!editingOrderId && !cart.length) cartMeta.table_id = '';
  return refreshLocalPosView();
}

export function cancelTableOrderEdit(): Promise<unknown> {
  showBillOperations(state.cashierTableOperations);
  return refreshLocalPosView();
}

/** Changes the quantity of a line of the bill that is being edited. */
export async function changeTableLine(lineId: number, delta: number): Promise<void> {
  const quantities = state.cashierTableEdit?.quantities;
  const quantity = quantities?.[lineId];
  if (!quantities || quantity === undefined) return;
  quantities[lineId] = Math.max(0, quantity + delta);
  await refreshLocalPosView();
}

/** Shows the tables of one group, or "all". */
export function showTableGroup(group: string): Promise<unknown> {
  state.cashierTableGroup = group;
  return refreshLocalPosView();
}
