import { every } from '../../shared/page/every';
import { initializeLegacyAppUpdates, refreshNativeAppUpdate, startAppUpdates } from './app-update';
import { renderNativeAppUpdateStatus } from './app-update-views';
import { checkIdleUiUpdate, idleUiUpdateScope, idleUiUpdateScopes } from './idle-ui-update';
import { nativeAppUpdateInteraction, reportUnsafe } from './install-safety';
import { onReloadFailed, swallowKeysDuringRestart } from './page-refresh-guard';
import { maintainLocalRegister } from './register-maintenance';
import { onAutomaticUpdatesSwitch } from './update-choices';

const UPDATES_EVERY_MS = 15_000;
/** By then a press has put away what it leaves, and opened the next view. */
const VIEW_OPENS_MS = 600;
const MAINTENANCE_EVERY_MS = 60_000;
/** The registers of an outlet don't all come at once. */
const MAINTENANCE_SPREAD_MS = 10_000;

/** Keeps the app, the pages and the register's data current as long as the page lives. */
export function watchForUpdates(): void {
  document.addEventListener('keydown', swallowKeysDuringRestart, true);
  addEventListener('pos-bridge', onReloadFailed);

  const presses = 'PointerEvent' in globalThis ? ['pointerdown'] : ['touchstart', 'mousedown'];
  for (const input of [...presses, 'keydown'])
    document.addEventListener(input, nativeAppUpdateInteraction, { passive: true });
  // Whether an update has to wait changes with what people do.
  document.addEventListener('click', () => {
    for (const wait of [0, VIEW_OPENS_MS]) setTimeout(renderNativeAppUpdateStatus, wait);
  });
  document.addEventListener('change', event => void onAutomaticUpdatesSwitch(event));
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') void refreshNativeAppUpdate();
  });
  addEventListener('nalvo-print-jobs-changed', reportUnsafe);
  addEventListener('kuvo-printer-ready', () => void initializeLegacyAppUpdates());
  every(UPDATES_EVERY_MS, null, refreshNativeAppUpdate);

  if (idleUiUpdateScopes().length) {
    document.addEventListener('input', event => {
      if (event.isTrusted && idleUiUpdateScope()) nativeAppUpdateInteraction(event);
    });
    every(UPDATES_EVERY_MS, null, checkIdleUiUpdate);
  }
  const spread = Math.floor(Math.random() * MAINTENANCE_SPREAD_MS);
  every(MAINTENANCE_EVERY_MS + spread, null, maintainLocalRegister);
  void globalThis.POSBridge?.ready.then(startAppUpdates);
}
