import type { Order } from '../../../shared/records';
import { showBirthdayCelebration } from '../../../shell/dialogs/birthday-celebration';
import { afterDialogs } from '../../../shell/dialogs/dialogs';
import { state } from '../../../shell/state';
import { openPayment } from '../../checkout/payment/open-payment';
import { showBill } from '../open-bill';
import { paintCartPanel } from '../panel/ticket-panel';
import { beginTicket, nextGuest } from '../ticket-in-hand';

/** Opens the payment of an order that was just placed, after its customer's birthday was celebrated. */
export async function payPlacedTicket(order: Order): Promise<void> {
  const { cartMeta: header } = state;
  const pay = async () => {
    await openPayment(order);
    afterDialogs(() => {
      // Somebody may have begun another ticket.
      if (state.cartMeta !== header || state.cart.length) return;
      const { order: bill } = state;
      beginTicket(nextGuest());
      // Closed by mistake, or never opened for want of a network: "Pay" leads there again.
      if (bill) showBill(bill);
      paintCartPanel();
    });
  };
  if (!showBirthdayCelebration(order, () => void pay())) await pay();
}
