import { html, type Markup, raw } from '../page/html';
import { keySign } from '../page/key-sign';
import { readNumber, writeAmount } from './fields';
import type { Translate } from './services';

const KEYS = ['1', '2', '3', '4', '5', 'back', '6', '7', '8', '9', '0', 'clear'];
/** More than any drawer holds; beyond it, digits are a slip. */
const LONGEST = 12;

/** Keys for the money fields with these ids: they type into the one that had the focus last, and no keyboard opens. */
export function rupiahKeys(ids: readonly string[], tr: Translate): Markup {
  const names: Record<string, string> = { back: tr('Backspace'), clear: tr('Clear') };
  const keys = KEYS.map(
    key =>
      html`<button type="button" data-rupiah-key="${key}" aria-label="${names[key] ?? key}">${raw(keySign(key))}</button>`,
  );
  return ids.reduce<Markup>(
    (inside, id) => html`<div data-reference-input="${id}">${raw(inside)}</div>`,
    html`<div class="rupiah-keys">${raw(keys)}</div>`,
  );
}

/** Makes the keys of a form work, and parts the thousands of its money fields while somebody types. */
export function bindRupiahKeys(form: HTMLElement): void {
  const fields = [...form.querySelectorAll<HTMLInputElement>('[data-number="money"]')];
  const write = (field: HTMLInputElement, digits: string) => {
    writeAmount(field, digits && Number(digits.slice(0, LONGEST)));
    // `followNumbers` parts the thousands anew at the next key if it knows what stood there; the built-in keyboard tells it
    // nothing.
    field.dispatchEvent(new Event('beforeinput', { bubbles: true }));
  };
  let current = fields[0];
  // The first key takes the place of what was proposed.
  let isFresh = true;
  for (const field of fields) {
    field.addEventListener('focus', () => {
      isFresh ||= current !== field;
      current = field;
    });
    field.addEventListener('input', event => {
      isFresh = false;
      // An input method writes its digits once more where they were changed meanwhile.
      if ((event as InputEvent).isComposing) return;
      const { value } = field;
      // One or two digits behind a point or a comma may become three, and part thousands, or are cents.
      if (/[.,]\d{0,2}$/.test(value)) return;
      // Points stand already where somebody goes on with commas. One may have been pressed twice.
      const amount = readNumber(value.replace(/,(?=\d{3}\b)|\.+/g, '.'));
      // What isn't a whole amount stays as it was typed, to be complained about.
      if (amount === null || !Number.isInteger(amount) || amount < 0) return;
      const behind = value.length - (field.selectionStart ?? value.length);
      write(field, String(amount));
      const caret = Math.max(0, field.value.length - behind);
      field.setSelectionRange(caret, caret);
    });
    field.addEventListener('change', () => {
      // Nobody goes on behind this point any more.
      if (!/\d[.,]$/.test(field.value)) return;
      field.value = field.value.slice(0, -1);
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
  }
  const pad = form.querySelector('.rupiah-keys');
  pad?.addEventListener('mousedown', event => event.preventDefault());
  pad?.addEventListener('click', event => {
    const key = (event.target as Element).closest<HTMLElement>('[data-rupiah-key]')?.dataset['rupiahKey'];
    if (!key || !current || current.disabled) return;
    const { value, selectionStart, selectionEnd } = current;
    const isSelected = selectionStart === 0 && selectionEnd === value.length;
    const digits = (isFresh || isSelected) && key !== 'back' ? '' : rupiahIn(value);
    isFresh = false;
    write(current, key === 'clear' ? '' : key === 'back' ? digits.slice(0, -1) : digits + key);
    current.dispatchEvent(new Event('change', { bubbles: true }));
  });
}

/**
 * The digits that the keys go on with. Two behind parted thousands are cents, and no rupiah; whatever else stands behind a
 * point or a comma has begun to part thousands. Of two cells of a sheet, it is the first.
 */
export function rupiahIn(typed: string): string {
  return typed
    .replace(/\t.*/, '')
    .replace(/([\d.,]\d{3})[.,]\d\d$/, '$1')
    .replace(/\D/g, '');
}
