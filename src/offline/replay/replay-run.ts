import type { Refusal } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { api } from '../../shell/request/request';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offlineNetworkFailure } from '../network-failures';

/** One run through the saved work, with what came of it so far. */
export interface ReplayRun {
  readonly request: typeof api;
  /** Whether the register still is the one that saved the work. */
  isCurrent(): boolean;
  /** A payment, or the cashier, goes first. */
  isPaused(): boolean;
  /** Ahead of a register database only a few operations are sent. */
  readonly beforePreparation: boolean;
  /** What the service has refused before goes out again. */
  readonly retries: boolean;
  /** The orders and changes that were sent: each goes once in a run. */
  readonly tried: Set<string>;
  syncedOrders: number;
  syncedMutations: number;
  /** Refused by the service. */
  failed: number;
  /** Those of them that aren't orders. */
  refusedMutations: number;
  /** Those of them that are orders, but for what somebody has set aside: they know that its table looks free. */
  refusedOrders: number;
  /** What keeps everything from the service, not just one operation. */
  trouble?: 'network' | 'session';
}

/** Why a run ends before all was sent; "deferred" when it no longer is this register's run at all. */
export type End = 'stopped' | 'deferred';

const SHORT_RUN = 8;

export function synced({ syncedOrders, syncedMutations }: ReplayRun): number {
  return syncedOrders + syncedMutations;
}

/** Asked ahead of each operation. */
export function endOf(run: ReplayRun): End | undefined {
  if (!run.isCurrent()) return 'deferred';
  const full = run.beforePreparation && synced(run) + run.failed >= SHORT_RUN;
  return run.isPaused() || full ? 'stopped' : undefined;
}

/** Sorts a failure: true when the network or the session is to blame, which the run then remembers. */
export function blocksRun(run: ReplayRun, failure: unknown): boolean {
  const { status } = failure as { status?: number };
  if (status === 401) loseSession(run);
  else if (offlineNetworkFailure(failure) || (!!status && !isRefusal(failure))) {
    run.trouble = 'network';
    noteSilentFailure(failure);
  }
  return run.trouble !== undefined;
}

/** The service won't have an operation as it is. The cashier may be able to see to what it says. */
export function noteRefusal(run: Pick<ReplayRun, 'failed'>, refusal: Refusal, ofDeviceMade = false): void {
  // The service doesn't know the order of such a change when it has just refused that one; the reason is there.
  if (!run.failed || !ofDeviceMade) state.offlineMode.refusal = refusal;
  // There is more than was read.
  delete state.offlineMode.refusals;
  run.failed += 1;
}

export function loseSession(run: ReplayRun): void {
  run.trouble = 'session';
  noteSilentFailure(null, tr('Saved on this POS. Session reconnection will retry automatically.'));
}

/** A failure of the device says nothing about the operation that was being sent. */
export function isDeviceFailure(failure: unknown): boolean {
  return failure instanceof globalThis.POSBridge!.Error;
}
