import { type FormField, namedComplaint } from '../../shared/screen/field-complaint';
import { toast } from '../dialogs/notices';
import { $$ } from '../dom';
import { tr } from '../texts/language';

/** A form complains about each of its fields at once; one thing at a time is enough. */
let hasComplained = false;

/** The browser itself would speak the device's language, not the cashier's. */
export function complainAboutField(event: Event): void {
  event.preventDefault();
  const field = event.target as FormField;
  // The form itself says at the field what is wrong with it.
  if (hasComplained || field.form?.hasAttribute('data-tells-faults')) return;
  hasComplained = true;
  setTimeout(() => {
    hasComplained = false;
  });
  field.focus();
  const complaint = namedComplaint(field, tr);
  toast(complaint, 'error');
  // Sent at last, the form leaves nothing to complain about.
  const notice = $$('#toast-stack .toast').find(({ firstChild }) => firstChild?.textContent === complaint);
  field.form?.addEventListener('submit', () => notice?.remove(), { once: true });
}
