import type { PosData } from '../../../shared/records';
import { noteContext } from '../../../shell/late-replies';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { page, state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { isRegisterBusy, posImagePrefetchDeferred } from '../../catalog/pictures/background-pause';
import { prefetchPosCatalogImages } from '../../catalog/pictures/picture-prefetch';
import { allowsOfflineWork, mayWorkOffline } from '../../data/load';
import { posData } from '../../data/pos-data';
import { afterPosPaint } from '../after-paint';
import { quietReads } from './quiet-reads';

const LOOK_AGAIN_MS = 2000;
/** A network that is still poor then is the best reason to have a copy. */
const PATIENCE_MS = 60_000;

let saveScheduled = false;

/** Has the device keep this data once the screen is drawn; of several, the newest. */
export function scheduleOfflineSnapshot(data: PosData): void {
  if (!offline.offlineBridgeAvailable() || state.offlineMode.active || offline.localFirstEnabled()) return;
  if (!state.storeId || !state.boot) return;
  page.pendingOfflineSnapshot = { data, storeId: state.storeId, userId: state.boot.user.id, cache: state.cache };
  if (saveScheduled) return;
  saveScheduled = true;
  afterPosPaint(() => {
    saveScheduled = false;
    saveScheduledCopy().catch(noteSilentFailure);
  });
}

async function saveScheduledCopy(): Promise<void> {
  const waiting = page.pendingOfflineSnapshot;
  page.pendingOfflineSnapshot = null;
  if (!waiting || state.offlineMode.active) return;
  const { data, storeId, userId, cache } = waiting;
  if (storeId !== state.storeId || userId !== state.boot?.user.id || cache !== state.cache) return;
  await offline.persistOfflineSnapshot(data);
  await prepareDefaultOfflineRegister(data);
}

/**
 * Completes the device's copy of the outlet in the background. True when the register can work from its own database,
 * or will.
 */
export async function prepareDefaultOfflineRegister(data: PosData): Promise<boolean | undefined> {
  if (offline.localFirstEnabled()) return true;
  if (page.offlinePreparation || !mayWorkOffline() || state.offlineMode.active) return undefined;
  if (!allowsOfflineWork(data.cashierProfile)) return undefined;
  if (offline.localFirstSupported()) return offline.provisionLocalRegister(data);
  if (!isCopyWanted(data)) return undefined;

  const abort = new AbortController();
  state.offlineMode.preparationAbort = abort;
  const preparation = prepareCopy(data, abort.signal);
  page.offlinePreparation = preparation;
  try {
    await preparation;
  } finally {
    if (page.offlinePreparation === preparation) page.offlinePreparation = null;
    if (state.offlineMode.preparationAbort === abort) state.offlineMode.preparationAbort = null;
  }
  return undefined;
}

/** The device is to have a copy, and what it has isn't whole. */
function isCopyWanted({ ordersComplete }: PosData): boolean {
  const { status, snapshot } = state.offlineMode;
  const isOurs = offline.offlineStatusMatchesSession(status);
  if (!status?.enabled) return false;
  if (ordersComplete === false) return status.defaultEnabled === true || isOurs;
  const { offlineViews } = snapshot?.posData ?? {};
  // The person's shift alone is noted in between.
  const hasViews = !!offlineViews?.savedAt && offline.offlineBindingsMatch(offlineViews.binding);
  return status.defaultEnabled === true && !(isOurs && hasViews);
}

async function prepareCopy(data: PosData, signal: AbortSignal): Promise<void> {
  const stillHere = noteContext();
  const { route } = state;
  const isCurrent = () => !signal.aborted && !state.offlineMode.active && stillHere() && state.route === route;
  const begun = Date.now();
  const mustWait = () => (Date.now() - begun < PATIENCE_MS ? posImagePrefetchDeferred() : isRegisterBusy());
  const idle = async () => {
    while (isCurrent() && mustWait()) await new Promise(done => setTimeout(done, LOOK_AGAIN_MS));
    return isCurrent();
  };

  if (!(await idle())) return;
  const isWhole = data.catalogComplete && data.ordersComplete && data.membersComplete;
  const whole = isWhole ? offline.offlineClone(data) : await posData(true, true);
  if (!whole || !isCurrent()) return;
  const reads = quietReads(signal, idle);
  await offline.loadOfflineMenuSupport(whole, undefined, reads.read);
  if (!isCurrent() || reads.failed()) return;
  await offline.persistOfflineSnapshot(whole);
  if (isCurrent()) prefetchPosCatalogImages(whole);
}
