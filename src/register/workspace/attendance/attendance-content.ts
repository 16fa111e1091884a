/*
 * Builds the markup of the attendance screens from data handed in; nothing here reads from the
 * service or binds events. With a network, attendanceFrame puts the tabs around either the current
 * attendance or the history of a date. Without one, cashierOfflineAttendance shows both parts at
 * once from the saved data. The two histories share `table` and `times`, so their heads must keep
 * the order of the cells.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { AttendanceDay, AttendanceRecord, PosData } from '../../../shared/records';
import { formatDay } from '../../../shared/time/wall-clock';
import { state } from '../../../shell/state';
import { locale, tr } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime, dateTimeFormatter, storeDateKey } from '../../../shell/texts/store-time';
import { referenceTabs } from '../../frame/register-frame';
import { attendanceEvidenceButtons } from './attendance-evidence';
import { cashierAttendanceActions } from './attendance-panel';

const TABS = [
  ['current', 'Attendance'],
  ['history', 'Attendance history'],
] as const;

/**
 * Expects finished markup: `raw` puts the content in as it stands.
 */
export function attendanceFrame(tab: 'current' | 'history', content: Markup): Markup {
  return html`<div class="attendance-view">${raw(referenceTabs(TABS, tab, 'data-attendance-tab'))}${raw(content)}</div>`;
}

/** Who it is about, the outlet's time, and what they can do now. */
export function currentAttendance(attendance: AttendanceDay | null, chosen: number): Markup {
  const { id, name } = state.boot!.user;
  // Without a day, or with no employees in it, the choice holds just the user who is signed in.
  const people = attendance?.employees.length ? attendance.employees : [{ id, name }];
  // If `chosen` is none of these people, no option is marked and the browser shows the first.
  const options = people.map(
    person => html`<option value="${person.id}"${person.id === chosen && ' selected'}>${person.name}</option>`,
  );
  return html`<section class="card attendance-now">
    <div>
      <label class="labelled-field"><span>${tr('Employee')}</span>
        <span class="field"><select data-attendance-employee-choice aria-label="${tr('Employee')}" data-no-translate>${raw(options)}</select></span>
      </label>
      <p id="attendance-live-clock">${dateTime(Date.now())}</p>
    </div>
    ${raw(cashierAttendanceActions(attendance))}
  </section>`;
}

/**
 * Shows the rows as they come and doesn't filter them: `date` merely fills the field, so the
 * caller has to pass rows that belong to it.
 */
export function attendanceHistory(rows: readonly AttendanceRecord[], date: string): Markup {
  // Seven heads for the seven cells of historyRow, three of which come from `times`.
  const heads = ['Employee name', 'Role', 'Day', 'Date', 'Check in', 'Check out', 'Evidence'];
  return html`<section class="card attendance-history">
    <header class="card-head">
      <h2>${tr('Attendance history')}</h2>
      <label class="field"><input type="date" data-attendance-date value="${date}" aria-label="${tr('Attendance date')}"></label>
    </header>
    ${raw(table(heads, rows.map(historyRow), 'No attendance records for this date.'))}
  </section>`;
}

function historyRow(row: AttendanceRecord): Markup {
  // Noon, in the device's time, keeps the weekday right when the formatter uses a zone some hours
  // away: 2026-05-20 stays a Wednesday. The bare date would be read as midnight UTC, which is
  // still the day before in zones west of it.
  const day = dateTimeFormatter({ weekday: 'long' }, locale()).format(new Date(`${row.shift_date}T12:00`));
  return html`<tr>
    <td data-no-translate>${row.employee_name}</td>
    <td>${titleCase(row.role)}</td>
    <td>${day}</td>
    ${raw(times(row))}
    <td>${raw(attendanceEvidenceButtons(row))}</td>
  </tr>`;
}

/**
 * Three cells in a fixed order, date, check in, check out; both tables name their heads to match.
 */
function times({ shift_date, check_in_time, check_out_time }: AttendanceRecord): Markup {
  return html`<td>${formatDay(shift_date)}</td><td>${dateTime(check_in_time)}</td><td>${dateTime(check_out_time)}</td>`;
}

/**
 * Heads and the empty text come untranslated and are translated here, whereas the rows are put in
 * as they are.
 */
function table(heads: readonly string[], rows: Markup[], none: string): Markup {
  // With no rows, one cell spans the full width, seven columns online and four in the saved
  // history.
  const body = rows.length ? rows : html`<tr><td colspan="${heads.length}" class="quiet">${tr(none)}</td></tr>`;
  return html`<div class="table-scroll"><table>
    <thead><tr>${raw(heads.map(head => html`<th>${tr(head)}</th>`))}</tr></thead>
    <tbody>${raw(body)}</tbody>
  </table></div>`;
}

/** What the register has kept of it, to look at until there is a network again. */
export function cashierOfflineAttendance({ attendance, offlineViews }: PosData): Markup {
  const day = attendance as AttendanceDay | null;
  // Nothing saved gives an empty list, and so the table's own message instead of an error.
  const saved = (offlineViews?.attendanceHistory ?? []) as AttendanceRecord[];
  // Role, weekday and evidence are left out here, which makes four cells: the name and the three
  // of `times`.
  const rows = saved.map(row => html`<tr><td data-no-translate>${row.employee_name}</td>${raw(times(row))}</tr>`);
  const heads = ['Employee name', 'Date', 'Check in', 'Check out'];
  // Draws its own outer element instead of using attendanceFrame, as there are no tabs to change
  // between. If the saved day is absent, the outlet's present date stands in its place.
  return html`<div class="attendance-view">
    <section class="card attendance-now">
      <div><h2>${tr('Attendance')}</h2><p class="quiet">${formatDay(day?.current_date ?? storeDateKey())}</p></div>
      ${raw(cashierAttendanceActions(day))}
    </section>
    <section class="card attendance-history">
      <header class="card-head"><h2>${tr('Saved attendance history')}</h2></header>
      ${raw(table(heads, rows, 'No saved attendance history.'))}
    </section>
  </div>`;
}
