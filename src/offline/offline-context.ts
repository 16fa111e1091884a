/*
 * Clears what the shared state holds for one person and outlet, so that the next starts without
 * it. Timers and the running preparation are stopped before their handles are dropped, then the
 * saved copy, the status and the loaded register data go. It runs synchronously, with no await
 * between the steps.
 */
import { page, state } from '../shell/state';
import { removeLiteStatus } from './lite/lite-status-dialog';
import { forgetCopy } from './offline-mode';
import { forgetStatus } from './status/offline-status';

/** Forgets everything that belongs to the outlet and user so far: each change of either begins with this. */
export function resetOfflineContext(): void {
  forgetLitePresence();
  globalThis.NalvoPosMenuLanguage?.clearCatalog();
  stopPreparation();

  const { offlineMode } = state;
  clearTimeout(offlineMode.catchupTimer);
  clearTimeout(offlineMode.localSyncTimer);
  // Deleted rather than set to a value: readers find these fields absent, as before their first
  // use.
  for (const field of [
    'localSyncTimer',
    'wantedRevision',
    'remoteRevision',
    'lanSeenRevision',
    'refusal',
    'refusals',
    'heldOrders',
    'shiftsSettled',
  ] as const)
    delete offlineMode[field];
  Object.assign(offlineMode, {
    catchupRetry: 0,
    lanAuthorizedBinding: '',
    adjustments: [],
    interactiveReads: null,
  });

  forgetCopy();
  forgetStatus();

  // Goes together with the copy: offlineData() takes the copy's data when this is null, so
  // clearing just one would leave old orders in reach.
  state.posData = null;
  state.cashierProfile = null;
  state.apkResumePending = false;
}

function forgetLitePresence(): void {
  Object.assign(page.zazavevoPresence, {
    status: null,
    pending: null,
    binding: '',
    checkedAt: 0,
    peerCredential: null,
    logs: [],
    detailsOpen: false,
  });
  removeLiteStatus();
}

function stopPreparation(): void {
  const { offlineMode } = state;
  // Abort first: once the reference is null, nothing here could stop the preparation any more.
  offlineMode.preparationAbort?.abort();
  clearTimeout(offlineMode.localPrepareRetryTimer);
  for (const field of ['localPrepareRetryTimer', 'localPrepareRetryAt', 'localPrepareRetryDelay'] as const)
    delete offlineMode[field];
  offlineMode.preparationAbort = null;
  page.pendingOfflineSnapshot = null;
  page.offlinePreparation = null;
  page.posViewDataContext = null;
}
