import { state } from '../shell/state';

/** Stops looking for the outlet's other registers. */
export async function disablePosPeerNetwork(): Promise<void> {
  const bridge = globalThis.POSBridge;
  if (!bridge?.isAvailable || !('configurePosPeers' in bridge)) return;
  try {
    state.posPeers = await bridge.configurePosPeers({ enabled: false });
  } catch {
    // An app that can't look for them has nothing to stop.
  }
}
