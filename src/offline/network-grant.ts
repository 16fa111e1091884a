import { noteOwner } from '../shell/late-replies';
import { api } from '../shell/request/request';
import { state } from '../shell/state';
import { refreshOfflineModeStatus } from './status/offline-status';

/** Has the service vouch for this device among the outlet's registers. Null when the person or outlet changed meanwhile. */
export async function grantFrom<Grant>(path: string, more: object, timeoutMs: number): Promise<Grant | null> {
  const isCurrent = noteOwner();
  const bridge = globalThis.POSBridge!;
  const { publicKey } = await bridge.localPosData({ action: 'lan-identity' });
  const device = { store_id: Number(state.storeId), device_id: state.offlineMode.status?.deviceId };
  const { data: authorization } = await api<{ data: Grant }>(path, {
    method: 'POST',
    body: JSON.stringify({ ...device, public_key: publicKey, ...more }),
    offlineReplay: true,
    timeoutMs,
  });
  if (!isCurrent()) return null;
  await bridge.localPosData({ action: 'lan-authorize', authorization });
  await refreshOfflineModeStatus(true);
  return isCurrent() ? authorization : null;
}
