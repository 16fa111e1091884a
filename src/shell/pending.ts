import type { BridgeEventDetail } from '../bridge/bridge-connection';
import { offline } from '../subsystems';
import { state } from './state';

/** Does what the app's news asks for. */
export function dispatchBridgeEvent(event: Event): void {
  const { type, payload } = (event as CustomEvent<BridgeEventDetail>).detail;
  if (type === 'pos-resumed') void offline.resumeSavedPosWork({ wake: true });
  if (type === 'offline-mode-status')
    offline.handleOfflineModeStatus(payload).catch(failure => {
      state.offlineMode.lastError = (failure as Error).message;
    });
}
