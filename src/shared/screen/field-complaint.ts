import { checkNumber } from './fields';
import type { Translate } from './services';

export type FormField = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

export function isWrong(field: FormField): boolean {
  if (field.disabled) return false;
  return !!checkNumber(field) || !field.validity.valid || isBlank(field);
}

/** Blanks are cut off before a text is stored. */
function isBlank({ required, type, value }: FormField): boolean {
  return required && ['text', 'textarea'].includes(type) && !value.trim();
}

/** The same where the field itself isn't beside the words: they name it. */
export function namedComplaint(field: FormField, tr: Translate): string {
  const label = field.closest('label')?.querySelector('span')?.textContent.trim() || field.getAttribute('aria-label');
  const complaint = complaintAbout(field, tr);
  return label ? `${label}: ${complaint}` : complaint;
}

/** What is wrong with a field, in the page's language: the browser would speak that of the device. */
export function complaintAbout(field: FormField, tr: Translate): string {
  const fault = checkNumber(field);
  const { customError, valueMissing, patternMismatch, rangeUnderflow, rangeOverflow, tooShort } = field.validity;
  const { min, max } = field as HTMLInputElement;
  const { least = rangeUnderflow && min, most = rangeOverflow && max } = fault ?? {};
  if (customError && !fault) return field.validationMessage;
  if (valueMissing || isBlank(field))
    return tr(field.matches('select') ? 'Choose from the list.' : 'Fill in this field.');
  // Such a field's title says what it takes.
  if (patternMismatch && field.title) return field.title;
  if (field.type === 'email') return tr('Enter a valid email address.');
  if (least) return tr('Enter {x} or more.').replace('{x}', least);
  if (most) return tr('Enter {x} or less.').replace('{x}', most);
  if (tooShort)
    return tr('Write at least {x} characters.').replace('{x}', String((field as HTMLInputElement).minLength));
  return tr('Check what you entered here.');
}
