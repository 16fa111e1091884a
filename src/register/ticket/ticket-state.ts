import { withNotes } from '../../shared/order-notes';
import type { Order } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';

/** While an order is on its way or a payment opens, nobody may change the ticket. */
export function isPlacing(): boolean {
  return !!state.submittingOrder || !!state.checkoutOpening;
}

/**
 * Refuses to change a ticket that is on its way as an order: what somebody adds now would be lost with it. Says so, and
 * answers true.
 */
export function refuseWhileSending(): boolean {
  if (!state.submittingOrder) return false;
  toast(tr('This order is being sent. Change the ticket once it is placed.'), 'notice');
  return true;
}

/** The same for leaving the ticket, also while a payment opens: that would appear over somebody else's. */
export function refuseWhilePlacing(): boolean {
  if (refuseWhileSending()) return true;
  if (state.checkoutOpening) toast(tr('The payment is being opened. One moment, please.'), 'notice');
  return !!state.checkoutOpening;
}

/** The placed bill that the ticket's lines will go to, once it is loaded. */
export function extendedOrder(): Order | null {
  return state.editingOrderId ? state.order : null;
}

/** The bill's memo, with what was typed before its guests had a bill: that comes onto it with their items. */
export function ticketMemo(): string {
  const { notes } = state.cartMeta;
  const bill = extendedOrder();
  return bill ? withNotes(bill.notes, notes) : (notes ?? '');
}
