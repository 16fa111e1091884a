import { payKey, region } from '../../../shared/checkout/payment-form';
import type { Order, PaymentRequest } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { LONGEST_ANSWER_MS } from '../../../shared/requests/time-limit';
import { api } from '../../../shell/request/request';
import { onBill, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { languageText, type Texts, tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { readCloudPaymentBill, useConfirmedCloudBill } from './cloud-payment-bill';
import { cloudPaymentKey } from './cloud-payment-key';
import { cloudPaymentRejected, hasPendingCloudPayment, markCloudPaymentPending } from './cloud-payment-marks';
import { CHECKING, CONFIRMING, NOBODY_KNOWS } from './guard-texts';
import { showPendingCloudPayment } from './pending-payment-dialog';

export type PaymentReply = ReplyTo<'POST /api/orders/{id}/payments'>;

/**
 * Sends a payment, once. While nobody knows what became of it, the register takes no other one. Answers nothing when the cashier
 * was told what to do instead; fails with the service's refusal, or with what has to be looked at first.
 */
export async function confirmCloudPayment(
  order: Order,
  payment: PaymentRequest,
  form: HTMLFormElement,
  isCurrent: () => boolean,
  paidBill: (bill: Order) => Order | null | undefined,
): Promise<PaymentReply | undefined> {
  const address = `/api/orders/${order.id}/payments`;
  const body = JSON.stringify(payment satisfies SentTo<'POST /api/orders/{id}/payments'>);
  const arrived = onBill(order.id, paidBill);
  const key = cloudPaymentKey(order);
  const send = () =>
    sendBillChange<PaymentReply>(order, address, {
      method: 'POST',
      body,
      form,
      arrived,
      lookFirst: tr(NOBODY_KNOWS),
      notDone: tr('The payment has not arrived. Please try again.'),
      // An unheard payment must not wait on the device as well.
      noLiveWriteQueue: !key && order.id > 0,
    });
  if (!key) return send();
  if (hasPendingCloudPayment(key)) {
    showPendingCloudPayment(order, key, isCurrent);
    return undefined;
  }
  if (state.offlineMode.active || offline.localFirstEnabled() || offline.zazavevoRequired()) return send();
  if (offline.posNetworkDisconnected() && offline.offlineBridgeAvailable()) {
    const savesOnDevice = await offline.activateOfflineMode();
    if (!isCurrent()) return undefined;
    if (savesOnDevice) return send();
  }

  const progress = showProgress(payKey(form) ?? region(form, 'confirm-payment'));
  // First the mark: whatever happens from here on, nobody takes the money again.
  markCloudPaymentPending(key, true);
  try {
    // An unheard payment must not wait on the device and be sent again.
    const once = { method: 'POST', body, noLiveWriteQueue: true, timeoutMs: LONGEST_ANSWER_MS };
    const reply = await api<PaymentReply>(address, once);
    markCloudPaymentPending(key, false);
    return reply;
  } catch (failure) {
    if (cloudPaymentRejected(failure)) {
      markCloudPaymentPending(key, false);
      throw failure;
    }
    progress.say(CHECKING);
    const bill = cloudPaymentKey(order) === key ? await readCloudPaymentBill(order) : undefined;
    if (!useConfirmedCloudBill(key, bill, isCurrent)) showPendingCloudPayment(order, key, isCurrent, bill);
    return undefined;
  } finally {
    progress.end();
  }
}

/** Says on the pressed key what the cashier waits for. */
function showProgress(control: HTMLButtonElement): { say: (texts: Texts) => void; end: () => void } {
  const { textContent: caption, disabled } = control;
  const name = control.getAttribute('aria-label');
  const say = (texts: Texts) => {
    control.textContent = languageText(texts);
    control.setAttribute('aria-label', languageText(texts));
  };
  control.disabled = true;
  control.setAttribute('aria-busy', 'true');
  say(CONFIRMING);
  return {
    say,
    end() {
      control.textContent = caption;
      if (name === null) control.removeAttribute('aria-label');
      else control.setAttribute('aria-label', name);
      control.disabled = disabled;
      control.removeAttribute('aria-busy');
    },
  };
}
