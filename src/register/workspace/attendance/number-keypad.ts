import { html, type Markup, raw } from '../../../shared/page/html';
import { keySign } from '../../../shared/page/key-sign';
import { $$ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';

const KEYS = ['1', '2', '3', '4', '5', 'back', '6', '7', '8', '9', '0', 'clear'];

/** Digits for the field with this id, which then needs no keyboard. */
export function referenceKeypad(target: string): Markup {
  const names: Record<string, string> = { back: tr('Backspace'), clear: tr('Clear') };
  const keys = KEYS.map(
    key =>
      html`<button type="button" data-reference-key="${key}" data-reference-input="${target}" aria-label="${names[key] ?? key}">${raw(keySign(key))}</button>`,
  );
  return html`<div class="rupiah-keys">${raw(keys)}</div>`;
}

/** Makes the keypads of the page work; those that work already stay as they are. */
export function bindReferenceKeypad(): void {
  for (const button of $$<HTMLButtonElement>('[data-reference-key]')) button.onclick = () => press(button.dataset);
}

function press({ referenceKey: key, referenceInput: id }: DOMStringMap): void {
  const field = document.getElementById(id!) as HTMLInputElement | null;
  if (!field || field.disabled) return;
  if (key === 'clear') field.value = '';
  else field.value = key === 'back' ? field.value.slice(0, -1) : field.value + key;
  // The field's own rules hold as for any typing.
  field.dispatchEvent(new Event('input', { bubbles: true }));
}
