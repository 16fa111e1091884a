import { state } from '../../shell/state';
import { nativeAppUpdate } from './app-update-state';
import { INSTALL_ENDANGERS, INSTALL_INTERRUPTS, SELF_UPDATE_WAITS_FOR, waitReasons } from './wait-reasons';

/** Nothing is open that an installation would cut off. */
export const nativeAppUpdateCanPrepare = (): boolean => !waitReasons(INSTALL_INTERRUPTS).length;

/** Nor would anything be lost. */
export const nativeAppUpdateSaleSafe = (): boolean => !waitReasons(INSTALL_ENDANGERS).length;

/** Nor would anybody notice. */
export const nativeAppUpdateIdle = (): boolean => !waitReasons(SELF_UPDATE_WAITS_FOR).length;

/** Tells the app whether it may install now. Only the regular check says yes; whatever happens says no. */
export function reportUnsafe(): void {
  if (nativeAppUpdate.supported) globalThis.POSBridge?.setAppUpdateSafety(false).catch(() => undefined);
}

const REFRESH_CONTROLS = '[data-pos-refresh], [data-action="refresh-pos-page"]';

/** Somebody touched the page. An impatient press on the refresh button doesn't put the refresh off. */
export function nativeAppUpdateInteraction(event?: Event): void {
  const refreshing = state.posRefreshing || state.offlineMode.dataRefreshInFlight;
  if (refreshing && event?.target instanceof Element && event.target.closest(REFRESH_CONTROLS)) return;
  nativeAppUpdate.lastInteraction = Date.now();
  reportUnsafe();
}
