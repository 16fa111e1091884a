import type { LocalPlacement, OrderPayload } from '../../../shared/records';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cartOrderPayload } from './order-payload';

/**
 * Who an order is, whichever way it reaches the service. The ticket remembers it: placed again unchanged because nobody
 * heard of the first time, it is still the same order.
 */
export function placementIdentity(payload: OrderPayload): LocalPlacement {
  const key = JSON.stringify(payload);
  const header = state.cartMeta;
  if (header.localPlacement?.key !== key) {
    const capturedAt = Math.floor(offline.trustedClockNow());
    header.localPlacement = { clientId: offline.offlineUuid(), capturedAt, key };
  }
  return header.localPlacement!;
}

/** The ticket was sent just as it is now, and may have arrived. */
export function mayHaveArrived(): boolean {
  const { localPlacement } = state.cartMeta;
  return !!localPlacement && localPlacement.key === JSON.stringify(cartOrderPayload());
}
