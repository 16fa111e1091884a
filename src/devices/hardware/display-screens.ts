import type { DetectedScreens, ScreenDescription } from '../../bridge/customer-display/display-screens';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';

export function cashierDisplayManager(): typeof globalThis.NalvoScreenManager {
  return globalThis.NalvoScreenManager;
}

/** As they were last detected for this outlet's display. */
export function knownScreens(): DetectedScreens | undefined {
  const known = state.cashierScreenDetails;
  return known?.storeKey === ticket.cashierDisplayStoreKey() ? known : undefined;
}

/** As last detected; until then the one that shows this page. */
export function cashierDetectedScreens(): ScreenDescription[] {
  const known = knownScreens()?.screens;
  return known?.length ? known : (cashierDisplayManager()?.screensFromDetails(null, window.screen) ?? []);
}

/** Asks the app or the browser, which may ask the person. */
export async function detectScreens(): Promise<DetectedScreens> {
  const storeKey = ticket.cashierDisplayStoreKey();
  const manager = cashierDisplayManager();
  if (!manager) throw new Error('Connected screens could not be detected.');
  const found = await manager.detectScreens(globalThis);
  state.cashierScreenDetails = { ...found, storeKey };
  return found;
}
