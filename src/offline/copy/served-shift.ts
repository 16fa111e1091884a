import type { PosData, RegisterShift, ShiftSummary } from '../../shared/records';
import { state } from '../../shell/state';
import { localFirstEnabled, offlineBridgeAvailable } from '../device-support';
import { trustedClockNow } from '../trusted-clock';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';
import { belongsHere } from './snapshot-document';

/*
 * The person's open shift as the service told of it last, over a restart too: a copy of the outlet is made only now and
 * then, and without the network nobody could close a shift that it lacks.
 */

interface ServedShift {
  /** None is open. */
  shift: RegisterShift | null;
  /** When the register heard of it. */
  at: number;
}

const keyOf = ({ storeId, userId } = offlineSnapshotBinding()): string =>
  `nalvo.pos.served-shift.v1.${storeId}.${userId}`;

/** Takes the person's open shift, or that there is none. What it came to up to now is known with its summary only. */
export function noteServedShift(shift: RegisterShift | null, summary?: ShiftSummary): void {
  if (!offlineBridgeAvailable() || state.offlineMode.active || localFirstEnabled()) return;
  const at = Date.now();
  const before = servedShift()?.shift;
  // Payments carry the service's time.
  const known = summary
    ? { ...summary, end_time: summary.end_time || Math.floor(trustedClockNow()) }
    : before?.id === shift?.id
      ? before?.summary
      : undefined;
  const served: ServedShift = { shift: shift && { ...shift, ...(known && { summary: known }) }, at };
  try {
    localStorage.setItem(keyOf(), JSON.stringify(served));
  } catch {
    // Without storage, a shift can't be closed before the service is back.
  }
}

function servedShift(): ServedShift | undefined {
  try {
    return JSON.parse(localStorage.getItem(keyOf()) ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}

/** Register data with that shift, unless it was saved later. */
export function withServedShift(data: PosData, savedAt = 0): PosData {
  const served = servedShift();
  if (!served || served.at <= savedAt) return data;
  const { snapshot } = state.offlineMode;
  const binding = offlineSnapshotBinding();
  const saved = [data.offlineViews, belongsHere(snapshot) && snapshot.posData.offlineViews];
  const views = saved.find(views => views && offlineBindingsMatch(views.binding)) || { binding };
  const { shift } = served;
  const ended = (views.registerShifts ?? []).filter(({ id, end_time }) => end_time && id !== shift?.id);
  return { ...data, offlineViews: { ...views, registerShifts: shift ? [shift, ...ended] : ended } };
}
