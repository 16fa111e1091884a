import { html, type Markup, raw } from '../../../shared/page/html';
import { keySign } from '../../../shared/page/key-sign';

/** Keys that type into a dialog's field. "back" and "clear" get a name of their own. */
export function keypad(keys: readonly string[], names: { back: string; clear?: string }): Markup {
  const named: Record<string, string | undefined> = names;
  const buttons = keys.map(
    key =>
      html`<button type="button" data-key="${key}" aria-label="${named[key] ?? key}">${raw(keySign(key))}</button>`,
  );
  return html`<div class="ticket-keypad">${raw(buttons)}</div>`;
}

/** The field keeps the focus while its keys are pressed. */
export function bindKeypad(pad: Element, press: (key: string) => void): void {
  pad.addEventListener('mousedown', event => event.preventDefault());
  pad.addEventListener('click', event => {
    const key = (event.target as Element).closest<HTMLElement>('[data-key]')?.dataset['key'];
    if (key) press(key);
  });
}

/** Types a key where the caret stands, in place of what is selected. A key that leads to no amount does nothing. */
export function typeKey(field: HTMLInputElement, key: string, leadsToAmount: (text: string) => boolean): void {
  const { value } = field;
  let start = field.selectionStart ?? value.length;
  const end = field.selectionEnd ?? value.length;
  if (key === 'back' && start === end) start = Math.max(0, start - 1);
  const typed = key === 'back' || key === 'clear' ? '' : key.replace('.', field.dataset['mark'] ?? '.');
  let next = key === 'clear' ? '' : value.slice(0, start) + typed + value.slice(end);
  let caret = key === 'clear' ? 0 : start + typed.length;
  if (next === '.' || next === ',') [next, caret] = [`0${next}`, 2];
  if (key !== 'back' && next !== '' && !leadsToAmount(next)) return;

  field.value = next;
  field.focus({ preventScroll: true });
  field.setSelectionRange(caret, caret);
  field.dispatchEvent(new Event('input', { bubbles: true }));
}
