import { notBuilt } from '../../shared/not-built';
import type { CheckoutAdjustment, Order } from '../../shared/records';
import { toast } from '../../shell/notices';
import type { CheckoutReferenceContext } from './reference/reference-context';

interface PaymentOptions {
  /** The device made the bill, and the service knows it only now. */
  savedBill?: boolean;
  /** The bill's fees need no new look. */
  feesCurrent?: boolean;
}

/** Changes a bill before its first payment, says so, and shows its payment again. */
export const applyCheckoutAdjustment = notBuilt<[bill: Order, adjustment: CheckoutAdjustment, done: string]>(
  'Bills cannot be adjusted yet.',
);

/** What the checkout's panels get to know about a bill. */
export function checkoutReferenceContext(_bill: Order): CheckoutReferenceContext {
  throw new Error('Bills cannot be adjusted yet.');
}

/** Asks for the payment of a placed bill, which so many people share. Says itself what goes wrong. */
export async function openPayment(_bill: Order, _people = 1, _options: PaymentOptions = {}): Promise<void> {
  toast('This register cannot take payments yet.', 'error');
}

/** Gives back what was paid for an order. */
export const refundOrderPayment = notBuilt<[orderId: number, button: HTMLButtonElement]>(
  'Payments cannot be refunded yet.',
);
