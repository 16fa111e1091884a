import type { OfflineModeStatus, RequestedWork } from '../../shared/records';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { offlineBridgeAvailable } from '../device-support';
import { syncOfflineOrders } from '../replay/saved-order-replay';
import { offlinePendingCount, refusedCount, takeStatus } from '../status/offline-status';
import { registerIsIdle } from './idle-register';
import { captureRequestedOfflineQueue } from './queue-capture';
import { checkRequestedRegisterAppUpdate } from './requested-app-update';
import { type ServiceLine, serviceLine } from './service-line';

const ASK_EVERY_MS = 60_000;

/** One talk with the service, and what has to hold for it to go on. */
interface Talk {
  line: ServiceLine;
  work: RequestedWork;
  /** It still is the same person's register, and on the screen. */
  isCurrent: () => boolean;
  /** And nobody needs it. */
  isReady: () => boolean;
}

/** Asks the service now and then whether this register shall do something, and does it while nobody works here. */
export async function checkRequestedRegisterSync(): Promise<void> {
  const { boot, storeId, offlineMode } = state;
  const isCurrent = () => state.boot === boot && state.storeId === storeId && state.route === 'pos';
  const isReady = () => isCurrent() && registerIsIdle();
  const mayAsk = boot?.user && storeId && boot.session.offline_allowed === true && offlineBridgeAvailable();
  if (!mayAsk || !isReady()) return;

  const work = workOf(storeId, boot.user.id);
  if (work.inFlight || Date.now() < work.next) return;
  offlineMode.requestedSyncCheck = work;
  work.inFlight = true;
  work.next = Date.now() + ASK_EVERY_MS;
  const line = serviceLine(storeId, forMs => {
    work.next = Date.now() + forMs;
  });
  try {
    await talk({ line, work, isCurrent, isReady });
  } catch {
    // The service asks again.
  } finally {
    work.inFlight = false;
  }
}

function workOf(storeId: number, userId: number): RequestedWork {
  const known = state.offlineMode.requestedSyncCheck;
  if (known?.storeId === storeId && known.userId === userId) return known;
  return { storeId, userId, next: 0, inFlight: false };
}

async function talk(now: Talk): Promise<void> {
  const { work, line } = now;
  if (!work.ack) {
    const asked = await hear(now);
    if (asked && !(await synchronize(now, asked))) return;
  }
  if (!work.ack || !now.isCurrent()) return;
  await line.report(work.ack);
  delete work.ack;
  delete work.sync;
}

/** The id of a request to synchronize. Everything else that the service asks for is done at once. */
async function hear({ line, work, isReady }: Talk): Promise<string | undefined> {
  const wantsCapture = offlinePendingCount() + refusedApart() > 0;
  const requests = await line.ask(wantsCapture);
  if (!requests || !isReady()) return undefined;
  const permit = wantsCapture && requests.offline_capture;
  if (permit && permit.id !== work.completedCaptureId) {
    const isDone = await captureRequestedOfflineQueue(permit, work, isReady, line).catch(() => false);
    if (isDone) work.completedCaptureId = permit.id;
    if (!isReady()) return undefined;
  }
  const id = requests.data?.request_id;
  if (typeof id === 'string' && id) return id;
  const { app_update: update } = requests;
  if (update) await checkRequestedRegisterAppUpdate(update, work, isReady, line);
  return undefined;
}

/** Sends what waits, and notes what the service shall hear of it. False while there is more to do. */
async function synchronize({ work, isCurrent, isReady }: Talk, requestId: string): Promise<boolean> {
  if (work.sync?.requestId !== requestId) work.sync = { requestId, synced: 0 };
  const { sync } = work;
  // What the device said last may be old: only its own word counts here.
  const status = await globalThis.POSBridge!.getOfflineModeStatus();
  takeStatus(status);
  const waiting = offlinePendingCount(status) + refusedApart(status);
  if (status.storageError || !isCount(waiting) || !isReady()) return false;

  const run = waiting ? await syncOfflineOrders({ force: true }) : { synced: 0, pending: 0 };
  if (!isCurrent()) return false;
  sync.synced += run.synced;
  const remaining = run.pending + refusedApart();
  if (run.deferred || run.networkFailed || run.authFailed || !isCount(remaining)) return false;
  if (run.pending > 0 && !run.failed) return false;
  const done = sync.synced > 0 ? 'synced' : 'nothing_pending';
  work.ack = {
    store_id: work.storeId,
    request_id: requestId,
    result: remaining > 0 ? 'needs_attention' : done,
    synced: sync.synced,
    remaining,
  };
  if (run.synced > 0 && isReady()) orders.refreshPosFromLiveEvent();
  return true;
}

/** A register database doesn't count what the service has refused among what waits. */
function refusedApart(status: OfflineModeStatus | null = state.offlineMode.status): number {
  return Number(status?.localDatabase) === 1 ? refusedCount(status) : 0;
}

function isCount(value: number): boolean {
  return Number.isSafeInteger(value) && value >= 0;
}
