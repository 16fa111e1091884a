import { state } from '../../shell/state';
import { registerCatalog } from '../../subsystems';
import { saveCurrentTicketDraft } from './drafts/ticket-draft';
import { repaintCashierFloor } from './floor-actions';
import { resetCurrentTicket } from './reset-ticket';
import { syncCartMeta } from './ticket-header-fields';
import { selectPosOrderChannel } from './ticket-sales-type';
import { isPlacing } from './ticket-state';

/** Goes on in another sales channel. A ticket of the old one is kept there; false when that isn't possible. */
export async function changeTicketChannel(channel: string): Promise<boolean> {
  if (isPlacing() || !state.posData) return false;
  syncCartMeta();
  if (channel === state.cartMeta.channel) return false;
  if (state.cart.length || state.editingOrderId || state.order?.id || state.cashierTableOrder?.id) {
    if (!saveCurrentTicketDraft()) return false;
    resetCurrentTicket();
  }
  if (!selectPosOrderChannel(state.posData, channel)) return false;
  if (!repaintCashierFloor()) await registerCatalog.renderPOS();
  return true;
}
