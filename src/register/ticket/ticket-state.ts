import type { Order } from '../../shared/records';
import { state } from '../../shell/state';

/** While an order is on its way or a payment opens, nobody may change the ticket. */
export function isPlacing(): boolean {
  return !!state.submittingOrder || !!state.checkoutOpening;
}

/** The placed bill that the ticket's lines will go to, once it is loaded. */
export function extendedOrder(): Order | null {
  return state.editingOrderId ? state.order : null;
}
