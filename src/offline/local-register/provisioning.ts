/*
 * Fills the register's own database with a copy of the outlet and switches the register over to
 * it. A run first tries to take the copy from a main register on the local network; failing that,
 * it builds one from the seed or a download, saves it, reads it back and opens it. The Run record
 * goes through these steps, which ask it after waits whether the owner is still the same and
 * whether newer writes have overtaken the data. state.offlineMode holds the running attempt's
 * promise and the pause after a failed one.
 */
import type { Boot, LocalRevision, OfflineSnapshot, PosData } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { noteOwner } from '../../shell/late-replies';
import type { ApiError } from '../../shell/request/api-error';
import { api } from '../../shell/request/request';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { registerCatalog } from '../../subsystems';
import {
  queueOfflineSnapshotWrite,
  readDeviceSnapshot,
  saveDeviceSession,
  writeDeviceSnapshot,
} from '../copy/saved-outlet-copy';
import { offlineSnapshotBinding } from '../copy/snapshot-binding';
import { localFirstEnabled, localFirstSupported, nativeLanSupported } from '../device-support';
import { zazavevoRequired } from '../lite/lite-presence';
import { configurePosPeerNetwork } from '../lite/pos-peer-network';
import { refreshZazaVevoPresence } from '../lite/presence-check';
import { syncOfflineOrders } from '../replay/saved-order-replay';
import { continuesSession } from '../replay/sync-session';
import { offlinePendingCount, statusIn, takeStatus } from '../status/offline-status';
import { dismissRegisterProgress, localRegisterProgress } from '../status/register-progress';
import { trustedClockNow } from '../trusted-clock';
import { authorizeLocalLan } from './lan-grant';
import { leaveLocalRegister } from './leave-register';
import { acknowledgeLocalRevision, readServiceRevision } from './local-revision';
import { completeOrders, pacedOrderReads } from './order-details';
import { addEssentials, addSupport, downloadOutlet, isRefused } from './outlet-download';
import { isLocalRegister, openLocalRegister, readKeptBeside } from './register-entry';
import { databaseWatermark, readSteadyCopy } from './steady-read';
import { normalizeLocalServerOrders } from './working-orders';

const GIVE_UP_AFTER_MS = 15_000;
const RUN_AGAIN_MS = 2000;
const FIRST_PAUSE_MS = 60_000;
const LONGEST_PAUSE_MS = 300_000;

interface Run {
  storeId: number;
  /**
   * Turns false once the owner noted at the start has changed; from then on the run must not touch
   * the register's state.
   */
  isCurrent: () => boolean;
  /** The cashier saved something that this run may have read too early. */
  isOvertaken: () => boolean;
  /**
   * True while order details are being read. A failure that finds it still set may earn a timed
   * retry.
   */
  readsOrders: boolean;
}

/**
 * Copies the outlet into the device's register database, from which the register then works. `seed` is what the
 * register has just loaded; false when it didn't come to it.
 */
export function provisionLocalRegister(
  seed?: PosData | null,
  { manual = false }: { manual?: boolean } = {},
): Promise<boolean> {
  const { offlineMode, boot, storeId } = state;
  const dependsOnMain = zazavevoRequired() && !nativeLanSupported();
  const isWanted = boot?.session.offline_allowed !== false && offlineMode.status?.enabled !== false;
  const mayStart = localFirstSupported() && !dependsOnMain && boot && storeId && isWanted;
  // During a pause after a failure this answers false at once, for manual calls too.
  if (!mayStart || Date.now() < (offlineMode.localPrepareRetryAt ?? 0)) return Promise.resolve(false);
  // One run at a time: a caller who comes during a run gets its promise, and that caller's seed
  // goes unused. A manual start drops the seed, so that the outlet is downloaded afresh.
  offlineMode.localPreparePromise ??= provision(newRun(), manual ? null : seed);
  return offlineMode.localPreparePromise;
}

function newRun(): Run {
  const { posWriteRevision } = state;
  // Compares with the write revision at the start of the run. Once the register works from its
  // database, local writes no longer overtake a run.
  const isOvertaken = () =>
    !localFirstEnabled() && (state.posPendingWrites > 0 || state.posWriteRevision !== posWriteRevision);
  return { storeId: state.storeId!, isCurrent: noteOwner(), isOvertaken, readsOrders: false };
}

