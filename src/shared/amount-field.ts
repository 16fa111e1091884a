import { html } from './html';

/** What makes a field one for an amount of rupiah. A number field would take the "25.000" of Indonesia for 25. */
export const AMOUNT_FIELD = html`inputmode="decimal" autocomplete="off" pattern="\\d{1,9}(\\.\\d{1,2})?"`;

/** Keyboards in Indonesian have a comma where amounts have a point. */
export function acceptComma(field: HTMLInputElement): void {
  field.addEventListener('input', () => {
    const caret = field.selectionStart;
    if (!field.value.includes(',')) return;
    field.value = field.value.replace(',', '.');
    field.setSelectionRange(caret, caret);
  });
}
