import { state } from '../../../shell/state';
import { renderPOS } from '../../views/render-pos';
import { saveCurrentTicketDraft } from '../drafts/ticket-draft';
import { syncCartMeta } from '../panel/ticket-header-fields';
import { resetCurrentTicket } from '../reset-ticket';
import { isPlacing } from '../ticket-state';
import { repaintCashierFloor } from './floor-actions';
import { selectPosOrderChannel } from './ticket-sales-type';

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
  if (!repaintCashierFloor()) await renderPOS();
  return true;
}
