/*
 * Answers the first obstacle to placing the ticket as a text ready to show, so a cashier with
 * several problems hears of them one at a time.
 */
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { cartLineIsNonDiscounted } from '../../catalog/client-ticket-totals';
import { posGiftProtectionMessage } from '../../catalog/product-editor/line-flags';
import { posSelectedMenuUnavailable } from '../channel/selected-menu';
import { salesTypeRows } from '../channel/ticket-sales-type';
import { syncCartMeta } from '../panel/ticket-header-fields';

/** What keeps the ticket from being placed now; nothing when it may be. */
export function whyNotPlaced(): string | undefined {
  if (posSelectedMenuUnavailable())
    return tr(
      'This multi-menu is currently unavailable. Return to order setup to choose another menu, or wait for its configured hours.',
    );
  if (state.cartMeta.hold_all_items) return tr('Ticket is paused. Tap Resume or Edit → Cancel hold first.');
  // Comes before the sales type and the delivery details are read from `state.cartMeta`.
  syncCartMeta();
  const gift = state.cart.find(line => line.is_gift && cartLineIsNonDiscounted(line));
  if (gift) return `${gift.name}: ${posGiftProtectionMessage()}`;
  // Additions to a placed bill skip this check. The `posData` test also guards the `!` in
  // `hasSalesType`.
  if (!state.editingOrderId && state.posData && !hasSalesType())
    return tr('Configure an active Sales Type in back office before placing this order.');
  const { channel, delivery } = state.cartMeta;
  // Blanks count as empty: a name of two spaces is refused even with a full address.
  if (channel === 'delivery' && !(delivery.customer_name.trim() && delivery.address.trim()))
    return tr('Recipient name and delivery address are required.');
  return undefined;
}

function hasSalesType(): boolean {
  // Compared as numbers, so '7' matches 7; an undefined id becomes NaN and matches nothing.
  return salesTypeRows(state.posData!).some(({ id }) => Number(id) === Number(state.cartMeta.sales_type_id));
}
