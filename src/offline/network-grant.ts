/*
 * Gets this device a grant in a fixed sequence: the bridge supplies the public key, the service
 * answers with an authorization for it, the bridge takes that, and the offline status is read
 * again. Person and outlet are compared with those at the start before the authorization is handed
 * over and again at the end.
 */
import type { ReplyTo, SentTo } from '../shared/requests/service';
import { noteOwner } from '../shell/late-replies';
import { api } from '../shell/request/request';
import { state } from '../shell/state';
import { refreshOfflineModeStatus } from './status/offline-status';

type GrantPath = '/api/pos/local-grant' | '/api/pos/device-mode';
type Device = SentTo<'POST /api/pos/local-grant'>;

/** Has the service vouch for this device among the outlet's registers. Null when the person or outlet changed meanwhile. */
export async function grantFrom<Path extends GrantPath>(
  path: Path,
  more: Omit<SentTo<`POST ${Path}`>, keyof Device>,
  timeoutMs: number,
): Promise<ReplyTo<`POST ${Path}`>['data'] | null> {
  const isCurrent = noteOwner();
  const bridge = globalThis.POSBridge!;
  const { publicKey } = await bridge.localPosData({ action: 'lan-identity' });
  const device: Omit<Device, 'public_key'> = {
    store_id: Number(state.storeId),
    device_id: state.offlineMode.status?.deviceId,
  };
  const { data: authorization } = await api<ReplyTo<`POST ${Path}`>>(path, {
    method: 'POST',
    body: JSON.stringify({ ...device, public_key: publicKey, ...more }),
    offlineReplay: true,
    timeoutMs,
  });
  // A reply that comes after a change of person or outlet must not reach the bridge.
  if (!isCurrent()) return null;
  await bridge.localPosData({ action: 'lan-authorize', authorization });
  await refreshOfflineModeStatus(true);
  // The refresh takes time too: null here can also follow an authorization that the bridge already
  // has.
  return isCurrent() ? authorization : null;
}
