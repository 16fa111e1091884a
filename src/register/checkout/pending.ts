import { notBuilt } from '../../shared/not-built';

/** Gives back what was paid for an order. */
export const refundOrderPayment = notBuilt<[orderId: number, button: HTMLButtonElement]>(
  'Payments cannot be refunded yet.',
);
