import { field, region } from '../../../shared/checkout/payment-form';
import type { PaymentRequest } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import { amountIn } from '../../../shared/screen/fields';
import { toast } from '../../../shell/dialogs/notices';
import { $$ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { tr } from '../../../shell/texts/language';
import { orders } from '../../../subsystems';
import { reserveKitchenPrintWindow } from '../../kitchen/kitchen-print-routes';
import { rememberSavedBillStatus } from '../../ticket/placing/saved-bill-status';
import { changedSince, takeNewerBill } from '../../workspace/bill/current-bill';
import { cloudPaymentKey } from '../guard/cloud-payment-key';
import { confirmCloudPayment } from '../guard/confirm-cloud-payment';
import { finishPayment } from './finish-payment';
import { reopenPayment } from './open-payment';
import type { PaymentDialog } from './payment-dialog';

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
    return;
  }
  const confirm = region<HTMLButtonElement>(form, 'confirm-payment');
  if (confirm.disabled) return;
  confirm.disabled = true;

  const sameOwner = noteOwner();
  const isGuarded = !!cloudPaymentKey(order);
  const isCurrent = () => form.isConnected && dialog.isCurrent();
  const holdsKitchen = order.lines.some(({ kitchen_hold }) => kitchen_hold);
  const kitchenWindow = holdsKitchen ? reserveKitchenPrintWindow() : null;
  // A device writes the payment into the bill that this dialog holds.
  const before = { ...order };
  try {
    const reply = await confirmCloudPayment(order, payment, form, isCurrent);
    if (reply && (!isGuarded || isCurrent())) {
      await finishPayment({ ...dialog, order: before, method }, reply.data, kitchenWindow);
      return;
    }
    // The cashier was told, or has gone on to something else: only the register's lists follow.
    kitchenWindow?.close();
    if (!reply || !sameOwner()) return;
    rememberSavedBillStatus(reply.data, order.id);
    orders.invalidatePosTransactionData();
  } catch (failure) {
    kitchenWindow?.close();
    toast((failure as Error).message, 'error');
    const now = isRefusal(failure) && isCurrent() ? await changedSince(order) : undefined;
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
