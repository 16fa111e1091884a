import { type FormField, namedComplaint } from '../../shared/screen/field-complaint';
import { toast } from '../dialogs/notices';
import { tr } from '../texts/language';

/** A form complains about each of its fields at once; one thing at a time is enough. */
let hasComplained = false;

/** The browser itself would speak the device's language, not the cashier's. */
export function complainAboutField(event: Event): void {
  event.preventDefault();
  if (hasComplained) return;
  hasComplained = true;
  setTimeout(() => {
    hasComplained = false;
  });
  const field = event.target as FormField;
  field.focus();
  toast(namedComplaint(field, tr), 'error');
}
