import type { PermissionMap, PermissionName, PosPeerStatus } from '../../bridge/bridge-records';
import type { ReplyTo } from '../../shared/requests/service';
import type { PeerCredential } from '../../shared/requests/service/registers';
import { sameId } from '../../shared/row-by-id';
import { androidPosHost } from '../../shell/android-host';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { page, state } from '../../shell/state';
import { authorizeLocalLan } from '../local-register/lan-grant';

const GIVE_UP_AFTER_MS = 5000;
const NEEDED: readonly PermissionName[] = ['localNetwork', 'nearbyWifi'];

/** What the app last got to show the other registers; it outlives the person who is signed in. */
let shownProof = '';

/** The app can look for the outlet's other registers. */
export function peerServiceOffered(): boolean {
  return androidPosHost() && !!globalThis.POSBridge && 'configurePosPeers' in globalThis.POSBridge;
}

/** The registers nearby, as last heard unless `force` asks again. Never fails. */
export async function refreshPosPeerStatus(force = false): Promise<PosPeerStatus> {
  if (!androidPosHost() || !globalThis.POSBridge || !('getPosPeerStatus' in globalThis.POSBridge))
    return { supported: false, enabled: false, peers: [], sameOutletCount: 0 };
  if (!force && state.posPeers) return state.posPeers;
  try {
    await globalThis.POSBridge.ready;
    return takePeerStatus(await globalThis.POSBridge.getPosPeerStatus());
  } catch (failure) {
    const { message: error } = failure as Error;
    return state.posPeers ?? { supported: true, enabled: false, peers: [], sameOutletCount: 0, error };
  }
}

/** The registers nearby, as the app has just reported them. */
export function takePeerStatus(status: PosPeerStatus): PosPeerStatus {
  state.posPeers = status;
  return status;
}

/** Lets the outlet's registers find each other, as far as Android allows. Never fails: the status says what's wrong. */
export async function configurePosPeerNetwork({
  requestPermission = false,
  discover = true,
}: {
  requestPermission?: boolean;
  discover?: boolean;
} = {}): Promise<PosPeerStatus> {
  if (!peerServiceOffered() || !state.boot || !state.storeId) return refreshPosPeerStatus(true);
  const bridge = globalThis.POSBridge!;
  try {
    if (!(await mayDiscover(requestPermission))) return await refreshPosPeerStatus(true);
    const before = takePeerStatus(await bridge.getPosPeerStatus());
    if (!state.offlineMode.active) await introduce(before);
    takePeerStatus(await (discover ? bridge.discoverPosPeers() : bridge.getPosPeerStatus()));
    await authorizeLocalLan();
    return state.posPeers!;
  } catch (failure) {
    const { message: error } = failure as Error;
    return takePeerStatus({ ...state.posPeers, supported: true, error, peers: state.posPeers?.peers ?? [] });
  }
}

async function mayDiscover(mayAsk: boolean): Promise<boolean> {
  const bridge = globalThis.POSBridge!;
  const denied = deniedIn(await bridge.getPermissionStatus());
  if (!denied.length || !mayAsk) return !denied.length;
  const { permissions } = await bridge.requestPermissions(denied);
  return !!permissions && !deniedIn(permissions).length;
}

/** An Android that doesn't know a permission doesn't need it. */
function deniedIn(permissions: PermissionMap): PermissionName[] {
  return NEEDED.filter(name => permissions[name]?.granted === false);
}

/** Tells the app to which outlet it belongs, and what proves that a cashier works here. That often comes later. */
async function introduce({ enabled, storeId, deviceName = '' }: PosPeerStatus): Promise<void> {
  const isKnown = enabled === true && sameId(storeId, state.storeId);
  const cashierProof = page.zazavevoPresence.status?.cashier_proof ?? '';
  if (isKnown && cashierProof === shownProof) return;
  const isCurrent = noteOwner();
  const credential = await outletCredential();
  if (!isCurrent()) return;
  const { store_id, outlet_tag: outletTag, secret, outlet_name: outletName } = credential;
  const outlet = { storeId: Number(store_id), outletTag, secret, outletName };
  takePeerStatus(await globalThis.POSBridge!.configurePosPeers({ enabled: true, ...outlet, deviceName, cashierProof }));
  shownProof = cashierProof;
}

async function outletCredential(): Promise<PeerCredential> {
  const presence = page.zazavevoPresence;
  const isCurrent = noteOwner();
  if (sameId(presence.peerCredential?.store_id, state.storeId)) return presence.peerCredential!;
  const { data } = await api<ReplyTo<'GET /api/pos-peer-credential'>>(
    `/api/pos-peer-credential?store_id=${state.storeId}`,
    {
      offlineReplay: true,
      backgroundRead: true,
      timeoutMs: GIVE_UP_AFTER_MS,
    },
  );
  if (isCurrent()) presence.peerCredential = data;
  return data;
}

/** Stops looking for the outlet's other registers, and showing itself to them. */
export async function disablePosPeerNetwork(): Promise<void> {
  const bridge = globalThis.POSBridge;
  if (!bridge?.isAvailable || !('configurePosPeers' in bridge)) return;
  try {
    takePeerStatus(await bridge.configurePosPeers({ enabled: false }));
  } catch {
    // An app that can't look for them has nothing to stop.
  }
}
