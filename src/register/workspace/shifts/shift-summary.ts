/*
 * Finds the summary of a shift by the cheapest way that gives full figures. A handover is read
 * whole by its id, and an ended shift with a complete saved summary needs no request. Otherwise
 * the figures are asked for and cached, and those counted on the device may be replaced by the
 * service's when nothing waits to be sent. Whatever comes out has to be of version 2 or later, and
 * the summary of one's own running shift is also noted for offline use.
 */
import { serviceIdOf } from '../../../shared/bills';
import type { HandoverSummary, RegisterShift, ShiftSummary } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';

const READ_MS = 8000;
const SERVICE_MS = 1800;
const ENDED_FRESH_MS = 30_000;

/** What a shift came to, or what was saved with a handover. */
export async function loadCashierShiftSummary(
  shift: RegisterShift,
  force = false,
  signal: AbortSignal | null = null,
): Promise<ShiftSummary & HandoverSummary> {
  // A reading that can be aborted is also marked as a background one.
  const request = { timeoutMs: READ_MS, signal, ...(signal && { backgroundRead: true }) };
  if (shift.record_type === 'handover') {
    const url = `/api/register-handovers/${shift.handover_id}`;
    const { data } = await api<ReplyTo<'GET /api/register-handovers/{id}'>>(url, request);
    // The history may list less of it, and the report shows it whole.
    Object.assign(shift, data, { id: shift.id });
    return data.summary as ShiftSummary & HandoverSummary;
  }
  const saved = savedSummary(shift);
  // Figures counted on the device, or with money collected but no payments listed, are not final
  // and go on to the steps below.
  if (saved && !saved.local_only && hasPayments(saved)) return saved;

  const sameOwner = noteOwner();
  const isCurrent = () => !signal?.aborted && sameOwner();
  const operator = Number(shift.operator_id || state.boot?.user.id);
  // Start and end are part of the key, so a shift that gets closed moves from '…:10:open' to
  // '…:10:20' and can't be shown with the totals of its running time.
  const key = `cashierShiftSummary:${state.storeId}:${operator}:${shift.start_time}:${shift.end_time || 'open'}`;
  const url = summaryAddress(shift, operator);
  const load = async () => {
    const first = saved ?? (await api<ReplyTo<'GET /api/register-shift-summary'>>(url, request)).data;
    const summary = (await fromService(shift, first, url, isCurrent)) ?? first;
    // Throwing keeps figures read for an earlier person or store from being returned, and so from
    // being cached under this key.
    if (!isCurrent()) throw new Error(tr('Refresh the Shift screen before printing this report.'));
    const listed = withPayments(summary, operator);
    // Written as a negation so that a missing version, which compares as false, is refused too.
    if (!(listed.summary_version >= 2)) throw new Error(tr('Update the server to calculate shift sales correctly.'));
    return listed;
  };
  // An ended shift changes rarely, so its summary may be reused for 30 s; for a running one that
  // time is 0.
  const summary = await cachedPosRequest(key, force, load, shift.end_time ? ENDED_FRESH_MS : 0, signal);
  // Only the own running shift is noted, as somebody else's totals don't belong to this person.
  // The caller doesn't wait for the note, and its failure doesn't spoil the summary.
  const isOwn = operator === Number(state.boot?.user.id);
  if (!shift.end_time && isOwn) offline.noteShiftSummary(shift, summary).catch(noteSilentFailure);
  return summary;
}

function savedSummary({ end_time, summary }: RegisterShift): ShiftSummary | undefined {
  return end_time && summary && summary.summary_version >= 2 ? summary : undefined;
}

/** Nothing was collected, or it is known how. */
function hasPayments({ payments, collected_total }: ShiftSummary): boolean {
  // With 500 collected and no payments it is false, as the way of paying is unknown; with 0
  // collected an empty list is complete.
  return Array.isArray(payments) && (payments.length > 0 || Number(collected_total) === 0);
}

/** The end itself belongs to the shift. */
function summaryAddress({ start_time, end_time }: RegisterShift, operator: number): string {
  const query = new URLSearchParams({
    store_id: String(state.storeId),
    operator_id: String(operator),
    start_time: String(start_time),
  });
  // The upper bound is one past the end: a shift that ended at 900 asks up to 901, so an order at
  // 900 still counts.
  if (end_time) query.set('end_time', String(Number(end_time) + 1));
  return `/api/register-shift-summary?${query}`;
}

/** The service knows more than the register's own database, as long as nothing waits here; but nobody waits long for it. */
async function fromService(
  shift: RegisterShift,
  own: ShiftSummary,
  url: string,
  isCurrent: () => boolean,
): Promise<ShiftSummary | undefined> {
  const { offlineMode } = state;
  const serviceId = serviceIdOf(shift, offlineMode.mappings?.register_shifts);
  // A function rather than a value, because it is asked again after the wait. Orders not yet sent
  // would be missing from the service's figures.
  const isReadable = () =>
    isCurrent() &&
    !offlineMode.active &&
    offlineMode.status?.networkAvailable !== false &&
    !offlineMode.syncPromise &&
    !state.posPendingWrites &&
    !offline.offlinePendingCount() &&
    !!serviceId;
  if (!offline.localFirstEnabled() || !own.local_only || !isReadable()) return undefined;

  let timer: ReturnType<typeof setTimeout> | undefined;
  const options = { offlineReplay: true, backgroundRead: true, timeoutMs: SERVICE_MS };
  // A failure turns into undefined, so the race below can't reject and the device's own figures
  // are used instead.
  const read = api<ReplyTo<'GET /api/register-shift-summary'>>(url, options).then(
    ({ data }) => data,
    () => undefined,
  );
  const summary = await Promise.race([
    read,
    new Promise<undefined>(done => {
      timer = setTimeout(() => done(undefined), SERVICE_MS);
    }),
  ]);
  clearTimeout(timer);
  // The start has to match too, since a summary of another period would be complete and still
  // wrong.
  const isBetter =
    summary && summary.start_time === shift.start_time && summary.summary_version >= 2 && hasPayments(summary);
  // Asked a second time, because an order may have been queued or the network lost during the wait
  // of up to 1.8 s.
  return isBetter && isReadable() ? summary : undefined;
}

/** Older devices only have the total of the payments. */
function withPayments(summary: ShiftSummary, operator: number): ShiftSummary {
  // Applies only to figures counted on the device that have neither a payment version nor any
  // payments. Others pass through unchanged, as they do when the report script isn't there.
  const isOld = summary.local_only && !summary.payment_summary_version && !summary.payments?.length;
  const report = isOld && globalThis.NalvoShiftReport;
  return report
    ? report.legacyPaymentSummary(summary, offline.offlineData(), Number(state.storeId), operator)
    : summary;
}
