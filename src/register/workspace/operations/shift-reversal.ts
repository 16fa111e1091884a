/*
 * Lets an operator undo the closing of their own register shift. A check against the painted
 * shifts decides whether the history view gets a button carrying the shift's id; given such an id,
 * a dialog asks for a reason and posts the reversal. Both halves read the shared `main` context,
 * so it has to be connected first. After a successful save, a toast appears and the screen is
 * refreshed.
 */
import { html, nodesOf } from '../../../shared/page/html';
import type { RegisterShift } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { fieldIn, textArea } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { actionButton, refreshAfterChange } from './operation-parts';
import { main } from './operations-context';
import { isShiftOpen } from './shift-close';
import type { PaintedView } from './view-additions';

/** Offers to take back a close, where the shift on the screen may be reopened. */
export function offerReversal({ shifts = [] }: Pick<PaintedView, 'shifts'>): void {
  const { state, can } = main;
  if (!can('shift_reversal', 'update') || state.cashierShiftView !== 'history') return;
  // Both ids are compared as text, so a selected id of "12" still finds shift 12. With nothing
  // selected or no match, no button is drawn.
  const shift = shifts.find(({ id }) => String(id) === String(state.cashierSelectedShiftId));
  if (!shift || !isReversible(shift)) return;
  const button = actionButton('shift-reverse', 'Reverse closing', html`data-shift-id="${shift.id}"`);
  // Appends without looking for an earlier button, so it counts on freshly painted actions. Where
  // the actions aren't on the page, nothing happens.
  document.querySelector('.cashier-shift-history-actions')?.append(nodesOf(button));
}

/**
 * Four conditions must hold together: the shift has ended, wasn't a handover, has no following
 * shift, and belongs to the signed-in user. The 24 hours that the dialog mentions aren't tested
 * here.
 */
function isReversible({ end_time, record_type, next_shift_id, operator_id }: RegisterShift): boolean {
  const isOwn = sameId(operator_id, main.state.boot?.user.id);
  return !!end_time && record_type !== 'handover' && !next_shift_id && isOwn;
}

export function reverseShift(id: number): void {
  const { tr } = main;
  const reason = textArea({
    name: 'reason',
    label: tr('Reason'),
    required: true,
    more: html`rows="3" minlength="3" maxlength="300"`,
  });
  formDialog(main, {
    id: 'pos-shift-reverse',
    title: tr('Reverse shift closing'),
    subtitle: tr(
      'Reopens your latest shift within 24 hours. It is blocked after a subsequent shift. The original closing report stays in the audit history.',
    ),
    body: reason,
    submit: tr('Reopen shift'),
    // What was set by a script is never too short for the browser.
    check: form =>
      fieldIn(form, 'reason').value.trim().length < 3
        ? { field: 'reason', message: tr('Write at least 3 characters.') }
        : null,
    save: form =>
      main.sendChange(`/api/register-shifts/${id}/reverse`, {
        method: 'POST',
        body: JSON.stringify({
          reason: fieldIn(form, 'reason').value,
        } satisfies SentTo<'POST /api/register-shifts/{id}/reverse'>),
        // It may be a colleague's: then the person has to look.
        arrived: async () => ((await isShiftOpen(id)) ? {} : undefined),
      }),
    // The toast doesn't wait for the refresh, which is started and left to run.
    saved: () => {
      main.toast(tr('Shift reopened; previous closing preserved.'));
      void refreshAfterChange();
    },
  });
}
