import type { LocalPlacement, OrderPayload } from '../../../shared/records';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cartOrderPayload } from './order-payload';

/** As long as that, it is one and the same press to a device that was slow to answer. */
const ONE_TRY_MS = 60_000;

/**
 * Who an order is, whichever way it reaches the service. The ticket remembers it as long as it says the same; a tablet's own
 * also when it was changed, while nobody has heard what became of it: the service takes that one once.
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
  if (known?.sent && known.deviceId) {
    known.key = key;
    delete known.isPart;
    return known;
  }
  header.localPlacement = { clientId: offline.offlineUuid(), capturedAt, key };
  return header.localPlacement;
}

/** The ticket as it leaves: stamped where a device may send it later. */
export function orderBody({ key, clientId, capturedAt, deviceId }: LocalPlacement): string {
  if (!deviceId) return key;
  const _offline = { device_id: deviceId, client_id: clientId, captured_at: capturedAt };
  return JSON.stringify({ ...JSON.parse(key), _offline });
}

/** The ticket was sent just as it is now, and may have arrived. */
export function mayHaveArrived(): boolean {
  const { localPlacement } = state.cartMeta;
  return !!localPlacement && localPlacement.key === JSON.stringify(cartOrderPayload());
}
