/*
 * Switches the pause flag in the header of the ticket in hand and saves the ticket with it as a
 * draft. The panel is repainted and a new preview requested only after the save has succeeded.
 */
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { syncCartMeta } from '../panel/ticket-header-fields';
import { paintCartPanel } from '../panel/ticket-panel';
import { requestCartPreview } from '../prices/cart-preview';
import { isPlacing } from '../ticket-state';
import { saveCurrentTicketDraft } from './ticket-draft';

/** Pauses the ticket, or goes on with it. A paused ticket can be changed, but neither placed nor paid. */
export async function holdCurrentTicket(): Promise<void> {
  if (isPlacing() || !can('orders', 'create')) return;
  if (!state.cart.length) {
    toast(tr('Add items to the current ticket first.'), 'error');
    return;
  }
  syncCartMeta();
  const header = state.cartMeta;
  header.hold_all_items = !header.hold_all_items;
  // The flag has to be set before saving to be part of the draft. If saving fails it is switched
  // back, so the ticket doesn't look paused when no draft says so.
  if (!saveCurrentTicketDraft()) {
    header.hold_all_items = !header.hold_all_items;
    return;
  }
  paintCartPanel();
  void requestCartPreview();
  const done = header.hold_all_items
    ? 'Ticket paused. Tap Resume to continue; nothing has been placed or printed.'
    : 'Ticket resumed. You can edit, place or check out when ready.';
  toast(tr(done));
}
