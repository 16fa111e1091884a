import type { LocalPlacement, OrderPayload } from '../../../shared/records';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cartOrderPayload } from './order-payload';

/** As long as that, it is one and the same press to a device that was slow to answer. */
const ONE_TRY_MS = 60_000;

/**
 * Who an order is, whichever way it reaches the service. The ticket remembers it: as long as nobody has heard what became of
 * it, it stays the same order, also when it was changed.
 */
export function placementIdentity(payload: OrderPayload): LocalPlacement {
  const key = JSON.stringify(payload);
  const header = state.cartMeta;
  const { localPlacement: known } = header;
  const capturedAt = Math.floor(offline.trustedClockNow());
  if (known?.key === key) {
    // It was refused, and counts when it is ordered again: perhaps on another day, at other prices.
    if (!known.sent && capturedAt - known.capturedAt > ONE_TRY_MS) known.capturedAt = capturedAt;
    return known;
  }
  if (known?.sent) {
    known.earlier = [...(known.earlier ?? []), known.key].filter(text => text !== key);
    known.key = key;
    return known;
  }
  header.localPlacement = { clientId: offline.offlineUuid(), capturedAt, key };
  return header.localPlacement;
}

/** The ticket as it leaves: under its name, and stamped where a device may send it later. */
export function orderRequest({ key, clientId, capturedAt, deviceId }: LocalPlacement) {
  const stamp = deviceId && { _offline: { device_id: deviceId, client_id: clientId, captured_at: capturedAt } };
  return {
    method: 'POST',
    body: stamp ? JSON.stringify({ ...JSON.parse(key), ...stamp }) : key,
    operationId: clientId,
  };
}

/** The ticket was sent just as it is now, and may have arrived. */
export function mayHaveArrived(): boolean {
  const { localPlacement } = state.cartMeta;
  return !!localPlacement && localPlacement.key === JSON.stringify(cartOrderPayload());
}
