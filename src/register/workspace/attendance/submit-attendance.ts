/*
 * Takes a pressed attendance button through PIN, picture and position to a single request, and
 * tells how it ended. Each step can end the attempt, and after the picture, the position and the
 * reply it goes on only if the same person is still signed in. When no answer comes, the day is
 * read to see whether the action arrived before a failure is told. Notes of failed tries outlive
 * the call, so the next try can offer them again.
 */
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
import { toast } from '../../../shell/dialogs/notices';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { dropCachedReads } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { reports } from '../../../subsystems';
import { cacheKeys } from '../../data/cache-keys';
import { renderPOS } from '../../views/render-pos';
import { type AttendanceCapture, attendanceCapture } from './attendance-capture';
import { type AttendanceAction, readDay } from './attendance-day';
import { requestAttendancePin } from './attendance-pin';

const POSITION_MS = 15_000;
/**
 * Told in place of the service's own message when its reply was lost but the day shows the action.
 */
const DONE = { 'check-in': 'Checked in successfully.', 'check-out': 'Checked out successfully.' } as const;

interface Attempt {
  action: AttendanceAction;
  shiftId: number;
  employeeId: number;
  /** Of a colleague. */
  pin: string | null;
}

/** Notes of tries that came to nothing, such as one with a wrong PIN or without a position. */
const unsentNotes = new Map<string, string>();

/** Records that somebody comes or goes: a colleague's PIN, a picture, the position, and then the service decides. */
export async function submitAttendance(button: HTMLButtonElement): Promise<void> {
  const { user } = state.boot!;
  const { attendanceAction, shiftId, attendanceEmployeeId, attendanceEmployeeName } = button.dataset;
  const action = attendanceAction as AttendanceAction;
  // Buttons on one's own card carry no employee id. `Number(undefined)` is NaN, so the signed-in
  // person is taken.
  const employeeId = Number(attendanceEmployeeId) || user.id;
  const name = attendanceEmployeeName || user.name;
  const isColleague = employeeId !== user.id;
  const sameOwner = noteOwner();

  const pin = isColleague ? await requestAttendancePin(name, action) : null;
  if (isColleague && !pin) return;
  // For example `check-in,31,6`, so a note comes back only for the same action, shift and person.
  const key = [action, shiftId, employeeId].join();
  const capture = await attendanceCapture(name, action, unsentNotes.get(key));
  if (!capture || !sameOwner()) return;
  // Kept before the steps that can fail, and removed once the sending has succeeded, even if
  // somebody else has signed in by then.
  unsentNotes.set(key, capture.notes);
  if (!navigator.geolocation) {
    toast(tr('GPS location is not available on this device.'), 'error');
    return;
  }

  // The button's text changes twice while this runs, so the label is kept for putting back after a
  // failure.
  const label = button.textContent;
  const attempt = { action, shiftId: Number(shiftId), employeeId, pin };
  // Disabled for the whole attempt, so a second press cannot send the same action twice.
  button.disabled = true;
  try {
    button.textContent = tr('Requesting GPS…');
    const { coords } = await position();
    if (!sameOwner()) return;
    button.textContent = tr('Verifying distance…');
    const message = await send(attempt, capture, coords);
    unsentNotes.delete(key);
    if (!sameOwner()) return;
    toast(tr(message));
    await redraw();
  } catch (failure) {
    if (!sameOwner()) return;
    toast(tr(reasonOf(failure as Error)), 'error');
    button.disabled = false;
    button.textContent = label;
    // What was drawn before may no longer hold.
    if (!isRefusal(failure)) await redraw();
  }
}

function position(): Promise<GeolocationPosition> {
  // `maximumAge` of zero rules out a cached position, so the distance is judged by where the
  // device is now.
  const options = { enableHighAccuracy: true, timeout: POSITION_MS, maximumAge: 0 };
  return new Promise((found, failed) => navigator.geolocation.getCurrentPosition(found, failed, options));
}

/** Answers what the service says of it. It goes out at once or not at all: neither picture nor position is kept. */
async function send(attempt: Attempt, { photo, notes }: AttendanceCapture, coords: GeolocationCoordinates) {
  const { action, shiftId, employeeId, pin } = attempt;
  const body = new FormData();
  body.append('photo', photo, 'attendance.jpg');
  // Spreading null adds nothing, so one's own attendance goes out without a `pin` field at all.
  const fields = { notes, shift_id: shiftId, store_id: state.storeId, employee_id: employeeId, ...(pin && { pin }) };
  const { latitude, longitude, accuracy } = coords;
  for (const [name, value] of Object.entries({ ...fields, latitude, longitude, accuracy }))
    body.append(name, String(value));
  try {
    const options = { method: 'POST', body, noLiveWriteQueue: true };
    return (await api<ReplyTo<'POST /api/attendance/{action}'>>(`/api/attendance/${action}`, options)).message;
  } catch (failure) {
    // A refusal is an answer and stands. Anything else leaves open whether the request arrived, so
    // the day is asked; if it did not, the first failure is the one passed on.
    if (!isRefusal(failure) && (await hasArrived(attempt))) return DONE[action];
    throw failure;
  }
}

/** Without an answer, the day itself tells. */
async function hasArrived({ action, shiftId, employeeId }: Attempt): Promise<boolean> {
  const person = employeeId === state.boot?.user.id ? null : employeeId;
  const options = { backgroundRead: true, offlineReplay: true, cache: 'no-store' } as const;
  // A reading that fails as well counts as not arrived, so success is never claimed without proof.
  const day = await readDay(person, options).catch(() => null);
  const shift = day?.shifts.find(({ id }) => id === shiftId);
  return !!(action === 'check-in' ? shift?.check_in_time : shift?.check_out_time);
}

/** A position failure has a number for its code, and words for developers. */
function reasonOf(failure: Error & { code?: unknown }): string {
  // The browser's position errors have numeric codes, while a refusal with a code such as
  // `TOO_FAR` keeps its own message. A failure without words is put down to the position too.
  const isPosition = typeof failure.code === 'number' || !failure.message;
  return isPosition ? 'Location permission was denied or timed out.' : failure.message;
}

async function redraw(): Promise<void> {
  // The cached day dates from before the action, so it is dropped before the page is drawn.
  dropCachedReads(cacheKeys.attendance());
  try {
    // Somebody may have gone on to another page.
    if (state.route === 'pos') await renderPOS(true);
    else if (state.route === 'dashboard') await reports.renderDashboard(true);
  } catch (failure) {
    // Told here and not thrown: the caller would otherwise take a failed drawing for a failed
    // check-in and enable the button again.
    toast((failure as Error).message, 'error');
  }
}
