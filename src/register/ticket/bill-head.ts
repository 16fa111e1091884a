import { withNotes } from '../../shared/order-notes';
import type { Order } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { rememberBill } from '../../shell/known-bills';
import { type ChangeRequest, onBill, sendBillChange } from '../../shell/request/send-change';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { newestCopy, replaceBill } from './open-bill';
import { extendedOrder } from './ticket-state';

/*
 * While the ticket adds to a placed bill, its head is the bill's, and what is changed there goes to the bill at once. Each
 * change starts from the bill as the last one left it, and neither an order nor a payment overtakes them.
 */

let underWay: Promise<Order | undefined> | undefined;

/** Changes the bill after what is on its way already. Answers it as it is then; nothing when it wasn't changed. */
export function changeBillHead(
  bill: Order,
  change: (newest: Order) => Promise<Order | undefined>,
): Promise<Order | undefined> {
  const send = async (last?: Order) => {
    const changed = await change(newestCopy(sameId(last?.id, bill.id) ? last! : bill));
    if (!changed) return undefined;
    rememberBill(changed);
    replaceBill(changed);
    orders.invalidatePosTransactionData();
    return changed;
  };
  const sent = underWay ? underWay.then(send, () => send()) : send();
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

export type BillFields = Omit<SentTo<'PATCH /api/orders/{id}'>, 'expected_update_time'>;

/** Sends what a bill is to say of its guests, and answers it as it is then. */
export async function sendBillFields(
  bill: Order,
  fields: BillFields,
  more: Pick<ChangeRequest<unknown>, 'timeoutMs' | 'lookFirst'> = {},
): Promise<Order> {
  const sent: SentTo<'PATCH /api/orders/{id}'> = { expected_update_time: bill.update_time, ...fields };
  const arrived = onBill(bill.id, now => {
    if (now.update_time === bill.update_time) return null;
    return billSays(now, fields) ? { data: now } : undefined;
  });
  const request = { method: 'PATCH', body: JSON.stringify(sent), arrived, ...more };
  return (await sendBillChange<ReplyTo<'PATCH /api/orders/{id}'>>(bill, `/api/orders/${bill.id}`, request)).data;
}

/** Whether that stands on the bill already. */
export function billSays(known: object, fields: object): boolean {
  return Object.entries(fields).every(([name, value]) => {
    const own = known[name as never] as unknown;
    return value && typeof value === 'object' ? billSays(own ?? {}, value) : String(own ?? '') === String(value ?? '');
  });
}

/** The bill's memo, with what was typed before its guests had a bill: that comes onto it with their items. */
export function ticketMemo(): string {
  const { notes } = state.cartMeta;
  const bill = extendedOrder();
  return bill ? withNotes(bill.notes, notes) : (notes ?? '');
}
