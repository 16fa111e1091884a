import { field, region } from '../../../shared/checkout/payment-form';
import type { PaymentRequest } from '../../../shared/records';
import { LONGEST_ANSWER_MS } from '../../../shared/requests/time-limit';
import { amountIn } from '../../../shared/screen/fields';
import { toast } from '../../../shell/dialogs/notices';
import { $$ } from '../../../shell/dom';
import { saysNothing } from '../../../shell/request/send-change';
import { tr } from '../../../shell/texts/language';
import { devices } from '../../../subsystems';
import { reserveKitchenPrintWindow } from '../../deeds/kitchen-print-routes';
import { forgetSent, leaveSent, noteSent } from '../../deeds/sent-deeds';
import { changedSince, takeNewerBill } from '../../workspace/bill/current-bill';
import { confirmCloudPayment } from '../guard/confirm-cloud-payment';
import { finishPayment, type SentPayment } from './finish-payment';
import { reopenPayment } from './open-payment';
import type { PaymentDialog } from './payment-dialog';
import { renewAccounts } from './payment-reads';
import { isPaymentBeforeKnown, leaveOldPayment, withPayment } from './unheard-payments';

/** Records the payment as the form has it, once however often it is pressed. */
export async function confirmPayment(dialog: PaymentDialog): Promise<void> {
  const { form, order, tender, method } = dialog;
  if (!method) {
    tender?.choose();
    return;
  }
  if (!isComplete(form)) return;
  let payment: PaymentRequest;
  try {
    payment = requestOf(dialog);
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
    // Who hears that a customer has no more credit calls the office, and confirms again.
    if (method.type === 'credit') void renewAccounts(dialog);
    return;
  }
  const confirm = region<HTMLButtonElement>(form, 'confirm-payment');
  if (confirm.disabled) return;
  confirm.disabled = true;

  const isCurrent = () => form.isConnected && dialog.isCurrent();
  if (!(await isPaymentBeforeKnown(order))) {
    confirm.disabled = false;
    return;
  }
  const sent = noteSent<SentPayment>('payment', order.id, {
    payments: order.payments.map(({ id }) => id),
    held: order.lines.filter(({ kitchen_hold }) => kitchen_hold).map(({ id }) => id),
    method: payment.method_key,
    opensDrawer: devices.shouldOpenPaymentDrawer(dialog.profile, method),
  });
  const kitchenWindow = sent.known.held.length ? reserveKitchenPrintWindow() : null;
  try {
    const reply = await confirmCloudPayment(order, payment, form, isCurrent, bill => withPayment(bill, sent.known));
    if (reply) {
      // Who has left it may have opened the bill again, as it was before.
      if (!form.isConnected) void leaveOldPayment(reply.data);
      return await finishPayment(dialog, sent, reply.data, kitchenWindow);
    }
    // Nobody knows yet whether it arrived, or the bill says so by itself.
    kitchenWindow?.close();
    leaveSent(sent, Date.now() - sent.time < LONGEST_ANSWER_MS);
  } catch (failure) {
    kitchenWindow?.close();
    toast((failure as Error).message, 'error');
    // What the device refuses has never left: the next payment must not wait for it.
    if (saysNothing(failure) || (failure as Error).name === 'AbortError') leaveSent(sent);
    else forgetSent(sent);
    const now = !saysNothing(failure) && isCurrent() ? await changedSince(order) : undefined;
    if (!now || !isCurrent()) return;
    // What is due has changed elsewhere, or by what was sent before.
    takeNewerBill(now);
    await reopenPayment(now);
  } finally {
    confirm.disabled = false;
  }
}

/** A field that is missing something comes into view first. */
function isComplete(form: HTMLFormElement): boolean {
  const isWrong = (field: HTMLInputElement) => !field.disabled && !field.validity.valid;
  for (const panel of $$('.checkout-detail-panel, .checkout-split-panel', form)) {
    const wrong = $$<HTMLInputElement>('input, select', panel).find(isWrong);
    if (!wrong) continue;
    panel.hidden = false;
    const part = wrong.closest<HTMLElement>('[data-payment-part]');
    if (part) part.hidden = false;
  }
  return form.reportValidity();
}

function requestOf({ form, tender, method }: PaymentDialog): PaymentRequest {
  const fields = Object.fromEntries(new FormData(form)) as Record<string, string>;
  if ('points_used' in fields) fields['points_used'] = amountIn(field(form, 'points_used')!);
  return tender ? tender.body(fields) : ({ ...fields, method_key: method!.key } as unknown as PaymentRequest);
}
