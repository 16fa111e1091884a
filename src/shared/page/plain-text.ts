/** Marks that nobody sees stand around what is copied from chats, such as a phone number. */
const UNSEEN = /[\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]/g;

/** Of Arabic, Persian, Thai and full-width keyboards. The last four bits of each are its value. */
const OTHER_DIGITS = /[٠-٩۰-۹๐-๙０-９]/g;

/** A text with the blanks and hyphens that keyboards have, and without marks that nobody sees. */
function plainText(text: string): string {
  return text
    .replace(UNSEEN, '')
    .replace(/[\u00a0\u202f]/g, ' ')
    .replace(/[\u2010\u2011]/g, '-');
}

/** The same for figures, with digits from 0 to 9. Two cells of a sheet stay apart: a blank would part thousands. */
export function plainFigures(text: string): string {
  return plainText(text)
    .replace(OTHER_DIGITS, digit => String(digit.charCodeAt(0) & 15))
    .replace(/[\r\n]+(?=[^\r\n])/g, '\t');
}

const FIGURES = 'input[type="number"], input[type="tel"], input[inputmode="numeric"], input[inputmode="decimal"]';
/** What was once set as a password stays as it is, and so do notes. */
const LINES = 'input:not([type="password"])';

function tidied(text: string, field: Element): string {
  if (field.matches(FIGURES)) return plainFigures(text);
  return field.matches(LINES) ? plainText(text) : text;
}

/**
 * Keeps such marks and digits out of fields: nobody would find what is wrong with an address, a number or a search. The
 * browser types the plain text in place of the other, so the caret is right, and it can be undone.
 */
export function takePlainText(): void {
  const type = (text: string) => document.execCommand('insertText', false, text);
  addEventListener('beforeinput', event => {
    const { data, inputType, isComposing, defaultPrevented } = event as InputEvent;
    // What is dropped doesn't go where the caret is.
    if (!data || isComposing || defaultPrevented || inputType === 'insertFromDrop') return;
    const text = tidied(data, event.target as Element);
    if (text !== data && type(text)) event.preventDefault();
  });
  // An input method minds changes of what it is still composing.
  addEventListener('compositionend', ({ data, target }) => {
    const field = target as HTMLInputElement;
    const text = tidied(data, field);
    if (text === data) return;
    const end = field.selectionEnd;
    if (end === null) return;
    field.setSelectionRange(end - data.length, end);
    if (!type(text)) field.setSelectionRange(end, end);
  });
}
