import type { Order } from '../../../shared/records';
import { showBirthdayCelebration } from '../../../shell/dialogs/birthday-celebration';
import { afterDialogs, isDialogOpen } from '../../../shell/dialogs/dialogs';
import { state } from '../../../shell/state';
import { openPayment } from '../../checkout/payment/open-payment';
import { showBill } from '../open-bill';
import { paintCartPanel } from '../panel/ticket-panel';
import { beginTicket, nextGuest } from '../ticket-in-hand';

/**
 * Opens the payment of an order that was just placed, after its customer's birthday was celebrated. Where that fails, only
 * `tellPlaced` says what became of the dishes: the ticket is empty by then, and somebody would order them again.
 */
export async function payPlacedTicket(order: Order, tellPlaced: () => void): Promise<void> {
  const { cartMeta: header } = state;
  const pay = async () => {
    await openPayment(order);
    const isOpen = isDialogOpen();
    afterDialogs(() => {
      // Somebody may have begun another ticket.
      if (state.cartMeta !== header || state.cart.length) return;
      const { order: bill } = state;
      beginTicket(nextGuest());
      // Closed by mistake, or never opened for want of a network: "Pay" leads there again.
      if (bill) showBill(bill);
      if (bill && !isOpen) tellPlaced();
      paintCartPanel();
    });
  };
  if (!showBirthdayCelebration(order, () => void pay())) await pay();
}
