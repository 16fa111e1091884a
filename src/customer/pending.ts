import { notBuilt } from '../shared/not-built';

/** What the menu page already calls and nobody has built, each with the least that its callers rely on. */

// the order
export const reviewCart = notBuilt('Orders cannot be sent from here yet.');
export function selectCustomerTip(_percentage: string): void {}
/** Yields how many orders the guest has. */
export async function mountCustomerOrders(): Promise<number> {
  return 0;
}

declare global {
  /** The guest's orders, as they are followed. */
  var NalvoCustomerOrders:
    | { refresh(): Promise<number>; refreshIfStale(): Promise<number>; reconnect(): void }
    | undefined;
}
