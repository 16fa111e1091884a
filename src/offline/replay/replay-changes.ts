import type { Refusal, SplitBills, StoredMutation } from '../../shared/records';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { keepInCopy } from '../copy/lagging-copy';
import { billsIn } from '../copy/queued-bills';
import { offlineQueuedMutations } from '../device-queues';
import { offlineData } from '../offline-data';
import { takeStatus } from '../status/offline-status';
import { overNewest } from './document-change';
import { blocksRun, type End, endOf, noteRefusal, type ReplayRun, refusedBill } from './replay-run';
import { rememberLegacyOrderMappings } from './saved-order-delivery';
import { settlesShift } from './shift-conflicts';

const GIVE_UP_AFTER_MS = 12_000;
const FIRST_PAUSE_MS = 30_000;
const LONGEST_PAUSE_MS = 300_000;
const DEVICE_MADE = /\/-\d+(\/|\?|$)/;

/** Sends the saved changes in their order. The first that doesn't get through holds up all later ones. */
export async function sendChanges(run: ReplayRun): Promise<End | undefined> {
  const changes = await offlineQueuedMutations();
  // The last of them may just have been taken by the device.
  await state.offlineMode.mutationSaveQueue;
  if (changes.length && state.offlineMode.copyLags) await keepInCopy();
  for (const entry of changes) {
    const end = endOf(run);
    if (end) return end;
    if (entry.lan) return 'deferred';
    // The register database will know its own records better.
    if (run.beforePreparation && DEVICE_MADE.test(entry.request.path)) return 'stopped';
    try {
      await deliver(run, entry);
    } catch (failure) {
      await keepChange(run, entry, failure as Failure);
      return 'stopped';
    }
    run.syncedMutations += 1;
    takeStatus((await globalThis.POSBridge!.resolveOfflineMutation(entry.mutationId)).status);
  }
  return undefined;
}

async function deliver(run: ReplayRun, entry: StoredMutation): Promise<void> {
  try {
    await sendChange(run, entry);
  } catch (failure) {
    const again = (other: StoredMutation) => sendChange(run, other);
    if (!(await settlesShift(run, entry, failure as Failure, again))) throw failure;
  }
}

async function sendChange(run: ReplayRun, entry: StoredMutation): Promise<void> {
  const { method, path, body } = (await overNewest(entry, run.request)).request;
  const reply = await run.request<{ data?: Partial<SplitBills> } | null>(path, {
    method,
    body: JSON.stringify(body ?? {}),
    offlineReplay: true,
    timeoutMs: GIVE_UP_AFTER_MS,
    headers: {
      'X-Nalvo-Offline-Operation-Id': entry.mutationId,
      'X-Nalvo-Offline-Device-Id': entry.deviceId,
      'X-Nalvo-Offline-Store-Id': String(entry.storeId),
      'X-Nalvo-Offline-Sequence': String(entry.sequence),
      'X-Nalvo-Offline-Captured-At': String(entry.capturedAt),
    },
  });
  const made = (entry.optimistic?.data as Partial<SplitBills> | undefined)?.separated;
  const separated = reply?.data?.separated;
  if (made && separated && made.id < 0) rememberLegacyOrderMappings({ orders: { [made.id]: separated.id } });
}

type Failure = Error & { code?: string };

async function keepChange(run: ReplayRun, entry: StoredMutation, failure: Failure): Promise<void> {
  const { mutationId, request } = entry;
  if (blocksRun(run, failure)) return;
  noteSilentFailure(failure);
  // The service still works on the first attempt; its reply will come with the next one.
  if (failure.code === 'OFFLINE_OPERATION_IN_PROGRESS') return;
  waitLonger(mutationId, failure.code);
  const message = failure.message || 'The server rejected this offline change.';
  takeStatus((await globalThis.POSBridge!.failOfflineMutation(mutationId, message)).status);
  noteRefusal(run, { message, bill: billOf(entry) }, DEVICE_MADE.test(request.path));
}

/** The bill as the change left it on the device. */
export function billOf({ request, optimistic }: StoredMutation): Refusal['bill'] {
  const id = Number(/^\/api\/orders\/(-?\d+)/.exec(request.path)?.[1]);
  const bills = [...billsIn(optimistic?.data), ...(offlineData()?.orders ?? [])];
  const bill = bills.find(bill => Number(bill.id) === id);
  const { amount } = (request.body ?? {}) as { amount?: number };
  return bill && refusedBill(bill, request.path.endsWith('/payments') ? amount : undefined);
}

/** The pause doubles as long as the service refuses the same change for the same reason. */
function waitLonger(mutationId: string, code: string | undefined): void {
  const { syncRetry } = state.offlineMode;
  const again = syncRetry?.mutationId === mutationId && syncRetry.code === code;
  const delay = again ? Math.min((syncRetry.delay || FIRST_PAUSE_MS) * 2, LONGEST_PAUSE_MS) : FIRST_PAUSE_MS;
  pauseSync(delay, { mutationId, code });
}

/** Sending by itself begins again after the delay. */
export function pauseSync(delay: number, refused: { mutationId?: string; code?: string | undefined } = {}): void {
  const { storeId, boot, offlineMode } = state;
  offlineMode.syncRetry = { storeId: storeId!, userId: boot!.user.id, delay, after: Date.now() + delay, ...refused };
}
