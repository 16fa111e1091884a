/*
 * Opens a dialog with a session's start, end and a required reason, and hands the corrected values
 * to the caller's `save`. The times are read through one helper for both the check and the
 * request, so what was checked is what is sent. Afterwards the caller's `saved` brings the screen
 * up to date.
 */
import { html, raw } from '../../../shared/page/html';
import type { TimedSession } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { fieldIn, textArea, textField } from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { tellFailure } from './operation-parts';
import { main } from './operations-context';

/** The device's own time zone. */
const HERE = '';

/** Corrects a session's times, for a reason that is kept. */
export function correctSession(
  { started_time, ended_time }: TimedSession,
  save: (change: SentTo<'POST /api/orders/{id}/timed-items/{line}'>) => Promise<void>,
  saved: () => Promise<void>,
): void {
  const { tr, storeDateTimeInput } = main;
  // Writes the time with the same zone constant that `timeIn` reads it with. If the two differed,
  // an untouched field would come back as another moment.
  const time = (name: string, label: string, value: number | null | undefined) =>
    textField({ name, label: tr(label), value: storeDateTimeInput(value, HERE), required: true }, 'datetime-local');
  const reason = textArea({
    name: 'reason',
    label: tr('Reason'),
    required: true,
    more: html`minlength="3" maxlength="300"`,
  });
  formDialog(main, {
    id: 'timed-correction',
    title: tr('Correct session times'),
    subtitle: tr('Times use this device’s timezone. The original values remain in the audit history.'),
    body: html`<div class="timed-times">${raw(time('started_time', 'Start', started_time))}${raw(time('ended_time', 'End', ended_time))}</div>${raw(reason)}`,
    submit: tr('Save corrected times'),
    check: complaint,
    // Both times are sent, even if one was left alone. The reason is trimmed, as in the check.
    save: form =>
      save({
        action: 'correct',
        started_time: timeIn(form, 'started_time'),
        ended_time: timeIn(form, 'ended_time'),
        reason: fieldIn(form, 'reason').value.trim(),
      }),
    // The correction is already stored by now. Nobody awaits this promise, so its failure is
    // caught and told here.
    saved: () => void saved().catch(tellFailure),
  });
}

function timeIn(form: HTMLFormElement, name: string): number | null {
  return main.epochFromStoreDateTime(fieldIn(form, name).value, HERE);
}

function complaint(form: HTMLFormElement): Complaint | null {
  const { tr } = main;
  const [started, ended] = [timeIn(form, 'started_time'), timeIn(form, 'ended_time')];
  // An end equal to the start is refused too. The comparison waits until both times can be read.
  if (started && ended && ended <= started)
    return { field: 'ended_time', message: tr('The end must be after the start.') };
  // What was set by a script is never too short for the browser.
  if (fieldIn(form, 'reason').value.trim().length < 3)
    return { field: 'reason', message: tr('Write at least 3 characters.') };
  return null;
}
