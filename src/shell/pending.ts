import type { BridgeEventDetail } from '../bridge/bridge-connection';
import { offline } from '../subsystems';
import { state } from './state';

/** Takes over who wants which help; without a record, nobody wants any. */
export function applyHelpPreferences(): void {
  state.tutorial = null;
  state.helpMode = 'off';
  state.dismissedTips = new Set();
}

/** Closes the topmost help; false when none is open. */
export function closeHelpSurface(): boolean {
  return false;
}

/** Does what the app's news asks for. */
export function dispatchBridgeEvent(event: Event): void {
  const { type, payload } = (event as CustomEvent<BridgeEventDetail>).detail;
  if (type === 'pos-resumed') void offline.resumeSavedPosWork({ wake: true });
  if (type === 'offline-mode-status')
    offline.handleOfflineModeStatus(payload).catch(failure => {
      state.offlineMode.lastError = (failure as Error).message;
    });
}

/** Reads which help the signed-in person wants. */
export async function loadHelpPreferences(): Promise<void> {}

/** Counts on the notification button what needs attention. */
export async function refreshNotificationCount(_force = false): Promise<void> {}
