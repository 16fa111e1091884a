import { CLOSED } from '../../../shared/closed-orders';
import { balanceDue } from '../../../shared/money/money';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { closeModal, isPaymentOpen } from '../../../shell/dialogs/dialogs';
import { lookUpBill, unheardReply } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import type { SentDeed } from '../../kitchen/sent-deeds';
import { cloudPaymentKey } from '../guard/cloud-payment-key';
import { markCloudPaymentPending } from '../guard/cloud-payment-marks';
import type { PaymentReply } from '../guard/confirm-cloud-payment';
import { followPayment, type SentPayment } from './finish-payment';
import { reopenPayment } from './open-payment';

/** Does what follows a payment whose answer got lost, or whose page went away. */
export async function finishUnheardPayment(sent: SentDeed<SentPayment>): Promise<boolean> {
  const paid = await outcomeOf(sent);
  if (!paid) return paid === null;
  const key = CLOSED.includes(paid.status) && cloudPaymentKey(paid);
  if (key) markCloudPaymentPending(key, false);
  // Its payment still asks for what has been paid by now.
  const isAsked = isPaymentOpen() && sameId(state.order?.id, sent.id);
  await followPayment(sent, paid);
  if (isAsked && isPaymentOpen()) await (balanceDue(paid) ? reopenPayment(paid) : closeModal());
  return true;
}

/** The bill as the payment left it; null when it was paid by another one, nothing while nobody can tell. */
async function outcomeOf({ id, known: { payments, held } }: SentDeed<SentPayment>): Promise<Order | null | undefined> {
  const saved = offline.offlineFindOrder(id);
  // Only this device gives its payments such ids.
  if (saved?.payments.some(payment => payment.id < 0 && !payments.includes(payment.id))) {
    const released = held.filter(line => saved.lines.some(row => row.id === line && !row.kitchen_hold));
    const mode = released.length ? 'offline' : 'skipped';
    return { ...saved, released_kitchen_print: { mode }, released_kitchen_line_ids: released };
  }
  const bill = id > 0 ? await lookUpBill(id) : undefined;
  if (!bill) return undefined;
  const reply = await unheardReply<PaymentReply>(`/api/orders/${id}/payments`);
  return reply?.data ?? (CLOSED.includes(bill.status) ? null : undefined);
}
