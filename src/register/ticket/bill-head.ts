import type { Order } from '../../shared/records';
import { rememberBill } from '../../shell/known-bills';
import { orders } from '../../subsystems';
import { newestCopy, replaceBill } from './open-bill';

/*
 * While the ticket adds to a placed bill, its head is the bill's, and what is changed there goes to the bill at once. Each
 * change starts from the bill as the last one left it, and neither an order nor a payment overtakes them.
 */

let underWay: Promise<unknown> | undefined;

/** Changes the bill after what is on its way already. Answers it as it is then; nothing when it wasn't changed. */
export function changeBillHead(
  bill: Order,
  change: (newest: Order) => Promise<Order | undefined>,
): Promise<Order | undefined> {
  const send = async () => {
    const changed = await change(newestCopy(bill));
    if (!changed) return undefined;
    rememberBill(changed);
    replaceBill(changed);
    orders.invalidatePosTransactionData();
    return changed;
  };
  const sent = underWay ? underWay.then(send, send) : send();
  const end = () => {
    if (underWay === sent) underWay = undefined;
  };
  underWay = sent;
  sent.then(end, end);
  return sent;
}

/** Ends when the bill has what was changed on the ticket. Fails with the change that it couldn't have. */
export async function billHeadSaved(): Promise<void> {
  await underWay;
}
