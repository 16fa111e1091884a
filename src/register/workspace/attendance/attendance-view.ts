/*
 * Reads and draws the attendance view, and wires its controls after each painting. A changed tab,
 * person or date is written into the shared `state` and the view is rendered again from there.
 * Reads take time, so a rendering notes its number and its view beforehand and paints only while
 * it is the newest and still in view.
 */
import type { AttendanceDay, AttendanceRecord } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { noteView, noteVisit } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { storeDateKey } from '../../../shell/texts/store-time';
import { offline } from '../../../subsystems';
import { renderPOS } from '../../views/render-pos';
import { paintInFrame } from '../../views/view-painting';
import { attendanceFrame, attendanceHistory, currentAttendance } from './attendance-content';
import { ownDay, READ_MS, readDay } from './attendance-day';
import { viewAttendanceEvidence } from './attendance-evidence';
import { submitAttendance } from './submit-attendance';

type Signal = AbortSignal | null;

let attendanceRenderRequest = 0;

/** Draws who can come or go now, or who did on a day. `force` reads one's own day anew; `mayDraw` is asked after that. */
export async function renderCashierAttendance(
  force = false,
  signal: Signal = state.posNavigationController?.signal ?? null,
  mayDraw: () => boolean = () => true,
): Promise<void> {
  // Counted before the early return, so even a call that draws nothing makes the replies to
  // earlier ones outdated.
  attendanceRenderRequest += 1;
  const request = attendanceRenderRequest;
  const { boot, storeId } = state;
  if (!boot || !storeId) return;
  // These notes, and the offline mode below, have to be taken before the first wait: they describe
  // where the rendering started, for comparison afterwards.
  const [inView, sameVisit] = [noteView(signal), noteVisit(signal)];
  const wasOffline = state.offlineMode.active;
  const isNewest = () => request === attendanceRenderRequest;
  const isCurrent = () => isNewest() && inView();

  const employeeId = state.attendanceEmployeeId || boot.user.id;
  const date = state.attendanceDate || storeDateKey(offline.trustedClockNow());
  const isHistory = state.attendanceTab === 'history';
  const content = isHistory
    ? attendanceHistory(await readHistory(date, signal), date)
    : currentAttendance(await readCurrent(employeeId, force, isCurrent, signal), employeeId);
  // An overtaken rendering must not paint. It turns to `renderPOS` only if offline mode began
  // during its own reads, not if it was on from the start.
  if (!isCurrent()) {
    // The read itself may have found that there is no network.
    if (!wasOffline && state.offlineMode.active && isNewest() && sameVisit()) await renderPOS();
    return;
  }
  if (!mayDraw()) return;
  // `bind` looks up elements of the new markup, so it has to follow the painting.
  paintInFrame('attendance', attendanceFrame(isHistory ? 'history' : 'current', content), 'Attendance');
  bind(signal);
}

async function readHistory(date: string, signal: Signal): Promise<AttendanceRecord[]> {
  const url = `/api/attendance/history?store_id=${state.storeId}&date=${date}`;
  return (await api<ReplyTo<'GET /api/attendance/history'>>(url, { timeoutMs: READ_MS, signal })).data;
}

async function readCurrent(
  employeeId: number,
  force: boolean,
  isCurrent: () => boolean,
  signal: Signal,
): Promise<AttendanceDay | null> {
  // Only one's own day goes through the cache. A colleague's is requested each time, so `force`
  // changes nothing there, and a failure goes straight to the caller.
  if (employeeId !== state.boot!.user.id) return readDay(employeeId, { signal });
  return ownDay(force, signal).catch(failure => {
    // A missing network or gateway is passed on while this rendering still counts. Other failures,
    // and those of an outdated rendering, become null, meaning no day to show.
    const isAway = offline.offlineNetworkFailure(failure) || offline.posGatewayUnavailable(failure);
    if (isAway && isCurrent()) throw failure;
    return null;
  });
}

function bind(signal: Signal): void {
  const view = $('.attendance-view')!;
  // The handlers do not wait for this, so a failed reading is caught here, and told only if the
  // person is still in the same view.
  const show = async (change: Partial<typeof state>) => {
    Object.assign(state, change);
    const inView = noteView(signal);
    await renderCashierAttendance(false, signal).catch((failure: Error) => {
      if (inView()) toast(failure.message, 'error');
    });
  };
  for (const tab of $$('[data-attendance-tab]', view))
    tab.addEventListener('click', () => void show({ attendanceTab: tab.dataset['attendanceTab'] as 'current' }));
  const employee = $<HTMLSelectElement>('[data-attendance-employee-choice]', view);
  employee?.addEventListener('change', () => void show({ attendanceEmployeeId: Number(employee.value) }));
  const day = $<HTMLInputElement>('[data-attendance-date]', view);
  // A cleared date field has an empty value and is ignored, which keeps the day chosen before.
  day?.addEventListener('change', () => day.value && void show({ attendanceDate: day.value }));
  for (const button of $$<HTMLButtonElement>('[data-attendance-action]', view))
    button.addEventListener('click', () => void submitAttendance(button));
  for (const button of $$('[data-attendance-photo]', view))
    button.addEventListener('click', () => viewAttendanceEvidence(button));
}
