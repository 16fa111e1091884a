import { Delete } from 'lucide';
import { html, type Markup, raw } from '../../shared/html';
import { icon } from '../../shared/icon';

/** Keys that type into a dialog's field. "back" and "clear" get a name of their own. */
export function keypad(keys: readonly string[], names: { back: string; clear?: string }): Markup {
  const labels: Record<string, Markup> = { back: icon(Delete), clear: html`<span>${names.clear}</span>` };
  const buttons = keys.map(
    key =>
      html`<button type="button" data-key="${key}"${raw(key === 'back' && html` aria-label="${names.back}"`)}>${raw(labels[key] ?? html`${key}`)}</button>`,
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
