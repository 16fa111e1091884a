import type { SyncRetry } from '../../shared/records';
import { state } from '../../shell/state';

/*
 * The pause before saved work goes out again by itself. Whoever presses "Try sync now" waits for none. A tablet that sells from its
 * own database has a pause of its own (`sync-loop.ts`).
 */

const AFTER_TROUBLE_MS = 15_000;
const AFTER_REFUSAL_MS = 30_000;
const LONGEST_MS = 300_000;

/** Neither the service nor a session was there. The pause doubles as long as that lasts. */
export function pauseAfterTrouble(): void {
  const previous = state.offlineMode.syncRetry?.delay || AFTER_TROUBLE_MS / 2;
  pause(Math.max(previous * 2, AFTER_TROUBLE_MS));
}

/** What was refused goes out again after a pause that doubles as long as it is the same, for the same reason. */
export function pauseAfterRefusal(mutationId: string, code: string | undefined): void {
  const { syncRetry } = state.offlineMode;
  const isSame = syncRetry?.mutationId === mutationId && syncRetry.code === code;
  pause((isSame && syncRetry.delay * 2) || AFTER_REFUSAL_MS, { mutationId, code });
}

function pause(wanted: number, refused: Pick<SyncRetry, 'mutationId' | 'code'> = {}): void {
  const { storeId, boot, offlineMode } = state;
  const delay = Math.min(wanted, LONGEST_MS);
  offlineMode.syncRetry = { storeId: storeId!, userId: boot!.user.id, delay, after: Date.now() + delay, ...refused };
}

/** What waits now: all that was saved, or only the changes that the service has refused. */
export function pausedWork(): 'all' | 'refused' | undefined {
  const { storeId, boot, offlineMode } = state;
  const { syncRetry } = offlineMode;
  if (!syncRetry || syncRetry.storeId !== storeId || syncRetry.userId !== boot?.user?.id) return undefined;
  const left = syncRetry.after - Date.now();
  // A longer pause comes from a clock that was set back.
  if (left < 1 || left > LONGEST_MS) return undefined;
  return syncRetry.mutationId ? 'refused' : 'all';
}

/** The refused change goes out under another name from now on. */
export function keepPauseFor(former: string, mutationId: string): void {
  const { syncRetry } = state.offlineMode;
  if (syncRetry?.mutationId === former) syncRetry.mutationId = mutationId;
}

/** The service answers again; only what it refused still waits. */
export function endTroublePause(): void {
  if (!state.offlineMode.syncRetry?.mutationId) endSyncPause();
}

export function endSyncPause(): void {
  state.offlineMode.syncRetry = null;
}
