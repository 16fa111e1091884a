import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { withOperationReason } from '../approvals/operation-reasons';
import { repaintRegister } from '../frame/register-navigation';
import { renderPOS } from '../views/render-pos';
import { discardCurrentTicketDraft } from './drafts/ticket-draft';
import { paintCartPanel } from './panel/ticket-panel';
import { beginTicket, endEmptiedOrder } from './ticket-in-hand';
import { refuseWhileSending } from './ticket-state';

/** Begins again with an empty ticket. Products on it go only for a reason. */
export async function clearTicket(): Promise<void> {
  if (refuseWhileSending()) return;
  if (!state.cart.length) {
    dropTicket();
    return;
  }
  const details = { item_count: state.cart.reduce((sum, { quantity }) => sum + quantity, 0), source: 'clear-ticket' };
  await withOperationReason(
    'cancel_checkout',
    'Clear current checkout',
    'Choose why this checkout is being cleared. The current products will be removed.',
    details,
    () => {
      if (dropTicket()) toast('Checkout cleared.');
    },
  );
}

/** Throws the ticket away, with its kept copy; false when that one would stay. */
export function dropTicket(): boolean {
  if (!discardCurrentTicketDraft()) return false;
  endEmptiedOrder();
  beginTicket();
  paintCartPanel();
  repaintRegister(() => renderPOS(false, true));
  return true;
}
