/*
 * Opens and closes a cashier's shift in the saved views. Opening puts a row with a local id in
 * front of the list; closing edits that row in place and, unless the device keeps a register
 * database, adds what the drawer should hold. A shift counts as open for as long as it has no
 * `end_time`.
 */
import type { RegisterShift } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { cashOf } from '../../shared/shifts/drawer-cash';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { workspace } from '../../subsystems';
import { offlineBindingsMatch, offlineSnapshotBinding } from '../copy/snapshot-binding';
import { localFirstEnabled } from '../device-support';
import { offlineShiftSummary } from '../reads/shift-summary';
import { type ChangeReply, type Fields, type OfflineChange, savedRow, stamp, unknownRecord } from './change';

export function openShift(change: OfflineChange): ChangeReply<RegisterShift> {
  const { data, body, capturedAt, mutationId, localId } = change;
  const binding = offlineSnapshotBinding();
  // A request that names no outlet means the current one; either way it has to be the outlet of
  // the saved copy.
  const elsewhere = Number(body.store_id || state.storeId) !== binding.storeId;
  if (elsewhere || !offlineBindingsMatch(binding))
    throw new Error(tr('Refresh this register before starting a shift.'));
  // Somebody else's views are none of this person's business.
  const views = offlineBindingsMatch(data.offlineViews?.binding) ? data.offlineViews! : { binding };
  const shifts = views.registerShifts ?? [];
  // Only this cashier's own open shift is in the way; one of a colleague is not.
  if (shifts.some(shift => !shift.end_time && workspace.cashierShiftBelongsTo(shift, binding)))
    throw new CodedError('REGISTER_SHIFT_ALREADY_OPEN', tr('End the current register shift before starting another.'));

  const shift: RegisterShift = {
    id: localId,
    store_id: binding.storeId,
    operator_id: binding.userId,
    operator_name: state.boot!.user.name,
    opening_cash: Number(body.opening_cash || 0),
    status: 'open',
    start_time: capturedAt,
    end_time: null,
    create_time: capturedAt,
    ...stamp(change),
    offline_mutation_id: mutationId,
  };
  // Assigned after all checks, so a refused opening leaves the views as they were.
  data.offlineViews = { ...views, registerShifts: [shift, ...shifts] };
  return { data: shift };
}

/** A next shift is a change of its own here, so that the device knows it as well. */
export function closeAlone(body: Fields): void {
  delete body.open_next_shift;
  delete body.next_opening_cash;
}

export function closeShift(change: OfflineChange): ChangeReply<RegisterShift> {
  const { data, id, body, capturedAt } = change;
  const shift = savedRow(data.offlineViews?.registerShifts, id);
  // A shift that isn't in the copy is still closed for the reply, without any figures.
  if (!shift) return { data: { ...unknownRecord(change), end_time: capturedAt } };
  // `??` lets a counted 0 stand: with `counted_cash: 0` and `closing_cash: 9` both become 0.
  const counted_cash = Number(body.counted_cash ?? body.closing_cash ?? 0);
  const closing = { counted_cash, closing_cash: counted_cash, note: String(body.note ?? ''), end_time: capturedAt };
  const closed = Object.assign(change.edit(shift), closing, stamp(change));
  // A register database works out by itself what a shift came to, whenever it is asked.
  if (localFirstEnabled()) delete closed.summary;
  else {
    // Comes after `end_time` is set, so that the summary is made from the closed shift. With
    // 144,000 expected and 140,000 counted, the variance is -4,000.
    const summary = offlineShiftSummary(closed, data);
    Object.assign(closed, { summary }, cashOf(closed, summary, counted_cash));
  }
  return { data: closed };
}
