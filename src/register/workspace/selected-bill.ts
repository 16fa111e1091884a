import { state } from '../../shell/state';
import { deselectBill, leaveBills, showBillOperations } from '../ticket/open-bill';
import { cashierUnpaidOrder } from '../ticket/placed-order-rules';
import { beginTicket, isSomebodys, leaveTicket, nextGuest } from '../ticket/ticket-in-hand';
import { isPlacing } from '../ticket/ticket-state';
import { refreshLocalPosView } from '../views/register-view-utilities';
import { isPosCatalogView, noteMenuVisit } from '../views/view-resolution';
import { endMemberPicking } from './members/members-view';
import { leaveSought } from './orders/sought-order';
import { leavePastShifts } from './shifts/shift-controls';

/**
 * Another view opens. Who goes back to the floor has finished with a guest who ordered nothing, and a bill that the view
 * doesn't show is put out of hand: the next guests would order on it, or pay it.
 */
export function leaveView(): void {
  noteMenuVisit();
  endMemberPicking();
  if (state.posView !== 'orders') leaveSought();
  if (state.posView !== 'shift') leavePastShifts();
  const { cart, order, editingOrderId, cashierTableOrder, posView, posData, cashierProfile } = state;
  // Looking for the ticket's member is a part of ordering.
  if (cart.length || isPlacing() || posView === 'members') return;
  const sells = isPosCatalogView(posView, cashierProfile, posData);
  const isFloor = !sells && ['sale', 'tables'].includes(posView);
  if ((sells && editingOrderId) || (isFloor && cashierTableOrder)) return;
  if (editingOrderId || cashierTableOrder || (isFloor && isSomebodys())) leaveTicket(nextGuest());
  else if (cashierUnpaidOrder(order)) leaveBills();
}

/** Puts away the bill that was selected on the floor. Lines that are added to a bill still are. */
export function closeTableOrder(): Promise<unknown> {
  // The next guests would get a second bill at this table, or be sold to from its menu.
  if (!state.cart.length) beginTicket(nextGuest());
  else if (state.editingOrderId) deselectBill();
  else leaveBills();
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
