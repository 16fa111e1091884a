import { region } from '../../../shared/checkout/payment-form';
import { CLOSED } from '../../../shared/closed-orders';
import type { Order } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { lookUpBill, unheardReply } from '../../../shell/request/send-change';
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
  // Prints can take a while: until then, the old form would take the same money again.
  await Promise.all([leaveOldPayment(paid), followPayment(sent, paid)]);
  return true;
}

/** The payment may still be open that was told as failed: it shows what was due before. */
async function leaveOldPayment(paid: Order): Promise<void> {
  const form = $<HTMLFormElement>('#payment-form');
  const confirm = form && region<HTMLButtonElement>(form, 'confirm-payment');
  if (form?.dataset['order'] !== String(paid.id) || !confirm || confirm.disabled) return;
  if (CLOSED.includes(paid.status)) return closeModal();
  confirm.disabled = true;
  try {
    await reopenPayment(paid);
  } finally {
    confirm.disabled = false;
  }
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
  const paid = (await unheardReply<PaymentReply>(`/api/orders/${id}/payments`))?.data;
  // Else it speaks of the payment before, and this one never went out.
  if (paid?.payments.some(payment => !payments.includes(payment.id))) return paid;
  return CLOSED.includes(bill.status) ? null : undefined;
}
