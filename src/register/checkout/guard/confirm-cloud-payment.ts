import { payKey, region } from '../../../shared/checkout/payment-form';
import type { Order, PaymentRequest } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { LONGEST_ANSWER_MS } from '../../../shared/requests/time-limit';
import { sameId } from '../../../shared/row-by-id';
import { type ChangeRequest, sendBillChange, unheardReply } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { languageText, type Texts, tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { readCloudPaymentBill, useConfirmedCloudBill } from './cloud-payment-bill';
import { cloudPaymentKey } from './cloud-payment-key';
import { cloudPaymentRejected, hasPendingCloudPayment, markCloudPaymentPending } from './cloud-payment-marks';
import { CHECKING, CONFIRMING } from './guard-texts';
import { showPendingCloudPayment } from './pending-payment-dialog';

export type PaymentReply = ReplyTo<'POST /api/orders/{id}/payments'>;

/**
 * Sends a payment, which counts once however often it goes out. While nobody knows what became of it, the register takes no
 * other one. Answers nothing when the cashier was told what to do instead; fails with the service's refusal.
 */
export async function confirmCloudPayment(
  order: Order,
  payment: PaymentRequest,
  form: HTMLFormElement,
  isCurrent: () => boolean,
): Promise<PaymentReply | undefined> {
  const address = `/api/orders/${order.id}/payments`;
  const body = JSON.stringify(payment satisfies SentTo<'POST /api/orders/{id}/payments'>);
  const request = { method: 'POST', body, timeoutMs: LONGEST_ANSWER_MS };
  // Guests who share a bill pay alike: what the bill had before is no answer to this payment.
  const { payments: before } = order;
  const wasSeen = ({ data: { payments } }: PaymentReply) =>
    payments.length > 0 && payments.every(({ id }) => before.some(known => sameId(known.id, id)));
  const send = (more: ChangeRequest<PaymentReply> = {}) =>
    sendBillChange<PaymentReply>(order, address, { ...request, wasSeen, standing: order.payments.length, ...more });
  const key = cloudPaymentKey(order);
  if (!key) return send().catch(failure => unheardPayment(address, failure));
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
    // A payment that may have arrived must not wait on the device and be sent again.
    const reply = await send({
      noLiveWriteQueue: true,
      asksAgain: () => progress.say(CHECKING),
    });
    markCloudPaymentPending(key, false);
    return reply;
  } catch (failure) {
    if (cloudPaymentRejected(failure)) {
      markCloudPaymentPending(key, false);
      throw failure;
    }
    const bill = cloudPaymentKey(order) === key ? await readCloudPaymentBill(order) : undefined;
    if (!useConfirmedCloudBill(key, bill, isCurrent)) showPendingCloudPayment(order, key, isCurrent, bill);
    return undefined;
  } finally {
    progress.end();
  }
}

/**
 * No answer came where no mark guards the bill, as in a browser. The service tells what became of the payment; who hears that it
 * failed, and finds it on the bill later, takes the money twice.
 */
async function unheardPayment(address: string, failure: unknown): Promise<PaymentReply> {
  if (isRefusal(failure) || offline.offlineBridgeAvailable()) throw failure;
  const reply = await unheardReply<PaymentReply>(address).catch(() => {
    throw new TypeError(tr(NOBODY_KNOWS));
  });
  if (reply) return reply;
  throw new TypeError(tr('The payment has not arrived. Please try again.'));
}

const NOBODY_KNOWS =
  'Nobody can tell yet whether this payment arrived. Take no more money for it: as soon as the connection is back, you hear what became of it.';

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
