import { toast } from '../dialogs/notices';
import { tr, trAbout } from '../texts/language';

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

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
  const field = event.target as Field;
  field.focus();
  toast(complaint(field), 'error');
}

function complaint(field: Field): string {
  const { customError, valueMissing, patternMismatch, rangeUnderflow, rangeOverflow } = field.validity;
  const { min, max } = field as HTMLInputElement;
  if (customError) return field.validationMessage;
  if (valueMissing) return tr(field.matches('select') ? 'Choose from the list.' : 'Fill in this field.');
  // Such a field's title says what it takes.
  if (patternMismatch && field.title) return field.title;
  if (field.type === 'email') return tr('Enter a valid email address.');
  if (rangeUnderflow) return trAbout(min, 'Enter {x} or more.');
  if (rangeOverflow) return trAbout(max, 'Enter {x} or less.');
  return tr('Check what you entered here.');
}
