import { html } from '../page/html';

/** What makes a field one for an amount of rupiah. A number field would take the "25.000" of Indonesia for 25. */
export const AMOUNT_FIELD = html`inputmode="decimal" autocomplete="off" data-amount pattern="\\d{1,9}(\\.\\d{1,2})?"`;

/** Keyboards in Indonesian have a comma where amounts have a point; three digits behind it are thousands. */
export function acceptAmount(field: HTMLInputElement): void {
  field.addEventListener('input', () => putRight(field, text => text.replace(',', '.').replace(/\.(?=\d{3}$)/, '')));
}

/** Changes what is being typed; the caret stays behind the same digit. */
function putRight(field: HTMLInputElement, change: (text: string) => string): void {
  const { value, selectionStart } = field;
  const text = change(value);
  if (text === value) return;
  field.value = text;
  const caret = Math.max(0, text.length - value.length + (selectionStart ?? value.length));
  field.setSelectionRange(caret, caret);
}
