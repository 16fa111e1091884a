/*
 * Carries out what people choose about app updates: check now, put off, or switch automatic
 * updates. Each choice goes to the bridge, whose answer replaces the shared status before the
 * views are redrawn.
 */
import { toast } from '../../shell/dialogs/notices';
import { nativeAppUpdate } from './app-update-state';
import { renderNativeAppUpdateStatus } from './app-update-views';

export async function checkForAppUpdate(): Promise<void> {
  nativeAppUpdate.state = await globalThis.POSBridge!.checkAppUpdate();
  renderNativeAppUpdateStatus();
}

/** Leaves people alone with this version; the next one is announced again. */
export async function putOffAppUpdate(): Promise<void> {
  nativeAppUpdate.request = null;
  nativeAppUpdate.dismissed = nativeAppUpdate.state?.availableVersionCode ?? 0;
  // Drawn before the host is asked, so the choice shows at once, and also on hosts that can't
  // defer.
  renderNativeAppUpdateStatus();
  if (!nativeAppUpdate.state?.supportsDeferral) return;
  nativeAppUpdate.state = await globalThis.POSBridge!.deferAppUpdate();
  renderNativeAppUpdateStatus();
}

/** Listens for the box that lets the app update itself. */
export async function onAutomaticUpdatesSwitch({ target }: Event): Promise<void> {
  const box = target as HTMLInputElement;
  if (!box.matches('[data-apk-update-automatic]')) return;
  try {
    nativeAppUpdate.state = await globalThis.POSBridge!.configureAppUpdates(box.checked);
    renderNativeAppUpdateStatus();
  } catch (failure) {
    // The browser has already flipped the box, so a failure puts it back to the last known
    // setting.
    box.checked = nativeAppUpdate.state?.automaticUpdates === true;
    toast((failure as Error).message, 'error');
  }
}
