/*
 * Settles whether this device may work with the outlet's other registers, trying the nearest
 * answer first: the grant in memory, then the one the device keeps, then a new one from the
 * service. A grant counts only for the user and store it was made out to. With a day or less left
 * it is renewed, yet it still holds when that fails.
 */
import type { Epoch } from '../../shared/records';
import { state } from '../../shell/state';
import { nativeLanSupported } from '../device-support';
import { grantFrom } from '../network-grant';
import { trustedClockNow } from '../trusted-clock';

const DAY_MS = 86_400_000;
const PAUSE_MS = 60_000;
const GIVE_UP_AFTER_MS = 8000;

/**
 * Has the service vouch for this device among the outlet's registers, and the person who is signed in. False when it
 * doesn't now.
 */
export async function authorizeLocalLan(): Promise<boolean> {
  const { offlineMode, boot, storeId } = state;
  if (!nativeLanSupported() || !boot?.user || !storeId || boot.session.offline_allowed === false) return false;
  const binding = `${boot.user.id}:${storeId}`;
  // A missing expiry becomes NaN, and no comparison with that is true, so it never lasts.
  const lasts = (expires: Epoch | undefined, forMs: number) => Number(expires) - trustedClockNow() > forMs;
  if (offlineMode.lanAuthorizedBinding === binding && lasts(offlineMode.lanAuthExpires, DAY_MS)) return true;

  const kept = await globalThis.POSBridge!.localPosData({ action: 'lan-authorization' });
  const isValid = `${Number(kept.userId)}:${Number(kept.storeId)}` === binding && lasts(kept.expires, 0);
  if (isValid && lasts(kept.expires, DAY_MS)) {
    remember(binding, kept.expires!);
    return true;
  }
  // Within a minute of a failure the service is left alone.
  if (Date.now() < (offlineMode.lanAuthRetryAt ?? 0)) return isValid;
  try {
    return await requestGrant(binding);
  } catch (failure) {
    offlineMode.lanAuthRetryAt = Date.now() + PAUSE_MS;
    if (isValid) return true;
    throw failure;
  }
}

async function requestGrant(binding: string): Promise<boolean> {
  const grant = await grantFrom('/api/pos/local-grant', {}, GIVE_UP_AFTER_MS);
  if (grant) remember(binding, grant.expires);
  return !!grant;
}

function remember(binding: string, expires: Epoch): void {
  Object.assign(state.offlineMode, { lanAuthorizedBinding: binding, lanAuthExpires: expires, lanAuthRetryAt: 0 });
}
