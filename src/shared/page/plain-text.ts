/** Marks that nobody sees stand around what is copied from chats, such as a phone number. */
const UNSEEN = /[\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]/g;

/** A text with the blanks and hyphens that keyboards have, and without marks that nobody sees. */
export function plainText(text: string): string {
  return text
    .replace(UNSEEN, '')
    .replace(/[\u00a0\u202f]/g, ' ')
    .replace(/[\u2010\u2011]/g, '-');
}

/** What was once set as a password stays as it is. */
const TIDIED = 'input:not([type="file"]):not([type="password"]), textarea';

/** Keeps such marks out of all fields: nobody would find what is wrong with an address, a number or a search. */
export function takePlainText(): void {
  const tidy = (event: Event) => {
    const field = event.target as HTMLInputElement;
    if ((event as InputEvent).isComposing || !field.matches(TIDIED)) return;
    const { value, selectionStart: caret } = field;
    const text = plainText(value);
    if (text === value) return;
    field.value = text;
    if (caret === null) return;
    const place = plainText(value.slice(0, caret)).length;
    field.setSelectionRange(place, place);
  };
  addEventListener('input', tidy, true);
}
