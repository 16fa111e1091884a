import type { Order, ReplayResult, StoredMutation } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { isPaymentOpen } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import type { ApiError } from '../../shell/request/api-error';
import { forgetSilentFailure, noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { localFirstSupported, nativeLanSupported } from '../device-support';
import { offlineNetworkFailure } from '../network-failures';
import { noteRefusal } from '../replay/replay-run';
import { rememberLegacyOrderMappings } from '../replay/saved-order-delivery';
import { runSync } from '../replay/sync-run';
import { withSessionRecovery } from '../replay/sync-session';
import { offlinePendingCount, refusedCount, takeStatus } from '../status/offline-status';
import { localRegisterProgress } from '../status/register-progress';
import { readHeldOrders } from './held-orders';
import { readService } from './read-pool';
import { billOfEntry, refusedEntries } from './refused-entries';
import { settleShift, takeSettledShifts } from './settled-shift';
import { type Entry, type Sender, sendEntry } from './sync-entry';

const ENTRIES_A_RUN = 12;
const BETWEEN_MS = 125;
const WOKEN_MS = 250;
const NEXT_RUN_MS = 1000;
const FIRST_PAUSE_MS = 15_000;
const LONGEST_PAUSE_MS = 300_000;
const IDENTITY_MS = 8000;

/** Refusals that say nothing about the entry that was sent. */
const PASSING_CODES = ['LOCAL_DEPENDENCY_PENDING', 'OFFLINE_OPERATION_IN_PROGRESS', 'ZAZAVEVO_CASHIER_REQUIRED'];

interface Run extends Sender {
  synced: number;
  /** Refused by the service. */
  failed: number;
  networkFailed?: boolean;
  authFailed?: boolean;
}

/** Has the work of the device's register database sent after a pause; `wake` ends the pause after a failure. */
export function queueLocalSync(delay = 100, { wake = false }: { wake?: boolean | undefined } = {}): void {
  const { offlineMode } = state;
  if (!localFirstSupported()) return;
  if (wake) {
    clearTimeout(offlineMode.localSyncTimer);
    for (const field of ['localSyncTimer', 'localRetryDelay', 'lanAuthRetryAt'] as const) delete offlineMode[field];
    offlineMode.localSyncWake = true;
    if (offlineMode.syncPromise) return;
  }
  offlineMode.localSyncTimer ??= setTimeout(() => {
    delete offlineMode.localSyncTimer;
    syncLocalRegister().catch(noteSilentFailure);
  }, delay);
}

/**
 * Sends the work of the device's register database, until nothing waits: also after the outlet has forbidden more. Somebody
 * who asks for it, by `force`, may have seen to what was refused: that is sent again as well.
 */
export async function syncLocalRegister({ force = false }: { force?: boolean } = {}): Promise<ReplayResult> {
  const pending = offlinePendingCount();
  if (!localFirstSupported() || !(pending || (force && refusedCount()))) return { synced: 0, pending };
  return runSync(() => sendWork(force));
}

async function sendWork(force: boolean): Promise<ReplayResult> {
  const { offlineMode } = state;
  delete offlineMode.localSyncWake;
  const sameOwner = noteOwner();
  const deviceId = offlineMode.status?.deviceId;
  const isCurrent = () => sameOwner() && offlineMode.status?.deviceId === deviceId;
  const run: Run = { request: withSessionRecovery(isCurrent), isCurrent, synced: 0, failed: 0 };
  try {
    if (force && refusedCount()) await sendRefused(run);
    while (!run.networkFailed && run.synced < ENTRIES_A_RUN && isCurrent() && !isCashierBusy()) {
      const entry = await nextEntry(run);
      if (!entry || !isCurrent() || !(await deliver(run, entry))) break;
      localRegisterProgress('Syncing saved changes', run.synced, run.synced + offlinePendingCount());
      await new Promise(done => setTimeout(done, BETWEEN_MS));
    }
    return await conclude(run);
  } finally {
    if (isCurrent() && offlinePendingCount() > 0) {
      const delay = offlineMode.localSyncWake ? WOKEN_MS : (offlineMode.localRetryDelay ?? NEXT_RUN_MS);
      delete offlineMode.localSyncWake;
      queueLocalSync(delay);
    }
  }
}

/** They are older than what waits. */
async function sendRefused(run: Run): Promise<void> {
  for (const entry of await refusedEntries()) {
    if (!run.isCurrent() || run.networkFailed) return;
    // A change of an order that was refused once more has nowhere to go.
    if (entry.kind === 'order' || isPrepared(entry.change)) await deliver(run, entry);
  }
}

/** Whoever stands at the register goes first. */
function isCashierBusy(): boolean {
  const { posPendingWrites, submittingOrder, checkoutOpening } = state;
  const isPaying = isPaymentOpen() && !!$<HTMLButtonElement>('.confirm-payment')?.disabled;
  return posPendingWrites > 0 || !!submittingOrder || !!checkoutOpening || isPaying;
}

/** The oldest change, unless it needs an order that still has to go ahead of it. */
async function nextEntry(run: Run): Promise<Entry | undefined> {
  const bridge = globalThis.POSBridge!;
  for (;;) {
    const { orders: waiting = [], status } = await bridge.getOfflineOrders({ limit: 1 });
    takeStatus(status);
    const { mutations = [], status: newest } = await bridge.getOfflineMutations({ limit: 1 });
    takeStatus(newest);
    const [[order], [change]] = [waiting, mutations];
    const isReady = change && (isPrepared(change) || (!order && (await findItsOrder(run, change))));
    if (!run.isCurrent()) return undefined;
    if (order && !isReady) return { kind: 'order', id: order.clientId, order };
    if (!change) return undefined;
    const isGone = !refusedCount() && lacksItsLine(change);
    if (isReady || !(isGone || refusedCount())) return { kind: 'mutation', id: change.mutationId, change };
    // What it belongs to was refused or taken away: it would hold up all that is behind it for good.
    const { refusal } = state.offlineMode;
    const message = isGone ? 'This item is no longer on the bill.' : 'The record of this change was refused.';
    await refuse(run, { kind: 'mutation', id: change.mutationId, change }, message);
    // The cashier needs the reason, which is that of the record.
    if (refusal) state.offlineMode.refusal = refusal;
  }
}

function isPrepared(change: StoredMutation): boolean {
  try {
    globalThis.KuvoLocalPos!.prepare(change, state.offlineMode.mappings);
    return true;
  } catch (failure) {
    if ((failure as ApiError).code === 'LOCAL_DEPENDENCY_PENDING') return false;
    throw failure;
  }
}

/** The service has the bill, but not the line that this is about: another register took it off. */
function lacksItsLine({ request }: StoredMutation): boolean {
  const [, id = ''] = /^\/api\/orders\/(-?\d+)/.exec(request.path) ?? [];
  return !nativeLanSupported() && (Number(id) > 0 || !!state.offlineMode.mappings?.orders?.[id]);
}

/** The service may have the order that the change belongs to, although the device never heard of it. */
async function findItsOrder({ isCurrent }: Run, change: StoredMutation): Promise<boolean> {
  const [, id] = /^\/api\/orders\/(-\d+)/.exec(change.request.path) ?? [];
  if (!id) return false;
  const bridge = globalThis.POSBridge!;
  const { order: local } = await bridge.localPosData({ action: 'order', id });
  if (!local?.offline_client_id || local.offline_mutation_id) return false;
  const names = new URLSearchParams({
    store_id: String(state.storeId),
    device_id: change.lan?.command?.deviceId ?? change.deviceId,
    client_id: local.offline_client_id,
  });
  const order = await readService<Order | null>(`/api/pos/local-identity?${names}`, IDENTITY_MS);
  if (!order || !isCurrent()) return false;
  const mappings = globalThis.KuvoLocalPos!.acknowledgements(local, order, state.offlineMode.mappings?.order_lines);
  takeStatus((await bridge.resolveOfflineOrder(local.offline_client_id, { mappings })).status);
  rememberLegacyOrderMappings(mappings);
  return isPrepared(change);
}

async function deliver(run: Run, entry: Entry): Promise<boolean> {
  try {
    if (!(await sendEntry(entry, run))) return false;
    run.synced += 1;
    return true;
  } catch (thrown) {
    let failure = thrown as ApiError;
    try {
      if (run.isCurrent() && isRefused(failure) && entry.kind === 'mutation')
        if (await settleShift(entry.change, failure, run)) {
          run.synced += 1;
          return true;
        }
    } catch (other) {
      failure = other as ApiError;
    }
    noteSilentFailure(failure);
    const { status } = failure;
    run.authFailed = status === 401;
    run.networkFailed = run.authFailed || offlineNetworkFailure(failure) || (!!status && !isRefusal(failure));
    if (run.isCurrent() && isRefused(failure)) await refuse(run, entry, failure.message);
    const { offlineMode } = state;
    const delay = 2 * (offlineMode.localRetryDelay ?? 0);
    offlineMode.localRetryDelay = Math.min(LONGEST_PAUSE_MS, Math.max(FIRST_PAUSE_MS, delay));
    return false;
  }
}

/** Only an answer of the service about the entry itself decides what becomes of it. */
function isRefused(failure: ApiError): boolean {
  return isRefusal(failure) && failure.status !== 401 && !PASSING_CODES.includes(failure.code!);
}

/** It stays on the device, for somebody to see to it. */
async function refuse(run: Run, entry: Entry, message: string): Promise<void> {
  const bridge = globalThis.POSBridge!;
  const { status } = await (entry.kind === 'order'
    ? bridge.failOfflineOrder(entry.id, message)
    : bridge.failOfflineMutation(entry.id, message));
  takeStatus(status);
  noteRefusal(run, { message, bill: billOfEntry(entry) }, entry.kind === 'mutation');
}

async function conclude(run: Run): Promise<ReplayResult> {
  const { synced, failed, networkFailed = false, authFailed = false, isCurrent } = run;
  if (isCurrent() && offlinePendingCount() === 0) await takeSettledShifts(run).catch(noteSilentFailure);
  const pending = offlinePendingCount();
  const result = { synced, failed, pending, networkFailed, authFailed };
  if (!isCurrent()) return result;
  if (pending > 0 || failed > 0) {
    const note = failed
      ? 'A saved change needs review; it remains on this POS'
      : 'Saved on this POS; synchronization will retry';
    localRegisterProgress(note, 0, 0, false);
  }
  if (pending === 0) {
    delete state.offlineMode.localRetryDelay;
    if (failed === 0) forgetSilentFailure();
    if (synced && !failed) localRegisterProgress('Saved changes are synchronized', 0, 0, false);
  }
  if (synced) readHeldOrders();
  if (synced && state.route === 'pos') orders.refreshPosFromLiveEvent();
  return result;
}
