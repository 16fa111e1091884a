import { allowsNegative, layoutFor } from './keyboard-layouts';
import { fieldType, hasFocus, type TextField, takesOnlyDigits } from './text-fields';

export interface EditedValue {
  value: string;
  cursor: number;
}

interface Limit {
  /** Negative for none. */
  maxLength?: number;
}

/** What one key makes of a value and its selection. */
export function editValue(
  value: string | null | undefined,
  start: number | null | undefined,
  end: number | null | undefined,
  token: string,
  limit: Limit = {},
): EditedValue {
  const text = String(value ?? '');
  const from = Number.isInteger(start) ? Math.min(Math.max(start!, 0), text.length) : text.length;
  const to = Number.isInteger(end) ? Math.min(Math.max(end!, from), text.length) : from;
  if (token === 'clear') return { value: '', cursor: 0 };
  if (token !== 'backspace') return replaceSelection(text, from, to, insertedText(token), limit);
  return replaceSelection(text, from < to ? from : from - lastCharacter(text.slice(0, from)).length, to, '');
}

function replaceSelection(text: string, from: number, to: number, inserted: string, limit: Limit = {}): EditedValue {
  const { maxLength = -1 } = limit;
  const room = maxLength < 0 ? Number.POSITIVE_INFINITY : maxLength - (text.length - (to - from));
  const allowed = fitting(inserted, room);
  return { value: text.slice(0, from) + allowed + text.slice(to), cursor: from + allowed.length };
}

function lastCharacter(text: string): string {
  return [...text.slice(-2)].pop() ?? '';
}

/** Whole characters only: half of one would be no text. */
function fitting(text: string, room: number): string {
  let taken = '';
  for (const character of text) {
    if (taken.length + character.length > room) break;
    taken += character;
  }
  return taken;
}

function insertedText(token: string): string {
  if (token === 'space') return ' ';
  return token === 'enter' ? '\n' : token;
}

/** Whether the field's kind of text can hold what the key types. */
export function fieldAccepts(field: TextField, token: string): boolean {
  if (token === 'backspace' || token === 'clear') return true;
  if (takesOnlyDigits(field)) return /^\d+$/.test(token);
  if (layoutFor(field) !== 'numeric' || fieldType(field) === 'tel') return true;
  if (token === '-') return allowsNegative(field);
  // In money, points part the thousands: without the next one, the cents of "150.000.00" would make millions.
  return token !== '.' || !field.value.includes('.') || field.dataset['number'] === 'money';
}

/** Does to the field what the key does, at the caret and with the page's `input` event. */
export function typeKey(field: TextField, token: string): void {
  if (editedByBrowser(field, token)) return;
  const { value, selectionStart, selectionEnd } = field;
  setValue(field, editValue(value, selectionStart, selectionEnd, token, field), token, INPUT_TYPES[token]);
}

/** Puts text at the caret that no key stands for. */
export function insertText(field: TextField, text: string): void {
  if (hasFocus(field) && document.execCommand('insertText', false, text)) return;
  const end = field.value.length;
  const { selectionStart, selectionEnd } = field;
  setValue(field, replaceSelection(field.value, selectionStart ?? end, selectionEnd ?? end, text, field), text);
}

/**
 * The browser's own editing can be undone, and the field announces its change when it is left. It also works in number
 * and e-mail fields, which don't tell where their caret is.
 */
function editedByBrowser(field: TextField, token: string): boolean {
  if (!hasFocus(field)) return false;
  if (token === 'clear') field.select();
  return token === 'clear' || token === 'backspace'
    ? document.execCommand('delete')
    : document.execCommand('insertText', false, insertedText(token));
}

function setValue(field: TextField, { value, cursor }: EditedValue, typed: string, inputType = 'insertText'): void {
  field.value = value;
  try {
    field.setSelectionRange(cursor, cursor);
  } catch {
    // Fields without a caret to place keep it at their end.
  }
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType, data: typed.length === 1 ? typed : null }));
}

const INPUT_TYPES: Record<string, string> = {
  backspace: 'deleteContentBackward',
  clear: 'deleteContent',
  enter: 'insertLineBreak',
};
