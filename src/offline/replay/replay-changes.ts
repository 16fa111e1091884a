import type { Order, SavedRequest, SplitBills, StoredMutation } from '../../shared/records';
import { serviceBillId } from '../../shell/known-bills';
import type { RequestOptions } from '../../shell/request/request';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { keepInCopy } from '../copy/lagging-copy';
import { offlineQueuedMutations, offlineQueuedOrders, setRefused, setSettled } from '../device-queues';
import { isPassed, isRetryUnheard, noteRefusalReason, noteTaken } from '../refusal-notes';
import { billOf } from '../saved-entries';
import { noteBooked } from '../status/changed-bills';
import { type Failure, HeldBack, isPassing, isPayment, isRefused, mend, reasonOf } from './change-life';
import { overNewest } from './document-change';
import { noteApprovalOf, withLinesPutRight } from './lines-put-right';
import { renewPassed, renewPayment } from './renewed-changes';
import { blocksRun, type End, endOf, isDeviceFailure, noteRefusal, type ReplayRun } from './replay-run';
import { idsOf, rememberLegacyOrderMappings } from './saved-order-delivery';
import { settlesShift } from './shift-conflicts';
import { answerAbout, noteFailedTry, untilHeard } from './stuck-work';
import { pauseAfterRefusal } from './sync-pause';
import { billWithIt, noteBrought } from './unheard-changes';

const GIVE_UP_AFTER_MS = 12_000;
/** The service answers with the bill, or the top-up. Without that, somebody in between has answered. */
const TELLS_MORE = /^\/api\/(orders\/|members\/\d+\/topups$)/;
const DEVICE_MADE = /\/-\d+(\/|\?|$)/;

/** Sends the saved changes in their order. One that the service refuses holds back only what needs it. */
export async function sendChanges(run: ReplayRun): Promise<End | undefined> {
  const changes = await offlineQueuedMutations();
  // The last of them may just have been taken by the device.
  await state.offlineMode.mutationSaveQueue;
  if (changes.length && state.offlineMode.copyLags) await keepInCopy();
  const held = new HeldBack();
  if (changes.length) for (const order of await offlineQueuedOrders()) held.addOrder(order);
  for (const entry of changes) {
    const end = endOf(run);
    if (end) return end;
    if (entry.lan) return 'deferred';
    // The register database will know its own records better.
    if (run.beforePreparation && DEVICE_MADE.test(entry.request.path)) return 'stopped';
    const waits = entry.refused !== undefined && !run.retries && !isRetryUnheard(entry.mutationId);
    const staysBehind = held.holds(entry) || run.tried.has(entry.mutationId) || waits;
    if (!staysBehind) {
      run.tried.add(entry.mutationId);
      try {
        if (!(await deliver(run, entry))) return undefined;
        run.syncedMutations += 1;
        await setSettled('mutation', entry.mutationId);
        continue;
      } catch (failure) {
        if (isDeviceFailure(failure)) throw failure;
        if (await goesOutAnew(entry, failure as Failure)) return undefined;
        const answer = await answerAbout({ kind: 'mutation', id: entry.mutationId, change: entry }, failure as Failure);
        if (!(await refuse(run, entry, answer))) return 'stopped';
      }
    }
    held.add(entry);
  }
  return undefined;
}

/** It waited for a refused one while others went ahead: it may only have come too late. */
async function goesOutAnew(entry: StoredMutation, failure: Failure): Promise<boolean> {
  const mayBeLate = isRefused(failure) && entry.refused === undefined && isPassed(entry);
  if (!mayBeLate) return false;
  noteRefusalReason(entry.mutationId, failure.message);
  return renewPassed(true);
}

/** False when it goes out anew, with others behind it. */
async function deliver(run: ReplayRun, entry: StoredMutation): Promise<boolean> {
  const bill = await billWithIt(entry, atService(entry), run);
  if (bill) {
    rememberIds(entry, bill);
    return true;
  }
  const send = (change: StoredMutation) => sendChange(run, change);
  try {
    await send(entry);
  } catch (thrown) {
    const failure = thrown as Failure;
    if (!isRefused(failure)) throw failure;
    if (await settlesShift(run, entry, failure, send)) return true;
    const mended = await mend(entry, atService(entry), failure, run.request);
    if (!mended) throw failure;
    if (mended !== 'moot' && isPayment(entry)) {
      await renewPayment(mended);
      return false;
    }
    if (mended !== 'moot') await send(mended);
  }
  return true;
}

