/*
 * Builds the attendance markup for two uses: a card with one's own shifts, and the actions open to
 * a chosen person. Both start from an `AttendanceDay` and let `isOpen` and `isNext` decide what is
 * due, so an open shift calls for a check-out and one planned for today for a check-in. The second
 * also weighs the PIN and the offline mode. No clicks are handled here: the buttons carry action
 * and shift id as data attributes, which `submitAttendance` reads.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { AttendanceDay, AttendanceShift } from '../../../shared/records';
import { formatDay } from '../../../shared/time/wall-clock';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import { ACTION_LABELS, type AttendanceAction, isNext, isOpen } from './attendance-day';

/** The signed-in person's shifts of today, each with the button that is due. */
export function attendancePanel(attendance: AttendanceDay | null): Markup {
  if (!attendance) return html``;
  const { store, current_date } = attendance;
  return html`<section class="attendance-card">
    <header>
      <div><h3>${tr('My attendance')}</h3><p class="quiet"><span data-no-translate>${store.name}</span> · ${formatDay(current_date)}</p></div>
      <span class="badge accent">GPS</span>
    </header>
    ${raw(ownShifts(attendance))}
  </section>`;
}

/**
 * The store's setting is looked at before the shifts, so a store with attendance off gets the
 * notice even when shifts are planned.
 */
function ownShifts({ store, shifts, current_date }: AttendanceDay): Markup {
  const radius = number(store.attendance_radius_m);
  if (!store.attendance_enabled)
    return notice(
      tr('Optional feature'),
      'Attendance is off for this store',
      'A store administrator can enable GPS check-in from the store settings.',
    );
  if (!shifts.length)
    return notice(
      tr(`Within ${radius} m`),
      'No shift scheduled today',
      'Your check-in button appears here when you have a shift at this store.',
    );
  return html`${raw(shifts.map(shift => shiftRow(shift, current_date, radius)))}
    <p class="quiet">${tr('A current camera photo is required for every employee at check-in and check-out. GPS is requested only when the employee confirms.')}</p>`;
}

function notice(eyebrow: string, title: string, copy: string): Markup {
  return html`<p class="eyebrow">${eyebrow}</p><strong>${tr(title)}</strong><p class="quiet">${tr(copy)}</p>`;
}

function shiftRow(shift: AttendanceShift, today: string, radius: string): Markup {
  const { check_out_time, check_in_distance_m, check_out_distance_m, start_time, end_time } = shift;
  // `isOpen` needs a check-in without a check-out, so a shift with both times gets the tick, and
  // one with neither gets the clock, whatever its status says.
  const mark = isOpen(shift) ? '●' : check_out_time ? '✓' : '◷';
  // The distance belongs to the latest action: with 12 m at check-in and 18 m at check-out, an
  // open shift shows 12 and a finished one 18.
  const distance = check_out_time ? check_out_distance_m : check_in_distance_m;
  // The loose comparison catches null and undefined but not zero, so somebody measured at 0 m
  // still gets a distance and not the radius.
  const place = distance == null ? `GPS radius: ${radius} m` : `${number(distance)} m from store at last action`;
  return html`<div class="attendance-shift">
    <div>
      <strong><span class="${isOpen(shift) && 'present'}" aria-hidden="true">${mark}</span> ${start_time}–${end_time}</strong>
      <small>${timing(shift)}</small>
      <small>${tr(place)}</small>
    </div>
    ${raw(dueAction(shift, today))}
  </div>`;
}

/**
 * The check-out is tested first because a finished shift normally has a check-in time as well and
 * would otherwise read as still open.
 */
function timing({ check_in_time, check_out_time, start_time, end_time }: AttendanceShift): string {
  if (check_out_time) return `${dateTime(check_in_time)} – ${dateTime(check_out_time)}`;
  return check_in_time ? tr(`Checked in ${dateTime(check_in_time)}`) : `${start_time}–${end_time}`;
}

