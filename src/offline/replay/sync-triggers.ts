/*
 * Decides when saved work is looked at: on a timer, when the page becomes visible and when the
 * network returns. The last two go through `resumeSavedPosWork`, while the timer calls the checks
 * directly. The triggers don't await the promises they start, so a slow check holds up none of the
 * others.
 */
import { every } from '../../shared/page/every';
import { retryWithNetwork } from '../../shell/navigation/route-error';
import { page, state } from '../../shell/state';
import { registerCatalog } from '../../subsystems';
import { localFirstEnabled } from '../device-support';
import { queueLocalSync } from '../local-register/sync-loop';
import { checkRequestedRegisterSync } from '../requested/requested-sync';
import { offlinePendingCount, refusedCard } from '../status/offline-status';
import { retryCashierDataAfterReconnect } from './data-update-retry';
import { checkForSavedOrderSync, type SyncCheckOptions } from './saved-work-check';

const CHECK_EVERY_MS = 30_000;

/** Looks after saved work as long as the page lives. */
export function watchSavedWork(): void {
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'visible') return;
    if (!localFirstEnabled()) void registerCatalog.checkNativeImageManifest(true);
    void resumeSavedPosWork({ wake: true });
  });
  every(CHECK_EVERY_MS, null, () => {
    // An active offline mode is checked even with nothing pending; refused work alone only queues
    // the local sync.
    if (state.offlineMode.active || offlinePendingCount() > 0) void checkForSavedOrderSync();
    else if (refusedCard()) queueLocalSync();
    void checkRequestedRegisterSync();
  });
}

/** The browser's network is back. */
export function handlePosOnline(): void {
  page.nativeImagePrefetchKey = '';
  if (!localFirstEnabled()) void registerCatalog.checkNativeImageManifest(true);
  void resumeSavedPosWork({ wake: true });
  retryCashierDataAfterReconnect();
  retryWithNetwork();
}

/** Sends what the device saved; when something still waits, asks whether the service wants it. */
export async function resumeSavedPosWork(options: SyncCheckOptions = {}): Promise<void> {
  await checkForSavedOrderSync(options);
  // The count is read after the check has ended, so it tells what is left then, not what waited
  // before.
  if (offlinePendingCount() > 0) await checkRequestedRegisterSync();
}
