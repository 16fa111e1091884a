/*
 * Delivers the orders queued on the device one at a time and records on the shared run what came
 * of each. Trouble with the network or session ends the loop, while a refusal only marks its own
 * order. With nothing queued or synced, an offline register asks about the session instead, so
 * that the run still learns whether the service can be reached. The choice of orders depends on
 * the ids already tried, and the conclusion of the run makes it again to see what still waits.
 */
import type { StoredOrder } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { keepInCopy } from '../copy/lagging-copy';
import { offlineQueuedMutations, offlineQueuedOrders, setRefused } from '../device-queues';
import { type Entry, refusedBill } from '../saved-entries';
import { offlinePendingCount } from '../status/offline-status';
import { type Failure, reasonOf } from './change-life';
import { noteApprovalOf } from './lines-put-right';
import {
  blocksRun,
  type End,
  endOf,
  isDeviceFailure,
  loseSession,
  noteRefusal,
  type ReplayRun,
  synced,
} from './replay-run';
import { replayLegacyOfflineOrder } from './saved-order-delivery';
import { answerAbout, noteFailedTry, untilHeard } from './stuck-work';
import { continuesSession } from './sync-session';

const PROBE_MS = 6000;

/** Sends the saved orders, each once in a run. One that the service refuses holds up no other. */
export async function sendOrders(run: ReplayRun): Promise<End | undefined> {
  const orders = await untriedOrders(run);
  // Without trouble from the probe, an empty run would count as good and could put the register
  // back on live data.
  const idle = !orders.length && offlinePendingCount() === 0 && synced(run) === 0;
  if (idle && state.offlineMode.active) await probeSession(run);
  if (orders.length) await keepInCopy();
  for (const entry of orders) {
    const end = endOf(run);
    if (end) return end;
    // Marked ahead of sending, so an order that fails is also left out when this run chooses
    // again.
    run.tried.add(entry.clientId);
    await sendOrder(run, entry);
    // endOf doesn't look at trouble, so it has to be checked after each order.
    if (run.trouble) return 'stopped';
  }
  return run.trouble && 'stopped';
}

/** Orders of a register database, and those of other registers, go their own way. One for a reservation follows that. */
export async function untriedOrders({ tried }: ReplayRun): Promise<StoredOrder[]> {
  const isOwn = ({ lan, payload }: StoredOrder) => !lan && payload?._offline?.local_first !== 1;
  const orders = (await offlineQueuedOrders()).filter(order => isOwn(order) && !tried.has(order.clientId));
  // A reservation made on the device has a negative id. An order for reservation -3 is left out
  // while a queued change still carries -3 as its result.
  if (!orders.some(({ payload }) => Number(payload.reservation_id) < 0)) return orders;
  const made = (await offlineQueuedMutations()).map(({ optimistic }) => (optimistic?.data as { id?: number })?.id);
  return orders.filter(({ payload }) => !made.includes(Number(payload.reservation_id)));
}

async function sendOrder(run: ReplayRun, entry: StoredOrder): Promise<void> {
  const saved: Entry = { kind: 'order', id: entry.clientId, order: entry };
  try {
    if (await untilHeard(saved, () => replayLegacyOfflineOrder(entry, run))) run.syncedOrders += 1;
  } catch (thrown) {
    if (isDeviceFailure(thrown)) throw thrown;
    const failure = await answerAbout(saved, thrown as Failure);
    // The order isn't marked as refused here, so a later run can send it again.
    if (blocksRun(run, failure)) return noteFailedTry(entry.clientId, failure);
    const message = reasonOf(failure) || 'The server rejected this offline order.';
    await setRefused('order', entry.clientId, message);
    noteRefusal(run, { message, bill: refusedBill(entry.localOrder) });
    // When answerAbout puts another failure in place of the thrown one, the order counts as failed
    // but not here, so it doesn't hinder the return to live data.
    if (failure === thrown) run.refusedOrders += 1;
    noteApprovalOf(entry.clientId, failure);
  }
}

/** With nothing to send, asks whether this person may still work here. */
async function probeSession(run: ReplayRun): Promise<void> {
  try {
    const { bootstrap } = await run.request<ReplyTo<'GET /api/pos-access'>>(
      `/api/pos-access?navigation=1&store_id=${state.storeId}`,
      { offlineReplay: true, backgroundRead: true, timeoutMs: PROBE_MS },
    );
    if (!continuesSession(bootstrap) || bootstrap.session.requires_outlet_selection) loseSession(run);
  } catch (failure) {
    // blocksRun takes only 401 for a lost session; for this question a 403 means the same.
    if ((failure as { status?: number }).status === 403) loseSession(run);
    else if (!blocksRun(run, failure)) {
      // Even a plain refusal of the probe counts as trouble, since the session wasn't confirmed.
      run.trouble = 'network';
      noteSilentFailure(failure);
    }
  }
}
