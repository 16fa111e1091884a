/*
 * Draws one day's attendance records of the open store as a table, under a date field that picks
 * the day. The chosen day lives in the shared state: a change of the field stores it there and
 * runs the whole render again, which fetches and draws anew. Handlers for the date field and the
 * evidence buttons are bound last, since both exist only once the markup has been drawn.
 */
import { draw, html, raw } from '../../../shared/page/html';
import type { AttendanceRecord } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { tableMarkup } from '../../../shared/screen/data-table';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { dateTime, storeDateKey } from '../../../shell/texts/store-time';
import { framework, offline, workspace } from '../../../subsystems';

/** Who came to work on a day, and when they went. */
export async function renderBackofficeAttendance(): Promise<void> {
  // An empty string counts as no choice, so clearing the date field leads back to the store's
  // current day.
  const date = state.backofficeAttendanceDate || storeDateKey(offline.trustedClockNow());
  // Noted before the request, so that a reply arriving when this page is no longer the one on
  // screen is dropped instead of drawn over another.
  const isHere = notePage();
  const query = new URLSearchParams({ store_id: String(state.storeId), date });
  const { data } = await api<ReplyTo<'GET /api/attendance/history'>>(`/api/attendance/history?${query}`);
  if (!isHere()) return;
  const time = (value: AttendanceRecord['check_in_time']) => html`${value ? dateTime(value) : '—'}`;
  const table = tableMarkup(data, {
    tr,
    id: ({ attendance_id }) => attendance_id,
    empty: html`<p class="quiet">${tr('No records')}</p>`,
    columns: [
      {
        title: tr('Employee name'),
        cell: ({ employee_name }) => html`<strong>${employee_name}</strong>`,
        isName: true,
      },
      { title: tr('Date'), cell: ({ shift_date }) => html`${shift_date}` },
      { title: tr('Check in'), cell: ({ check_in_time }) => time(check_in_time) },
      { title: tr('Check out'), cell: ({ check_out_time }) => time(check_out_time) },
      {
        title: tr('Notes'),
        // Both notes share one cell: "late" and "sick" give "late · sick", a single note stands
        // without the dot, and none at all gives a dash.
        cell: ({ check_in_notes, check_out_notes }) =>
          html`${[check_in_notes, check_out_notes].filter(Boolean).join(' · ') || '—'}`,
        isName: true,
      },
      { title: tr('Evidence'), cell: row => workspace.attendanceEvidenceButtons(row) },
    ],
  });
  const host = $('#main-content')!;
  const head = framework.pageHead(
    tr('Employees'),
    tr('Attendance history'),
    tr('Review employee check-in and check-out records.'),
  );
  draw(
    host,
    html`${raw(head)}<section class="card list-card">
      <header class="list-filters"><h2>${tr('Attendance')}</h2><label class="field"><span class="unseen">${tr('Date')}</span><input type="date" data-attendance-date aria-label="${tr('Date')}" value="${date}"></label></header>
      ${raw(table)}</section>`,
  );
  // Nothing awaits the render started here, so its failure has to be caught on the spot to reach
  // the user as a toast.
  $('[data-attendance-date]', host)!.addEventListener('change', ({ target }) => {
    state.backofficeAttendanceDate = (target as HTMLInputElement).value;
    renderBackofficeAttendance().catch((failure: Error) => toast(failure.message, 'error'));
  });
  for (const button of $$('[data-attendance-photo]', host))
    button.addEventListener('click', () => workspace.viewAttendanceEvidence(button));
}
