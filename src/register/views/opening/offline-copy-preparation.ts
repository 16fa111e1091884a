import { isOpenBill } from '../../../shared/bills';
import type { PosData } from '../../../shared/records';
import { noteContext, noteOwner } from '../../../shell/late-replies';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { page, state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { isRegisterBusy, posImagePrefetchDeferred } from '../../catalog/pictures/background-pause';
import { prefetchPosCatalogImages } from '../../catalog/pictures/picture-prefetch';
import { allowsOfflineWork, mayWorkOffline } from '../../data/load';
import { posData } from '../../data/pos-data';
import { afterPosPaint } from '../after-paint';
import { noteData } from '../drawing';
import { quietReads } from './quiet-reads';

const LOOK_AGAIN_MS = 2000;
const AGAIN_AFTER_MS = 15_000;
/** A network that is still poor then is the best reason to have a copy. */
const PATIENCE_MS = 60_000;
const COPY_HOLDS_MS = 3_600_000;

let saveScheduled = false;

/** Has the device keep this data once the screen is drawn; of several, the newest. */
export function scheduleOfflineSnapshot(data: PosData): void {
  if (!offline.offlineBridgeAvailable() || state.offlineMode.active || offline.localFirstEnabled()) return;
  if (!state.storeId || !state.boot) return;
  const { storeId, boot, cache } = state;
  page.pendingOfflineSnapshot = { data, readAt: Date.now(), storeId, userId: boot.user.id, cache };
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
  const { data, readAt, storeId, userId, cache } = waiting;
  if (storeId !== state.storeId || userId !== state.boot?.user.id || cache !== state.cache) return;
  await offline.persistOfflineSnapshot(data, readAt);
  await prepareDefaultOfflineRegister(data);
}

/** Whichever view a tablet stays on, and however busy it is: it needs a copy before the network goes. */
export async function startOutletCopy(data: PosData): Promise<void> {
  if (!offline.offlineBridgeAvailable() || page.offlinePreparation) return;
  if (!state.offlineMode.status) await offline.refreshOfflineModeStatus();
  // A copy of the older kind is no register database.
  if (offline.localFirstSupported() || !hasWholeCopy()) await prepareDefaultOfflineRegister(data);
  // What a register that starts shows first comes from that very copy.
  else if (isCopyOld()) await prepareDefaultOfflineRegister({ ...data, ordersComplete: false });
}

/** Opening the menu renews it; who only takes payments would sell at yesterday's prices when the network goes. */
function isCopyOld(): boolean {
  const savedAt = state.offlineMode.snapshot?.posData.offlineViews?.savedAt ?? 0;
  return Date.now() - savedAt > COPY_HOLDS_MS;
}

/**
 * Reads the outlet anew for the device's copy. A change that comes meanwhile, from here or elsewhere, makes it begin again;
 * in a rush that may happen each time. False when the device is still left with an older copy then.
 */
export async function renewOutletCopy(): Promise<boolean> {
  const { offlineMode } = state;
  for (let times = 0; times < 6; times++) {
    const data = await posData(true, true);
    if (offlineMode.active) return false;
    // An older copy may have been written or read meanwhile; this one shares its products with what was just loaded.
    if (data && (!isKeptHere(data) || offlineMode.snapshot?.posData.items === data.items)) return true;
  }
  return false;
}

function isKeptHere({ cashierProfile }: PosData): boolean {
  const isOurs = offline.mayKeepCopy(state.offlineMode.status);
  return isOurs && mayWorkOffline() && !!cashierProfile && allowsOfflineWork(cashierProfile);
}

/**
 * Completes the device's copy of the outlet in the background. True when the register can work from its own database,
 * or will.
 */
export async function prepareDefaultOfflineRegister(data: PosData): Promise<boolean | undefined> {
  if (offline.localFirstEnabled()) return true;
  if (page.offlinePreparation || !mayWorkOffline() || state.offlineMode.active) return undefined;
  if (!allowsOfflineWork(data.cashierProfile)) return undefined;
  // What is on the screen may be older than the changes that the database will count from: a paid bill would stay unpaid.
  if (offline.localFirstSupported()) return offline.provisionLocalRegister();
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
  return offline.mayKeepCopy(state.offlineMode.status) && (ordersComplete === false || !hasWholeCopy());
}

function hasWholeCopy(): boolean {
  const { status, snapshot } = state.offlineMode;
  const { offlineViews } = snapshot?.posData ?? {};
  // The person's shift alone is noted in between.
  const hasViews = !!offlineViews?.savedAt && offline.offlineBindingsMatch(offlineViews.binding);
  return offline.offlineStatusMatchesSession(status) && hasViews;
}

/** Goes on until the device has its copy, however often something comes between. */
async function prepareCopy(data: PosData, signal: AbortSignal): Promise<void> {
  const sameOwner = noteOwner();
  const { route } = state;
  const isWanted = () => !signal.aborted && !state.offlineMode.active && sameOwner() && state.route === route;
  const begun = Date.now();
  const mustWait = () => (Date.now() - begun < PATIENCE_MS ? posImagePrefetchDeferred() : isRegisterBusy());
  const idle = async () => {
    while (isWanted() && mustWait()) await pause(LOOK_AGAIN_MS);
    return isWanted();
  };

  let withPaid = false;
  for (let loaded: PosData | null = data; await idle(); loaded = null) {
    const readAt = loaded ? begun : Date.now();
    const isWhole: unknown = await copyOutlet(loaded, readAt, withPaid, signal, idle).catch(noteSilentFailure);
    if (isWhole) return;
    withPaid ||= isWhole === false;
    await pause(AGAIN_AFTER_MS);
  }
}

/**
 * True when there is nothing more to do, false when only the dishes of paid bills are missing: in a rush they may take an hour,
 * and what sales need comes first. Sales go on meanwhile, and are added when the copy is written.
 */
async function copyOutlet(
  loaded: PosData | null,
  readAt: number,
  withPaid: boolean,
  signal: AbortSignal,
  idle: () => Promise<boolean>,
): Promise<boolean | undefined> {
  const sameData = noteData();
  const isWhole = loaded?.catalogComplete && loaded.ordersComplete && loaded.membersComplete;
  const whole = isWhole ? offline.offlineClone(loaded) : await posData(true, true);
  if (!whole || !sameData()) return undefined;
  const isCurrent = async () => (await idle()) && sameData();
  const reads = quietReads(signal, isCurrent);
  await offline.loadOfflineMenuSupport(whole, undefined, reads.read, withPaid);
  if (!(await isCurrent()) || reads.failed()) return undefined;
  const nothingHappened = noteContext();
  const isSaved = await offline.persistOfflineSnapshot(whole, readAt);
  if (!isSaved && !nothingHappened()) return undefined;
  if (!signal.aborted && sameData()) prefetchPosCatalogImages(whole);
  return withPaid || !isSaved || whole.orders.every(order => order.lines || isOpenBill(order));
}

function pause(time: number): Promise<void> {
  return new Promise(done => setTimeout(done, time));
}
