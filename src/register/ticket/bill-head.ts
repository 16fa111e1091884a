import type { Order } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { rememberBill } from '../../shell/known-bills';
import { type ChangeRequest, onBill, saysNothing, sendBillChange } from '../../shell/request/send-change';
import { orders } from '../../subsystems';
import { billAfterConflict } from '../workspace/bill/current-bill';
import { billInHand, newestCopy, replaceBill } from './open-bill';

/*
 * While the ticket adds to a placed bill, its head is the bill's, and what is changed there goes to the bill at once. Each
 * change starts from the bill as the last one left it, and neither an order nor a payment overtakes them.
 */

/** What a ticket changes has an answer by then, or is told as failed. */
export const HEAD_SAVED_MS = 10_000;

/** The changes of each bill that are on their way: they end with the last one, and fail with the first that failed. */
const underWay = new Map<number, Promise<Order | undefined>>();

/**
 * Changes the bill after what is on its way already, also where others were faster. Answers it as it is then; nothing when it
 * wasn't changed.
 */
export function changeBillHead(
  bill: Order,
  change: (newest: Order) => Promise<Order | undefined>,
): Promise<Order | undefined> {
  const send = async (last = bill) => {
    const newest = newestCopy(last);
    const changed = await change(newest).catch(async failure => {
      const now = saysNothing(failure) ? undefined : await billAfterConflict(failure, newest);
      if (!now) throw failure;
      replaceBill(now);
      return change(now);
    });
    if (!changed) return undefined;
    rememberBill(changed);
    replaceBill(changed);
    orders.invalidatePosTransactionData();
    return changed;
  };
  const before = underWay.get(bill.id);
  const sent = (before ? before.then(send, () => send()) : send()).catch((failure: Error) => {
    // Whoever has gone on to other guests hears whose it was.
    if (!billInHand(bill.id)) failure.message = `${bill.order_number}: ${failure.message}`;
    throw failure;
  });
  const all = before ? sent.finally(() => before) : sent;
  const end = () => {
    if (underWay.get(bill.id) === all) underWay.delete(bill.id);
  };
  underWay.set(bill.id, all);
  all.then(end, end);
  return sent;
}

/** Ends when the bill has what was changed on its ticket. Fails with the change that it couldn't have. */
export async function billHeadSaved(id: number): Promise<void> {
  await underWay.get(id);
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
    return billSays(now, fields) ? now : undefined;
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
