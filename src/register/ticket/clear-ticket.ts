import { toast } from '../../shell/notices';
import { state } from '../../shell/state';
import { discardCurrentTicketDraft } from './drafts/ticket-draft';
import { withOperationReason } from './operation-reasons';
import { refreshCart } from './refresh-cart';
import { resetCurrentTicket } from './reset-ticket';
import { refuseWhileSending } from './ticket-state';

/** Begins again with an empty ticket. Products on it go only for a reason. */
export async function clearTicket(): Promise<void> {
  if (refuseWhileSending()) return;
  if (!state.cart.length) {
    startOver();
    return;
  }
  const details = { item_count: state.cart.reduce((sum, { quantity }) => sum + quantity, 0), source: 'clear-ticket' };
  await withOperationReason(
    'cancel_checkout',
    'Clear current checkout',
    'Choose why this checkout is being cleared. The current products will be removed.',
    details,
    () => {
      if (startOver()) toast('Checkout cleared.');
    },
  );
}

function startOver(): boolean {
  if (!discardCurrentTicketDraft()) return false;
  resetCurrentTicket();
  refreshCart();
  return true;
}
