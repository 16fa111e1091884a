/*
 * Turns one attendance record into buttons for its photos, and opens the photo that a pressed
 * button stands for. The buttons carry id, action, name, notes and address in their data
 * attributes, so the dialog is built from the element alone and the record is not looked up again.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { AttendanceRecord } from '../../../shared/records';
import { modal } from '../../../shell/dialogs/dialogs';
import { tr } from '../../../shell/texts/language';
import { ACTION_LABELS, type AttendanceAction } from './attendance-day';

/** Buttons for the pictures that were taken when somebody came and went. */
export function attendanceEvidenceButtons(row: AttendanceRecord): Markup {
  const button = (action: AttendanceAction, label: string, notes?: string | null, address?: string | null) =>
    html`<button type="button" class="button" data-attendance-photo data-attendance-id="${row.attendance_id}" data-attendance-photo-action="${action}" data-attendance-employee="${row.employee_name}" data-attendance-notes="${notes}" data-attendance-address="${address}">${tr(label)}</button>`;
  // A photo that is not available leaves a falsy entry, which the filter drops: a record with only
  // a check-in photo gives one button.
  const buttons = [
    row.check_in_photo_available && button('check-in', 'Check-in photo', row.check_in_notes, row.check_in_address),
    row.check_out_photo_available && button('check-out', 'Check-out photo', row.check_out_notes, row.check_out_address),
  ].filter(Boolean) as Markup[];
  return buttons.length ? html`<div class="attendance-evidence">${raw(buttons)}</div>` : html`—`;
}

/** Shows the picture that a button is for, with what was written about it. */
export function viewAttendanceEvidence({ dataset }: HTMLElement): void {
  const action = dataset['attendancePhotoAction'] as AttendanceAction;
  const { attendanceId, attendanceEmployee, attendanceNotes, attendanceAddress } = dataset;
  // Data attributes are text, so the id becomes a number again for the image's path. Empty notes
  // fall back to a translated sentence, and `data-no-translate` is set only where the text comes
  // from the record.
  modal({
    title: `${tr('Attendance')} · ${attendanceEmployee}`,
    subtitle: tr(ACTION_LABELS[action]),
    body: html`<div class="attendance-photo">
      <img src="/api/attendance/${Number(attendanceId)}/photo/${action}" alt="${tr('Attendance photo')}">
      <dl>
        <dt>${tr('Notes')}</dt>
        <dd${raw(!!attendanceNotes && html` data-no-translate`)}>${attendanceNotes || tr('No notes recorded.')}</dd>
        ${raw(!!attendanceAddress && html`<dt>${tr('Recorded address')}</dt><dd data-no-translate>${attendanceAddress}</dd>`)}
      </dl>
    </div>`,
  });
}