function dueAction(shift: AttendanceShift, today: string): Markup {
  // Neither open nor next gives false, and the status badge takes the button's place. On 20 May a
  // shift planned for 21 May ends up there.
  const action = isOpen(shift) ? 'check-out' : isNext(shift, today) && 'check-in';
  if (!action) return framework.statusBadge(shift.status);
  return html`<button type="button" class="button${action === 'check-in' && ' primary'}" data-attendance-action="${action}" data-shift-id="${shift.id}">${tr(ACTION_LABELS[action])}</button>`;
}

/** What the chosen person can do now, and what it takes. */
export function cashierAttendanceActions(attendance: AttendanceDay | null): Markup {
  if (!attendance) return html`<p class="note">${tr('Attendance is unavailable for this account.')}</p>`;
  const { shifts, current_date } = attendance;
  // `isOpen` does not look at the date, so any open shift in the list can be checked out, while
  // `isNext` insists on the current date.
  const open = shifts.find(isOpen);
  const next = shifts.find(shift => isNext(shift, current_date));
  const employee = employeeOf(attendance);
  const mayAct = isEnabled(attendance) && hasPinReady(employee);
  // Both buttons are drawn each time, and the one that is not due is disabled. `shift` is
  // undefined only when `isDue` is false, so a button without a shift id cannot be pressed.
  const button = (action: AttendanceAction, shift: AttendanceShift | undefined, isDue: boolean) =>
    html`<button type="button" class="button${isDue && ' primary'}" data-attendance-action="${action}" data-shift-id="${shift?.id}" data-attendance-employee-id="${employee.id}" data-attendance-employee-name="${employee.name}"${!(mayAct && isDue) && ' disabled'}>${tr(ACTION_LABELS[action])}</button>`;
  // An open shift holds back the next check-in: with shift 30 open and shift 31 scheduled, only
  // the check-out of 30 is usable.
  return html`<div class="attendance-actions">
    <p class="quiet">${formatDay(current_date)}</p>
    <p>${guidance(attendance, employee)}</p>
    <div>${raw(button('check-in', next, !!next && !open))}${raw(button('check-out', open, !!open))}</div>
  </div>`;
}

type Employee = AttendanceDay['employees'][number];

/**
 * Somebody who is not in the list gets a general name and counts as having a PIN, so the buttons
 * are not held back for want of one.
 */
function employeeOf({ employees, employee_id }: AttendanceDay): Employee {
  const known = employees.find(({ id }) => id === employee_id);
  return known ?? { id: employee_id, name: tr('Employee'), has_pos_pin: true };
}

const isSelf = ({ id }: Employee): boolean => id === state.boot?.user.id;
/**
 * One's own attendance asks for no PIN, so a missing one matters for colleagues only.
 */
const hasPinReady = (employee: Employee): boolean => isSelf(employee) || !!employee.has_pos_pin;
/**
 * Offline mode switches the actions off whatever the store has set.
 */
const isEnabled = ({ store }: AttendanceDay): boolean => !!store.attendance_enabled && !state.offlineMode.active;

/**
 * The first reason that applies is the one told. Offline has to come before `isEnabled`, which is
 * false then as well and would put the blame on the store's setting.
 */
function guidance(attendance: AttendanceDay, employee: Employee): string {
  if (state.offlineMode.active)
    return tr('Reconnect to record attendance. Saved attendance remains available for reference.');
  if (!isEnabled(attendance)) return tr('Attendance is off for this store');
  if (!attendance.shifts.length) return tr('No shift scheduled today');
  if (!hasPinReady(employee))
    return tr('This employee has no POS PIN. Ask a manager to set one in Backoffice → Employees.');
  if (isSelf(employee)) return tr('A camera photo and GPS verification are required when you record attendance.');
  const { name } = employee;
  // The name does not stand at the same place in every language, so each has its whole sentence.
  return languageText({
    en: `Enter ${name}'s POS PIN, then take a camera photo and verify GPS.`,
    id: `Masukkan PIN POS ${name}, lalu ambil foto kamera dan verifikasi GPS.`,
    'zh-CN': `输入 ${name} 的 POS PIN，然后拍照并验证 GPS。`,
    ko: `${name}의 POS PIN을 입력한 다음 사진을 촬영하고 GPS를 확인하세요.`,
    ja: `${name} のPOS PINを入力し、写真を撮影してGPSを確認してください。`,
  });
}
