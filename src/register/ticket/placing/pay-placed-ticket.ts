import type { Order } from '../../../shared/records';
import { showBirthdayCelebration } from '../../../shell/dialogs/birthday-celebration';
import { afterDialogs, isDialogOpen } from '../../../shell/dialogs/dialogs';
import { noteScreen } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import { openPayment } from '../../checkout/payment/open-payment';
import { openRegisterView } from '../../frame/register-navigation';
import { selectBill, showBill } from '../open-bill';
import { paintCartPanel } from '../panel/ticket-panel';
import { beginTicket, nextGuest } from '../ticket-in-hand';
import { placedOrderView } from './finish-placement';

/** Opens the payment of an order that was just placed, after its customer's birthday was celebrated. */
export async function payPlacedTicket(order: Order): Promise<void> {
  const { cartMeta: header } = state;
  const pay = async () => {
    const isCurrent = noteScreen();
    await openPayment(order);
    const wasOpened = isDialogOpen();
    afterDialogs(() => {
      // Somebody may have begun another ticket.
      if (state.cartMeta !== header || state.cart.length) return;
      const { order: bill } = state;
      beginTicket(nextGuest());
      // Closed by mistake: "Pay" leads there again.
      if (bill) showBill(bill);
      if (bill && !wasOpened && isCurrent()) {
        // Somebody stands there with money: beside an empty ticket, nobody would know that it is ordered.
        selectBill(bill);
        openRegisterView(placedOrderView(bill));
        return;
      }
      paintCartPanel();
    });
  };
  if (!showBirthdayCelebration(order, () => void pay())) await pay();
}
