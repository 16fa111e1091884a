import type { Order } from '../../../shared/records';
import { showBirthdayCelebration } from '../../../shell/dialogs/birthday-celebration';
import { afterDialogs } from '../../../shell/dialogs/dialogs';
import { emptyCartMeta, state } from '../../../shell/state';
import { openPayment } from '../../checkout/payment/open-payment';
import { fillHeaderFields } from '../panel/ticket-header-fields';
import { paintCartPanel } from '../panel/ticket-panel';

/** Opens the payment of an order that was just placed, after its customer's birthday was celebrated. */
export async function payPlacedTicket(order: Order): Promise<void> {
  const { cartMeta: header } = state;
  const pay = async () => {
    await openPayment(order);
    afterDialogs(() => {
      // Somebody may have begun another ticket.
      if (state.cartMeta === header && !state.cart.length) beginNextTicket();
    });
  };
  if (!showBirthdayCelebration(order, () => void pay())) await pay();
}

/** The next customer buys through the same channel, but with none of this one's table, discount or address. */
export function beginNextTicket(): void {
  const { channel, sales_type_id } = state.cartMeta;
  state.cartMeta = { ...emptyCartMeta(), channel, sales_type_id };
  fillHeaderFields();
  paintCartPanel();
}