async function provision(run: Run, seed: PosData | null | undefined): Promise<boolean> {
  const { offlineMode } = state;
  try {
    // False from the main register's path isn't a failure, it just leads on to the register's own
    // download; an exception skips that too.
    const ready = (await prepareFromMain(run)) || (await prepare(run, seed));
    if (ready) Object.assign(offlineMode, { localPrepareRetryAt: 0, localPrepareRetryDelay: 0 });
    else dismissRegisterProgress();
    return ready;
  } catch (failure) {
    if (run.isCurrent()) {
      noteSilentFailure(failure);
      if (run.readsOrders && !isRefused(failure as ApiError)) tryLater(run);
      localRegisterProgress('Could not prepare saved outlet data', 0, 0, false);
    } else dismissRegisterProgress();
    throw failure;
  } finally {
    // Has to be cleared before another start, or provisionLocalRegister would hand out this
    // finished promise again.
    offlineMode.localPreparePromise = null;
    if (run.isCurrent() && run.isOvertaken()) setTimeout(() => provisionAnew(run), RUN_AGAIN_MS);
  }
}

function tryLater(run: Run): void {
  const { offlineMode } = state;
  // Doubles from one failure to the next: 60 s, 120 s, 240 s, then 300 s, as 480 s is over the
  // limit. A successful run sets it back to 0.
  const delay = Math.min(LONGEST_PAUSE_MS, Math.max(FIRST_PAUSE_MS, 2 * (offlineMode.localPrepareRetryDelay ?? 0)));
  clearTimeout(offlineMode.localPrepareRetryTimer);
  const localPrepareRetryTimer = setTimeout(() => {
    // Lifts the pause first, since provisionLocalRegister would otherwise still measure the new
    // start against it.
    offlineMode.localPrepareRetryAt = 0;
    if (!offlineMode.active) provisionAnew(run);
  }, delay);
  Object.assign(offlineMode, {
    localPrepareRetryDelay: delay,
    localPrepareRetryAt: Date.now() + delay,
    localPrepareRetryTimer,
  });
}

/**
 * Starts without a seed, because what was loaded for the earlier run may be out of date by now.
 */
function provisionAnew({ isCurrent }: Run): void {
  if (isCurrent()) provisionLocalRegister(null).catch(noteSilentFailure);
}

/** A register that depends on a main register takes over its copy. */
async function prepareFromMain(run: Run): Promise<boolean> {
  showProgress(run, 'Preparing saved outlet data');
  if (!nativeLanSupported()) return false;
  await configurePosPeerNetwork({ requestPermission: false, discover: true });
  await authorizeLocalLan().catch(noteSilentFailure);
  if (!zazavevoRequired()) return false;
  await refreshZazaVevoPresence({ force: true });
  // The presence check takes time, so the owner is checked again before the main register is asked
  // for its copy.
  if (!run.isCurrent() || !page.zazavevoPresence.status?.mainReachable) return false;
  await globalThis.POSBridge!.localPosData({ action: 'lan-prepare', boot: state.boot! });
  const { snapshot } = await readDeviceSnapshot();
  if (!snapshot || !run.isCurrent()) return false;
  await saveDeviceSession(snapshot);
  if (!(await enterSaved(run))) return false;
  // Without it, the next news from the service would have the whole outlet copied again, and those after them.
  if (snapshot._server_revision) await acknowledgeLocalRevision(snapshot._server_revision);
  return true;
}