/** A bill that the device made has another number by now. */
function atService(entry: StoredMutation): SavedRequest {
  try {
    const { method, path, body } = globalThis.KuvoLocalPos!.prepare(entry, state.offlineMode.mappings);
    return { method, path, body };
  } catch {
    // It names a line of which nobody has heard.
    const { request } = entry;
    const path = request.path.replace(
      /^(\/api\/orders\/)(-\d+)/,
      (_, start, id) => start + (serviceBillId({ id: Number(id) }) || id),
    );
    return { ...request, path };
  }
}

async function sendChange(run: ReplayRun, entry: StoredMutation): Promise<void> {
  const { method, path, body } = (await overNewest(entry, run.request)).request;
  // Without one, it follows no change of ours.
  const { expected_offline_operation_id: before, ...fields } = body ?? {};
  const sent = before ? { ...fields, expected_offline_operation_id: before } : fields;
  const options: RequestOptions = {
    method,
    body: JSON.stringify(withLinesPutRight(sent)),
    offlineReplay: true,
    timeoutMs: GIVE_UP_AFTER_MS,
    headers: {
      'X-Nalvo-Offline-Operation-Id': entry.mutationId,
      'X-Nalvo-Offline-Device-Id': entry.deviceId,
      'X-Nalvo-Offline-Store-Id': String(entry.storeId),
      'X-Nalvo-Offline-Sequence': String(entry.sequence),
      'X-Nalvo-Offline-Captured-At': String(entry.capturedAt),
    },
  };
  const reply = await untilHeard({ kind: 'mutation', id: entry.mutationId, change: entry }, () =>
    run.request<Reply>(path, options),
  );
  if (!reply?.data && TELLS_MORE.test(entry.request.path))
    throw new TypeError('The synchronization reply was incomplete. The saved command will retry.');
  noteTaken(entry);
  noteBrought(entry, reply?.data);
  if (isPayment(entry)) noteBooked(entry, reply?.data);
  rememberIds(entry, reply?.data);
}

/** Later changes name what this one has made by the ids of the device. */
function rememberIds({ request, optimistic }: StoredMutation, reply: Made = {}): void {
  const made = (optimistic?.data ?? {}) as Made;
  const { id, separated } = reply;
  for (const [own, bill] of [
    [made.source ?? made, reply.source ?? reply],
    [made.separated, separated],
  ])
    if (isBill(own) && isBill(bill)) rememberLegacyOrderMappings(idsOf(own, bill));
  if (made.separated && separated && made.separated.id < 0)
    rememberLegacyOrderMappings({ orders: { [made.separated.id]: separated.id } });
  if (request.path.endsWith('/reservations') && Number(made.id) < 0 && id)
    rememberLegacyOrderMappings({ reservations: { [made.id!]: id } });
}

type Made = Partial<SplitBills & Order>;

const isBill = (record: Partial<Order> | undefined): record is Order => !!record?.id && Array.isArray(record.lines);

type Reply = { data?: Made } | null;

/** False when the service hasn't answered about the change itself: it waits, and so do all others. */
async function refuse(run: ReplayRun, entry: StoredMutation, failure: Failure): Promise<boolean> {
  const { mutationId } = entry;
  const isBlocked = blocksRun(run, failure);
  if (!isBlocked) noteSilentFailure(failure);
  // The service may still work on the first attempt; its reply will come with the next one.
  if (isBlocked || isPassing(failure)) {
    await noteFailedTry(mutationId, failure);
    return false;
  }
  if (!run.refusedMutations) pauseAfterRefusal(mutationId, failure.code);
  run.refusedMutations += 1;
  const message = reasonOf(failure) || 'The server rejected this offline change.';
  await setRefused('mutation', mutationId, message);
  noteRefusal(run, { message, bill: billOf(entry) });
  noteApprovalOf(mutationId, failure);
  return true;
}
