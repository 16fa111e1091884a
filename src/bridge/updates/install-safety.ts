import { state } from '../../shell/state';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppUpdate } from './app-update-state';
import { INSTALL_ENDANGERS, INSTALL_INTERRUPTS, SELF_UPDATE_WAITS_FOR, waitReasons } from './wait-reasons';

/** Nothing is open that an installation would cut off. */
export const nativeAppUpdateCanPrepare = (): boolean => !waitReasons(INSTALL_INTERRUPTS).length;

/** Nor would anything be lost. */
export const nativeAppUpdateSaleSafe = (): boolean => !waitReasons(INSTALL_ENDANGERS).length;

/** Nor would anybody notice. */
export const nativeAppUpdateIdle = (): boolean => !waitReasons(SELF_UPDATE_WAITS_FOR).length;

/** A "no" that the app hasn't answered yet: more of them would only take the place of what has to be saved. */
let unanswered: object | undefined;

/** Tells the app whether it may install now. Only the regular check says yes; whatever happens says no. */
export function reportUnsafe(): void {
  if (!nativeAppUpdate.supported || unanswered) return;
  const own = {};
  unanswered = own;
  const answered = () => {
    if (unanswered === own) unanswered = undefined;
  };
  globalThis.POSBridge?.setAppUpdateSafety(false).then(answered, answered);
}

export function reportSafety(): Promise<AppUpdateStatus | null | undefined> {
  // After a "yes", the next "no" has to go out.
  unanswered = undefined;
  return globalThis.POSBridge!.setAppUpdateSafety(nativeAppUpdateIdle());
}

const REFRESH_CONTROLS = '[data-pos-refresh], [data-action="refresh-pos-page"]';

/** Somebody touched the page. An impatient press on the refresh button doesn't put the refresh off. */
export function nativeAppUpdateInteraction(event?: Event): void {
  const refreshing = state.posRefreshing || state.offlineMode.dataRefreshInFlight;
  if (refreshing && event?.target instanceof Element && event.target.closest(REFRESH_CONTROLS)) return;
  nativeAppUpdate.lastInteraction = Date.now();
  reportUnsafe();
}
