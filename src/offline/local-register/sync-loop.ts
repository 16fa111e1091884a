import { billIdIn, clientIdOf } from '../../shared/bills';
import type { Order, ReplayResult, StoredMutation, StoredOrder } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { isPaymentOpen } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { serviceBillId } from '../../shell/known-bills';
import { noteOwner } from '../../shell/late-replies';
import type { ApiError } from '../../shell/request/api-error';
import { forgetSilentFailure, noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { offlineSnapshotBinding } from '../copy/snapshot-binding';
import { offlineQueuedMutations, setRefused, setSettled } from '../device-queues';
import { localFirstSupported, nativeLanSupported } from '../device-support';
import { offlineNetworkFailure } from '../network-failures';
import { isPassed, isRetryUnheard, refusalReason } from '../refusal-notes';
import { HeldBack, isPayment, isRefused, mend, movesMoney, reasonOf } from '../replay/change-life';
import { giveUp } from '../replay/give-up';
import { noteApprovalOf } from '../replay/lines-put-right';
import { isPrepared, renewPassed, renewPayment } from '../replay/renewed-changes';
import { noteRefusal } from '../replay/replay-run';
import { rememberLegacyOrderMappings } from '../replay/saved-order-delivery';
import { answerAbout, isSetAside, noteFailedTry } from '../replay/stuck-work';
import { runSync } from '../replay/sync-run';
import { withSessionRecovery } from '../replay/sync-session';
import { billOfEntry, billsOfOrder, type Entry, refusedEntries, refusedOrder } from '../saved-entries';
import { offlinePendingCount, refusedCard, refusedCount, takeStatus } from '../status/offline-status';
import { localRegisterProgress } from '../status/register-progress';
import { isCancellation, isCorrection, isOf, sendWithCorrections } from './corrected-order';
import { readHeldOrders } from './held-orders';
import { readService } from './read-pool';
import { settleShift, takeSettledShifts } from './settled-shift';
import { type Sender, sendEntry } from './sync-entry';

const ENTRIES_A_RUN = 12;
const BETWEEN_MS = 125;
const WOKEN_MS = 250;
const NEXT_RUN_MS = 1000;
const FIRST_PAUSE_MS = 15_000;
const LONGEST_PAUSE_MS = 300_000;
const IDENTITY_MS = 8000;

interface Run extends Sender {
  held: HeldBack;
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
  if (!localFirstSupported() || !(pending || (force && refusedCount()) || refusedCard())) return { synced: 0, pending };
  return runSync(() => sendWork(force));
}

async function sendWork(force: boolean): Promise<ReplayResult> {
  const { offlineMode } = state;
  delete offlineMode.localSyncWake;
  const sameOwner = noteOwner();
  const deviceId = offlineMode.status?.deviceId;
  const isCurrent = () => sameOwner() && offlineMode.status?.deviceId === deviceId;
  const held = new HeldBack();
  const run: Run = { request: withSessionRecovery(isCurrent), isCurrent, held, synced: 0, failed: 0 };
  try {
    if (refusedCount()) {
      await renewPassed(force);
      await goThroughRefused(run, force);
    }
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

/** They are older than what waits, and go first when somebody wants them sent again. What stays holds back what needs it. */
async function goThroughRefused(run: Run, again: boolean): Promise<void> {
  for (const entry of await refusedEntries()) {
    if (!run.isCurrent() || run.networkFailed) return;
    const isReady = entry.kind === 'order' || (!run.held.holds(entry.change) && isPrepared(entry.change));
    // What may have been taken goes before anything new: the service knows it again only as the last one.
    const goesOut = (again || isRetryUnheard(entry.id)) && isReady;
    if (!(goesOut && (await deliver(run, entry)))) holdBackFor(run, entry);
  }
}

function holdBackFor({ held }: Run, entry: Entry): void {
  if (entry.kind === 'order') held.addOrder(entry.order);
  else held.add(entry.change);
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
    // The app offers what was refused again when it starts.
    if (order && (await leavesToOwner('order', order.clientId, order))) continue;
    if (change && (await leavesToOwner('mutation', change.mutationId, change))) continue;
    const isLate = change && refusalReason(change.mutationId) !== undefined && isPassed(change);
    if (isLate && (await renewPassed(true))) continue;
    const isReady = change && (isPrepared(change) || (!order && (await findItsOrder(run, change))));
    if (!run.isCurrent()) return undefined;
    const isHeld = !!change && run.held.holds(change);
    if (order && !isReady && !isHeld) return { kind: 'order', id: order.clientId, order };
    if (!change) return undefined;
    if (!isReady && (await endsRefused(run, change))) continue;
    if (isHeld && (await sendsCorrected(run, change))) continue;
    if (isHeld) {
      await refuseDependent(run, change, 'An earlier change of the same record was refused.');
      continue;
    }
    const isGone = !refusedCount() && lacksItsLine(change);
    if (isReady || !(isGone || refusedCount())) return { kind: 'mutation', id: change.mutationId, change };
    // What it belongs to was refused or taken away: it would hold up all that is behind it for good.
    const message = isGone ? 'This item is no longer on the bill.' : 'The record of this change was refused.';
    await refuseDependent(run, change, message);
  }
}

/** Refused work of others goes out when they sign in: nobody else sold it, or has its money in the drawer. */
async function leavesToOwner(
  kind: Entry['kind'],
  id: string,
  { lan, userId }: StoredOrder | StoredMutation,
): Promise<boolean> {
  const reason = refusalReason(id);
  if (lan || !userId || sameId(userId, state.boot?.user.id) || reason === undefined) return false;
  await setRefused(kind, id, reason);
  return true;
}

async function refuseDependent(run: Run, change: StoredMutation, message: string): Promise<void> {
  const { refusal } = state.offlineMode;
  await refuse(run, { kind: 'mutation', id: change.mutationId, change }, message);
  // The cashier needs the reason, which is that of the record.
  if (refusal) state.offlineMode.refusal = refusal;
}

/** Somebody has cancelled an order that the service refused: it has nowhere to go, nor has what waits behind it. */
async function endsRefused(run: Run, change: StoredMutation): Promise<boolean> {
  const order = isCancellation(change) && (await refusedOrder([billIdIn(change.request.path)]));
  // What was only set aside may still arrive, and the service then knows of the cancellation, too.
  if (!order || isSetAside(order.clientId)) return false;
  const changes = await offlineQueuedMutations({ ...offlineSnapshotBinding(), userId: Number(order.userId) });
  // Other guests have a part of it on their bill.
  if (billsOfOrder(order, changes).length > 1) return false;
  for (const behind of changes) if (isOf(behind, order)) await setSettled('mutation', behind.mutationId);
  await giveUp({ kind: 'order', id: order.clientId, order });
  run.held.release(change);
  return true;
}

/** Somebody has corrected an order that the service refused: it may be welcome now. */
async function sendsCorrected(run: Run, change: StoredMutation): Promise<boolean> {
  if (!isCorrection(change)) return false;
  const order = (await refusedEntries()).find(entry => entry.kind === 'order' && isOf(change, entry.order));
  if (!order || !(await deliver(run, order))) return false;
  run.held.release(change);
  return true;
}

/** The service has the bill, but not the line that this is about: another register took it off. */
function lacksItsLine({ request }: StoredMutation): boolean {
  return !nativeLanSupported() && !!serviceBillId({ id: billIdIn(request.path) });
}

/** The service may have the order that the change belongs to, although the device never heard of it. */
async function findItsOrder(run: Run, change: StoredMutation): Promise<boolean> {
  const id = billIdIn(change.request.path);
  if (!(id < 0)) return false;
  const { order: local } = await globalThis.POSBridge!.localPosData({ action: 'order', id: String(id) });
  if (!local) return false;
  const unlessRefused = (failure: ApiError) => (isRefused(failure) ? null : undefined);
  const order = await readServed(local, change).catch(unlessRefused);
  // Nobody can tell: it stays in line, and nobody may set it aside for that.
  if (order === undefined) {
    delete state.offlineMode.firstInLine;
    return true;
  }
  if (!order || !run.isCurrent()) return false;
  const mappings = globalThis.KuvoLocalPos!.acknowledgements(local, order, state.offlineMode.mappings?.order_lines);
  const { offline_mutation_id: madeBy } = local;
  await (madeBy ? setSettled('mutation', madeBy, { mappings }) : setSettled('order', clientIdOf(local), { mappings }));
  rememberLegacyOrderMappings(mappings);
  // It may have been refused before: its payment is welcome now, and only what was refused besides holds others back.
  run.held.release(change);
  for (const entry of await refusedEntries()) holdBackFor(run, entry);
  return isPrepared(change);
}

/** The bill may have begun on another register than this one and the one that changed it. */
async function readServed(local: Order, { lan, deviceId }: StoredMutation): Promise<Order | null> {
  const served = serviceBillId(local);
  if (served) return readService<Order>(`/api/orders/${served}`, IDENTITY_MS);
  const client_id = clientIdOf(local);
  if (!client_id || local.offline_mutation_id) return null;
  const names = new URLSearchParams({
    store_id: String(state.storeId),
    device_id: local.offline_device_id || (lan?.command?.deviceId ?? deviceId),
    client_id,
  });
  type Found = ReplyTo<'GET /api/pos/local-identity'>['data'];
  return readService<Found>(`/api/pos/local-identity?${names}`, IDENTITY_MS);
}

async function deliver(run: Run, entry: Entry): Promise<boolean> {
  try {
    if (!(await sendOrSettle(run, entry))) return false;
    run.synced += 1;
    return true;
  } catch (thrown) {
    const failure = await answerAbout(entry, thrown as ApiError);
    noteSilentFailure(failure);
    const { status } = failure;
    run.authFailed = status === 401;
    // Nothing new overtakes what the service still works on.
    const isUnanswered = failure.code === 'OFFLINE_OPERATION_IN_PROGRESS' || (!!status && !isRefusal(failure));
    run.networkFailed = run.authFailed || offlineNetworkFailure(failure) || isUnanswered;
    if (run.isCurrent() && isRefused(failure)) {
      await refuse(run, entry, reasonOf(failure));
      noteApprovalOf(entry.id, failure);
    } else await noteFailedTry(entry.id, failure);
    const { offlineMode } = state;
    const delay = 2 * (offlineMode.localRetryDelay ?? 0);
    offlineMode.localRetryDelay = Math.min(LONGEST_PAUSE_MS, Math.max(FIRST_PAUSE_MS, delay));
    return false;
  }
}

async function sendOrSettle(run: Run, entry: Entry): Promise<boolean> {
  try {
    return await sendEntry(entry, run);
  } catch (thrown) {
    const failure = thrown as ApiError;
    if (!run.isCurrent() || !isRefused(failure) || isOfLink(entry)) throw failure;
    if (entry.kind === 'order') return sendWithCorrections(entry, failure, run);
    const { change } = entry;
    if (await settleShift(change, failure, run)) return true;
    const { path, body } = globalThis.KuvoLocalPos!.prepare(change, state.offlineMode.mappings);
    const mended = await mend(change, { path, body }, failure, run.request);
    if (!mended) throw failure;
    if (mended !== 'moot') {
      if (!isPayment(change)) return sendEntry({ ...entry, change: mended, isMended: true }, run);
      await renewPayment(mended);
      return true;
    }
    await setSettled('mutation', entry.id);
    orders.storePushedOrder(billIdIn(path));
    return true;
  }
}

/** On linked registers, the app itself names the records of orders, and of what came from other registers. */
function isOfLink(entry: Entry): boolean {
  return nativeLanSupported() && (entry.kind === 'order' || !!entry.change.lan || !isPrepared(entry.change));
}

/** It stays on the device, for somebody to see to it. */
async function refuse(run: Run, entry: Entry, message: string): Promise<void> {
  await setRefused(entry.kind, entry.id, message);
  noteRefusal(run, { message, bill: billOfEntry(entry) }, entry.kind === 'mutation');
  holdBackFor(run, entry);
  if (entry.kind === 'order' || movesMoney(entry.change)) return;
  // It isn't done: the bill is again as the service has it.
  const id = serviceBillId({ id: billIdIn(entry.change.request.path) });
  if (id) orders.storePushedOrder(id);
}

/** A card or points were refused, and the guests have paid in another way since. */
async function dropMootPayments(run: Run): Promise<void> {
  for (const entry of await refusedEntries()) {
    if (entry.kind === 'order' || !isPayment(entry.change) || movesMoney(entry.change)) continue;
    if (isPrepared(entry.change) && (await isMoot(run, entry.change))) await setSettled('mutation', entry.id);
  }
}

async function isMoot({ request }: Run, change: StoredMutation): Promise<boolean> {
  const { path, body } = globalThis.KuvoLocalPos!.prepare(change, state.offlineMode.mappings);
  return (await mend(change, { path, body }, new Error(), request)) === 'moot';
}

async function conclude(run: Run): Promise<ReplayResult> {
  const { synced, failed, networkFailed = false, authFailed = false, isCurrent } = run;
  if (isCurrent() && offlinePendingCount() === 0) await takeSettledShifts(run).catch(noteSilentFailure);
  if (isCurrent() && !networkFailed && refusedCount()) await dropMootPayments(run).catch(noteSilentFailure);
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
    // What comes next waits for no pause of the past.
    clearTimeout(state.offlineMode.localSyncTimer);
    for (const field of ['localSyncTimer', 'localRetryDelay'] as const) delete state.offlineMode[field];
    if (failed === 0) forgetSilentFailure();
    if (synced && !failed) localRegisterProgress('Saved changes are synchronized', 0, 0, false);
  }
  if (synced) readHeldOrders();
  if (synced && state.route === 'pos') orders.refreshPosFromLiveEvent();
  return result;
}
