import { state } from '../../../shell/state';
import { refreshCashierDockAction } from '../../frame/register-dock';
import { endPriceWait } from '../channel/ticket-sales-type';

/** Whoever presses a table meanwhile hears that a payment is on its way: it must not appear over other guests' bill. */
export async function whilePaymentOpens(open: () => Promise<unknown>): Promise<void> {
  state.checkoutOpening = true;
  endPriceWait();
  refreshCashierDockAction();
  try {
    await open();
  } finally {
    state.checkoutOpening = false;
    refreshCashierDockAction();
  }
}
