import { notBuilt } from '../../shared/not-built';
import type { Order } from '../../shared/records';
import { toast } from '../../shell/notices';

interface PaymentOptions {
  /** The device made the bill, and the service knows it only now. */
  savedBill?: boolean;
  /** The bill's fees need no new look. */
  feesCurrent?: boolean;
}

/** Asks for the payment of a placed bill, which so many people share. Says itself what goes wrong. */
export async function openPayment(_bill: Order, _people = 1, _options: PaymentOptions = {}): Promise<void> {
  toast('This register cannot take payments yet.', 'error');
}

/** Gives back what was paid for an order. */
export const refundOrderPayment = notBuilt<[orderId: number, button: HTMLButtonElement]>(
  'Payments cannot be refunded yet.',
);
