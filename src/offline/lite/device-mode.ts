import { page, state } from '../../shell/state';
import { grantFrom } from '../network-grant';
import { presenceBinding } from './lite-presence';
import { configurePosPeerNetwork, takePeerStatus } from './pos-peer-network';
import { refreshZazaVevoPresence } from './presence-check';

const GIVE_UP_AFTER_MS = 15_000;

/** Makes this device the outlet's main register, or one beside it. False when the person or outlet changed meanwhile. */
export async function changeDeviceMode(mode: 'main' | 'lite', pin: string): Promise<boolean> {
  if (!(await grantFrom('/api/pos/device-mode', { mode, pin }, GIVE_UP_AFTER_MS))) return false;
  state.offlineMode.lanAuthorizedBinding = presenceBinding();
  Object.assign(page.zazavevoPresence, { status: null, checkedAt: 0 });
  return true;
}

/** Looks for the outlet's main register at this address, or wherever it announces itself when there is none. */
export async function findMainRegister(manualHost: string, manualPort: number): Promise<void> {
  const bridge = globalThis.POSBridge!;
  takePeerStatus(await bridge.configurePosPeers({ enabled: true, manualHost, manualPort }));
  takePeerStatus(await bridge.discoverPosPeers());
  page.zazavevoPresence.checkedAt = 0;
  await refreshZazaVevoPresence({ force: true });
}

/** After a change of mode: the other registers hear of it, and this one hears where it stands. */
export async function joinNeighbours(): Promise<void> {
  await configurePosPeerNetwork({ requestPermission: false, discover: true });
  await refreshZazaVevoPresence({ force: true });
}
