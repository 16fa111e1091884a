import { state } from '../../../shell/state';
import { resetCurrentTicket } from '../reset-ticket';
import { saveCurrentTicketDraft } from './ticket-draft';

/**
 * Makes room for another placed bill: the ticket on the screen waits as a draft, or its lines would end up on that bill.
 * False when it can't be kept.
 */
export function setTicketAside(billId: number): boolean {
  const { cart, editingOrderId } = state;
  if (!cart.length && (!editingOrderId || Number(editingOrderId) === Number(billId))) return true;
  if (!saveCurrentTicketDraft()) return false;
  resetCurrentTicket();
  return true;
}
