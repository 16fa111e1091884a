import { emptyCartMeta, state } from '../../shell/state';
import { resetCustomerReview } from './display/customer-display-publishing';
import { leaveBills } from './open-bill';
import { fillHeaderFields } from './panel/ticket-header-fields';
import { dropCartPreview } from './prices/cart-preview';

/** Begins an empty ticket. A kept copy of the old one stays where it is. */
export function resetCurrentTicket(resetDisplay = true): void {
  if (resetDisplay) resetCustomerReview();
  dropCartPreview();
  Object.assign(state, {
    // An open editor tells by the list that its ticket is gone.
    cart: [],
    cartMeta: emptyCartMeta(),
    cartDraftId: null,
    cartDraftRevision: null,
    cartDraftScope: null,
    ticketDraftSelectionRequest: (state.ticketDraftSelectionRequest ?? 0) + 1,
  } satisfies Partial<typeof state>);
  leaveBills();
  // The header is read from its fields before every change: the old one must not come back.
  fillHeaderFields();
}
