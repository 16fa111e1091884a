import { isOpenBill } from '../../../shared/bills';
import { region } from '../../../shared/checkout/payment-form';
import type { Order, Payment } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { lookUpBill } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import {
  finishUnheardDeeds,
  forgetSent,
  isInHand,
  mayStillCome,
  ON_ITS_WAY_MS,
  type SentDeed,
  unheardDeed,
} from '../../deeds/sent-deeds';
import { lookYourself } from '../../workspace/bill/current-bill';
import { cloudPaymentKey } from '../guard/cloud-payment-key';
import { markCloudPaymentPending } from '../guard/cloud-payment-marks';
import { NOBODY_KNOWS } from '../guard/guard-texts';
import { followPayment, type SentPayment } from './finish-payment';
import { reopenPayment } from './open-payment';

/** A payment, as far as it is told from others of its bill. */
type KnownPayment = Pick<SentPayment, 'payments' | 'held' | 'method'>;

/**
 * What became of a payment: the bill with it, null when that hasn't got it, nothing when a person has to look. Guests who share a
 * bill pay alike, perhaps at two registers: it is the one that the bill hadn't before, by this person and method.
 */
export function withPayment(bill: Order, { payments, held, method }: KnownPayment): Order | null | undefined {
  const user = state.boot?.user.id;
  const isOwn = ({ id, operator_id, created_by, method_key, payment_method_key }: Payment) =>
    !payments.some(known => sameId(known, id)) &&
    sameId(operator_id ?? created_by ?? user, user) &&
    (method_key ?? payment_method_key ?? method) === method;
  const own = bill.payments.filter(isOwn);
  if (own.length !== 1) return own.length ? undefined : null;
  const released = held.filter(line => bill.lines.some(({ id, kitchen_hold }) => sameId(id, line) && !kitchen_hold));
  const mode = released.length ? 'offline' : 'skipped';
  return { ...bill, released_kitchen_print: { mode }, released_kitchen_line_ids: released };
}

/** Whether another payment of the bill may go out: not while nobody knows what became of the one before. */
export async function isPaymentBeforeKnown({ id }: Order): Promise<boolean> {
  const before = unheardDeed<SentPayment>('payment', id);
  if (!before) return true;
  // Once its request has ended, whoever is looking for it at the same time finds the same.
  const bill = isInHand(before) && !before.ended ? undefined : await billNow(id);
  const outcome = bill && withPayment(bill, before.known);
  if (outcome === null && !mayStillCome(before)) {
    forgetSent(before);
    return true;
  }
  if (outcome) void finishUnheardDeeds();
  else toast(tr(NOBODY_KNOWS), 'error');
  return false;
}

/** Does what follows a payment whose answer got lost, or whose page went away. */
export async function finishUnheardPayment(sent: SentDeed<SentPayment>): Promise<boolean> {
  const bill = await billNow(sent.id);
  const paid = bill && withPayment(bill, sent.known);
  if (paid) {
    free(paid);
    // Prints can take a while: until then, the old form would take the same money again.
    await Promise.all([leaveOldPayment(paid), followPayment(sent, paid)]);
    return true;
  }
  if (!bill) return false;
  // By then, what is still on its way would have arrived.
  const isOver = Date.now() - sent.time > ON_ITS_WAY_MS;
  if (isOver && isOpenBill(bill)) {
    free(bill);
    if (paid === undefined || isAsked(bill)) await leaveOldPayment(bill);
    const told = paid === null ? tr('The payment has not arrived. Please try again.') : lookYourself();
    toast(`${bill.order_number}: ${told}`, 'error');
  }
  return isOver || !isOpenBill(bill);
}

function free(bill: Order): void {
  const key = cloudPaymentKey(bill);
  if (key) markCloudPaymentPending(key, false);
}

/** The bill as this device has it, when it took the payment itself; else as the service does. */
async function billNow(id: number): Promise<Order | undefined> {
  const saved = offline.offlineFindOrder(id);
  // A register with a database of its own takes them all itself; only such a device gives them these ids.
  if (saved && (offline.localFirstEnabled() || saved.payments.some(payment => payment.id < 0))) return saved;
  return id > 0 ? lookUpBill(id) : undefined;
}

/** The cashier still reads that nobody knows what became of it. */
function isAsked({ id }: Order): boolean {
  return $('#pending-payment-status')?.dataset['order'] === String(id);
}

/** The payment may still be open that was told as failed, or the question about it: they show what was due before. */
export async function leaveOldPayment(paid: Order): Promise<void> {
  if (isAsked(paid)) return isOpenBill(paid) ? reopenPayment(paid) : closeModal();
  const form = $<HTMLFormElement>('#payment-form');
  const confirm = form && region<HTMLButtonElement>(form, 'confirm-payment');
  if (form?.dataset['order'] !== String(paid.id) || !confirm || confirm.disabled) return;
  if (!isOpenBill(paid)) return closeModal();
  confirm.disabled = true;
  try {
    await reopenPayment(paid);
  } finally {
    confirm.disabled = false;
  }
}
