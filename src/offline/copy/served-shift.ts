import { closedTime, isSameBill } from '../../shared/bills';
import type { Order, PosData, RegisterShift, ShiftSummary, StoredMutation } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { workspace } from '../../subsystems';
import { queueMutationSave } from '../changes/save-queue';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { localFirstEnabled, offlineBridgeAvailable } from '../device-support';
import { HeldBack } from '../replay/change-life';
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

/** Takes the person's open shift, or that there is none. */
export function noteServedShift(shift: RegisterShift | null): void {
  const known = servedShift()?.shift;
  keep(shift && known?.id === shift.id && known.summary ? { ...shift, summary: known.summary } : shift);
}

/** Takes what the service says that it has come to, unless it was closed meanwhile, or the service still lacks something. */
export async function noteShiftSummary(shift: RegisterShift, summary: ShiftSummary): Promise<void> {
  // Payments carry the service's time.
  const end_time = summary.end_time || Math.floor(trustedClockNow());
  if (keepsNotes() && !((await unsentSince()) < end_time)) keepSummary(shift, { ...summary, end_time });
}

function keepSummary({ id }: RegisterShift, summary: ShiftSummary): void {
  const shift = servedShift()?.shift;
  // Answers may overtake each other, and the copy has the bills since the newest.
  const isNewest = !(Number(shift?.summary?.end_time) > summary.end_time);
  if (shift?.id === id && isNewest) keep({ ...shift, summary });
}

/**
 * A new copy lacks most of the bills that were paid before it: which shift is open, and what that has come to by then, goes with
 * it. The register may have gone from one shift to the next without the network, and nobody has looked since.
 */
export async function renewServedShift(): Promise<void> {
  const heardAt = servedShift()?.at;
  if (!heardAt || !keepsNotes()) return;
  const sameOwner = noteOwner();
  const binding = offlineSnapshotBinding();
  const of = `store_id=${binding.storeId}`;
  const options = { backgroundRead: true };
  const url = `/api/register-shifts?${of}&include_summary=0&status=open&limit=1`;
  const { data } = await api<ReplyTo<'GET /api/register-shifts'>>(url, options);
  if (!sameOwner()) return;
  const isOpen = (row: RegisterShift) => !row.end_time && workspace.cashierShiftBelongsTo(row, binding);
  // Meanwhile somebody may have started or closed it here.
  if (servedShift()?.at === heardAt) noteServedShift(data.find(isOpen) ?? null);
  const shift = servedShift()?.shift;
  if (!shift) return;
  const until = Math.max(shift.start_time, await unsentSince());
  const span = `operator_id=${binding.userId}&start_time=${shift.start_time}${until < Infinity ? `&end_time=${until}` : ''}`;
  const summary = await api<ReplyTo<'GET /api/register-shift-summary'>>(
    `/api/register-shift-summary?${of}&${span}`,
    options,
  );
  const end_time = until < Infinity ? until : summary.data.end_time || Math.floor(trustedClockNow());
  if (sameOwner()) keepSummary(shift, { ...summary.data, end_time });
}

/**
 * When the first change was made that is still on its way, perhaps at this very moment: they go out in their order, and the service
 * has what was done before. What it has refused doesn't count there, nor here, and what stays behind that may wait for hours.
 */
export function unsentSince(): Promise<number> {
  return queueMutationSave(async () => {
    const held = new HeldBack();
    for (const order of await offlineQueuedOrders()) if (order.refused !== undefined) held.addOrder(order);
    const isOnItsWay = (change: StoredMutation) => {
      const staysBehind = change.refused !== undefined || held.holds(change);
      if (staysBehind) held.add(change);
      return !staysBehind;
    };
    return (await offlineQueuedMutations()).find(isOnItsWay)?.capturedAt ?? Infinity;
  });
}

function keepsNotes(): boolean {
  return offlineBridgeAvailable() && !state.offlineMode.active && !localFirstEnabled();
}

function keep(shift: RegisterShift | null): void {
  if (!keepsNotes()) return;
  const served: ServedShift = { shift, at: Date.now() };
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
  const offlineViews = { ...views, registerShifts: shift ? [shift, ...ended] : ended };
  return { ...data, offlineViews, orders: shift ? withBillsSince(shift, data.orders) : data.orders };
}

/** While the service can't tell of the shift, it is still counted with the bills of the copy before. */
function withBillsSince({ start_time, summary }: RegisterShift, orders: Order[]): Order[] {
  const { snapshot } = state.offlineMode;
  if (!belongsHere(snapshot)) return orders;
  const since = summary?.end_time ?? start_time;
  const isMissing = (bill: Order) =>
    // What was sold without the network has another number at the service.
    !!bill.payments?.length && Number(closedTime(bill)) >= since && !orders.some(other => isSameBill(other, bill));
  return [...orders, ...snapshot.posData.orders.filter(isMissing)];
}
