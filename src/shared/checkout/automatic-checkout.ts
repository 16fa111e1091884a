import type { Order, RegisterBehavior, SalesType } from '../records';

/** Whether an order is completed by its last payment; a delivery first has to arrive. */
export function checksOutByItself(
  { channel, delivery_status }: Pick<Order, 'channel' | 'delivery_status'>,
  type: Pick<SalesType, 'category'> | null | undefined,
  { auto_checkout_enabled, auto_checkout_modes }: RegisterBehavior,
): boolean {
  // What is taken away and what is picked up later share a channel.
  const kind = channel === 'pickup' && type?.category === 'take_away' ? 'takeaway' : channel;
  const isServed = channel !== 'delivery' || delivery_status === 'delivered';
  return isServed && !!auto_checkout_enabled && !!auto_checkout_modes?.[kind];
}