async function prepare(run: Run, seed: PosData | null | undefined): Promise<boolean> {
  const { status } = state.offlineMode;
  if (!run.isCurrent()) return false;
  const waits = status?.snapshotAvailable && status.networkAvailable && offlinePendingCount(status) > 0;
  // Sends waiting work before the download, so that the service's answers can include it. If that
  // fails, the preparation still goes on.
  if (!localFirstEnabled() && waits) await syncOfflineOrders({ beforePreparation: true }).catch(noteSilentFailure);
  // Taken before the outlet is read and stored with the copy, so it can't stand for local changes
  // made during the download.
  const watermark = await databaseWatermark();
  const revision = Number(status?.localRevisions) === 1 ? await readServiceRevision(run.storeId) : undefined;
  if (!run.isCurrent()) return false;

  // A missing flag counts as complete; an explicit false on any of the three has the whole outlet
  // downloaded.
  const isWhole =
    seed && seed.catalogComplete !== false && seed.ordersComplete !== false && seed.membersComplete !== false;
  const boot = isWhole ? state.boot! : await readSession(run);
  // The shallow copy lets data.orders be replaced below without changing that field of the
  // caller's seed.
  const data = isWhole
    ? { ...seed }
    : await downloadOutlet(run.storeId, boot, (done, total) =>
        showProgress(run, 'Downloading menu and tables', done, total),
      );
  if (!run.isCurrent()) return false;
  await requireAllowed(data);
  const policy = await addEssentials(data, run.storeId, boot);
  await addSupport(data, run.storeId, boot);
  data.orders = await readOrders(run, data.orders);
  // Nothing has been written yet, so an overtaken run can simply stop here; provision then starts
  // another one after two seconds.
  if (!run.isCurrent() || run.isOvertaken()) return false;

  showProgress(run, 'Saving data on this POS');
  // The revision read before the download comes first, the policy's is the fallback. With neither,
  // the snapshot carries no revision and none is acknowledged.
  const taken = revision ?? policy.revision;
  const snapshot: OfflineSnapshot = {
    schema: 1,
    localPricingProtocol: 1,
    ...(taken && { _server_revision: taken }),
    _next_sequence: policy.nextSequence,
    _local_watermark: watermark,
    binding: offlineSnapshotBinding(boot, run.storeId),
    savedAt: Date.now(),
    serverNow: trustedClockNow(),
    storeId: Number(run.storeId),
    boot,
    posData: data,
  };
  return save(run, snapshot, taken);
}

async function save(run: Run, snapshot: OfflineSnapshot, revision: LocalRevision | undefined): Promise<boolean> {
  // The owner is checked inside the queued job, because somebody else may have signed in by the
  // time its turn comes.
  const reply = await queueOfflineSnapshotWrite(async () => run.isCurrent() && writeDeviceSnapshot(snapshot));
  if (!reply || !run.isCurrent()) return false;
  takeStatus(statusIn(reply));
  await saveDeviceSession(snapshot);
  if (!(await enterSaved(run, snapshot.boot))) return false;
  // Comes last: a copy that couldn't be opened must not be acknowledged as taken over.
  if (revision) await acknowledgeLocalRevision(revision);
  return true;
}

/** The database may know more than the copy that was written: what was done here meanwhile. */
async function enterSaved(run: Run, boot?: Boot): Promise<boolean> {
  const beside = await readKeptBeside();
  const saved = await readSteadyCopy(run.isCurrent);
  // From this check to openLocalRegister there is no await, so no other write or change of owner
  // can slip in between. That is why the records beside the copy are read earlier.
  if (!saved || !run.isCurrent() || run.isOvertaken() || !isLocalRegister(saved)) return false;
  if (boot) state.boot = boot;
  openLocalRegister(saved, beside);
  registerCatalog.prefetchPosCatalogImages(saved.posData);
  localRegisterProgress('Local data is ready', 0, 0, false);
  return true;
}

/** Rights may have changed since the sign-in. */
async function readSession({ isCurrent }: Run): Promise<Boot> {
  const options = { offlineReplay: true, backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS };
  const boot = await api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap', options);
  // Throwing here stops the run before any outlet data is downloaded under a session that has
  // changed.
  if (!isCurrent() || !continuesSession(boot))
    throw new Error('This cashier no longer has access to the selected outlet.');
  return boot;
}

async function requireAllowed({ cashierProfile }: PosData): Promise<void> {
  // Anything but an explicit true refuses, a missing profile included. Offline mode is then
  // switched off on the device and the local register left before the error ends the run.
  if (cashierProfile?.behavior?.offline_mode_allowed === true) return;
  takeStatus(statusIn(await globalThis.POSBridge!.configureOfflineMode({ enabled: false })));
  await leaveLocalRegister();
  throw new Error('Offline work is disabled for this outlet.');
}

async function readOrders(run: Run, rows: PosData['orders']): Promise<PosData['orders']> {
  // Stays set when completeOrders throws, and that is how provision knows that the order reads
  // failed.
  run.readsOrders = true;
  const orders = await completeOrders(rows, pacedOrderReads(run.isCurrent), (done, total) =>
    showProgress(run, 'Downloading order details', done, total),
  );
  run.readsOrders = false;
  return normalizeLocalServerOrders(orders);
}

/**
 * A run whose owner has gone stays silent, so it can't write over the progress of a newer one.
 */
function showProgress({ isCurrent }: Run, note: string, done = 0, total = 0): void {
  if (isCurrent()) localRegisterProgress(note, done, total);
}
