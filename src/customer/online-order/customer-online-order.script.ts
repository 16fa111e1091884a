/*
 * Gathers the texts, the closed notice, the guest queue and the payment panel in one frozen object
 * on globalThis.
 */
import { closed } from './closed-notice';
import { paymentPanel } from './delivery-payment';
import { queue } from './guest-queue';
import { text } from './online-order-texts';

const customerOnlineOrder = Object.freeze({ text, closed, queue, paymentPanel });
globalThis.NalvoCustomerOnlineOrder = customerOnlineOrder;

declare global {
  var NalvoCustomerOnlineOrder: typeof customerOnlineOrder | undefined;
}
