import { payKey, region } from '../../../shared/checkout/payment-form';
import { money } from '../../../shared/money/money';
import type { Order, PaymentRequest } from '../../../shared/records';
import { api } from '../../../shell/request/request';
import { sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { languageText, type Texts } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { readCloudPaymentBill, useConfirmedCloudBill } from './cloud-payment-bill';
import { cloudPaymentKey } from './cloud-payment-key';
import { cloudPaymentRejected, hasPendingCloudPayment, markCloudPaymentPending } from './cloud-payment-marks';
import { CHECKING, CONFIRMING } from './guard-texts';
import { showPendingCloudPayment } from './pending-payment-dialog';

const GIVE_UP_AFTER_MS = 12_500;

export type PaymentReply = { data: Order };

/**
 * Sends a payment, and never a second one while nobody knows what became of the first. Answers nothing when the
 * cashier was told what to do instead; fails with the service's refusal.
 */
export async function confirmCloudPayment(
  order: Order,
  payment: PaymentRequest,
  form: HTMLFormElement,
  isCurrent: () => boolean,
): Promise<PaymentReply | undefined> {
  const address = `/api/orders/${order.id}/payments`;
  const request = { method: 'POST', body: JSON.stringify(payment) };
  const send = () =>
    sendBillChange<PaymentReply>(order, address, request, now =>
      hasPayment(now, order, payment) ? { data: now } : undefined,
    );
  const key = cloudPaymentKey(order);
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
    // A payment that may have arrived must not wait on the device and be sent again.
    const reply = await api<PaymentReply>(address, {
      ...request,
      timeoutMs: GIVE_UP_AFTER_MS,
      noLiveWriteQueue: true,
    });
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

/** Whether the bill has got this payment since the cashier saw it. */
function hasPayment({ payments }: Order, before: Order, asked: PaymentRequest): boolean {
  const known = before.payments.map(({ id }) => id);
  // Change that the customer leaves is booked with it.
  const isAsked = (amount: number, tip?: number | null) => money(amount - (tip ?? 0)) === money(asked.amount);
  return payments.some(({ id, amount, cash_tip_amount }) => !known.includes(id) && isAsked(amount, cash_tip_amount));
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
