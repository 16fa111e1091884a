import { closedTime } from '../../shared/bills';
import type { Order, PosData, RegisterShift, ShiftSummary } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { localFirstEnabled, offlineBridgeAvailable } from '../device-support';
import { trustedClockNow } from '../trusted-clock';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';
import { belongsHere } from './snapshot-document';

/*
 * The person's open shift as the service told of it last, over a restart too: a copy of the outlet is made only now and
 * then, and without the network nobody could close a shift that it lacks.
 */

const GIVE_UP_AFTER_MS = 8000;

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

/** Takes what the service says that it has come to, unless it was closed meanwhile. */
export async function noteShiftSummary({ id }: RegisterShift, summary: ShiftSummary): Promise<void> {
  if (!keepsNotes()) return;
  // Payments carry the service's time.
  const end_time = summary.end_time || Math.floor(trustedClockNow());
  const known = await withUnsent({ ...summary, end_time });
  const shift = servedShift()?.shift;
  if (shift?.id === id) keep({ ...shift, summary: known });
}

/** A new copy lacks most of the bills that were paid before it: what the shift has come to by then goes with it. */
export async function renewShiftSummary(): Promise<void> {
  const shift = servedShift()?.shift;
  if (!shift || !keepsNotes()) return;
  const { storeId, userId } = offlineSnapshotBinding();
  const url = `/api/register-shift-summary?store_id=${storeId}&operator_id=${userId}&start_time=${shift.start_time}`;
  const options = { backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS };
  await noteShiftSummary(shift, (await api<ReplyTo<'GET /api/register-shift-summary'>>(url, options)).data);
}

/** With the moments of what was done here in that time and the service lacks: it waits, or was refused. */
export async function withUnsent(summary: ShiftSummary): Promise<ShiftSummary> {
  const { start_time, end_time } = summary;
  const queued = [...(await offlineQueuedOrders()), ...(await offlineQueuedMutations())];
  const times = new Set(queued.map(({ capturedAt }) => capturedAt));
  return { ...summary, unsent: [...times].filter(time => time >= start_time && time < end_time) };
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
  const { registerShifts = [] } = views;
  const shift = served.shift && withNewestSummary(served.shift, registerShifts);
  const ended = registerShifts.filter(({ id, end_time }) => end_time && id !== shift?.id);
  const offlineViews = { ...views, registerShifts: shift ? [shift, ...ended] : ended };
  return { ...data, offlineViews, orders: shift ? withBillsSince(shift, data.orders) : data.orders };
}

/** Where the service couldn't tell of the shift for a while, it is still counted with the bills of the copies before. */
function withBillsSince({ start_time, summary }: RegisterShift, orders: Order[]): Order[] {
  const { snapshot } = state.offlineMode;
  const since = summary?.end_time ?? start_time;
  const known = new Set(orders.map(({ id }) => id));
  const isMissing = (bill: Order) =>
    !known.has(bill.id) && !!bill.payments?.length && Number(closedTime(bill)) >= since;
  return belongsHere(snapshot) ? [...orders, ...snapshot.posData.orders.filter(isMissing)] : orders;
}

/** The copy may have been made with a newer one than the register has heard of. */
function withNewestSummary(shift: RegisterShift, saved: RegisterShift[]): RegisterShift {
  const summary = saved.find(({ id }) => id === shift.id)?.summary;
  return summary && !(Number(shift.summary?.end_time) >= summary.end_time) ? { ...shift, summary } : shift;
}
