import { html, type Markup, raw } from '../../shared/page/html';
import { keySign } from '../../shared/page/key-sign';

export const PIN_DIGITS = 4;

/** Keys for a PIN, named for those who can't see them. */
export function pinPad({ clear, back }: { clear: string; back: string }): Markup {
  const key = (value: string, name = value) =>
    html`<button type="button" data-pin-key="${value}" aria-label="${name}">${raw(keySign(value))}</button>`;
  const digits = [...'123456789'].map(digit => key(digit));
  return html`${raw([...digits, key('clear', clear), key('0'), key('back', back)])}`;
}

/** The keys type into the field, which keeps the focus; it hears of it as of any typing. */
export function bindPinPad(pad: Element, field: HTMLInputElement): void {
  pad.addEventListener('mousedown', event => event.preventDefault());
  pad.addEventListener('click', event => {
    const key = (event.target as Element).closest<HTMLElement>('[data-pin-key]')?.dataset['pinKey'];
    if (!key) return;
    const typed = key === 'clear' ? '' : key === 'back' ? field.value.slice(0, -1) : field.value + key;
    field.value = typed.slice(0, PIN_DIGITS);
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.focus({ preventScroll: true });
  });
}
