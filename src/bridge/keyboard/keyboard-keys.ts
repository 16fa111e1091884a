/*
 * Turns rows of key tokens into button markup, for digits or for letters and symbols. A token is
 * what the key does or types; it travels in `data-keyboard-key`, while label, class and spoken
 * name are looked up from it. Apart from `keyboard.mode`, which picks letters or symbols, the
 * result depends on the arguments alone.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { LETTER_ROWS, numericKeyRows, SYMBOL_ROWS, splitRow } from './keyboard-layouts';
import { keyboard } from './keyboard-state';
import type { KeyboardTexts } from './keyboard-texts';
import type { TextField } from './text-fields';

const BOTTOM_LEFT = ['toggle-symbols', '@', 'space'];
const BOTTOM_RIGHT = ['.', 'next', 'done'];

const LABELS: Record<string, string> = { shift: '⇧', backspace: '⌫' };

const CLASSES: Record<string, string> = {
  shift: 'keyboard-shift',
  backspace: 'keyboard-wide',
  space: 'keyboard-space',
  'toggle-symbols': 'keyboard-mode',
  next: 'keyboard-action',
  clear: 'keyboard-action',
  done: 'keyboard-done',
};

export function numericKeys(field: TextField, texts: KeyboardTexts): Markup[] {
  return numericKeyRows(field).map(row => keyRow('numeric-row', keys(row, texts, { backspace: 'keyboard-action' })));
}

/** Letters or symbols; split, each row has a half for each thumb, and both have a space bar. */
export function letterKeys(split: boolean, texts: KeyboardTexts): Markup[] {
  const rows = (keyboard.mode === 'symbols' ? SYMBOL_ROWS : LETTER_ROWS).map(row => [...row]);
  // The fourth row grows to nine keys before it is split, so the left half gets shift, z, x, c, v
  // and the right one b, n, m, backspace.
  rows[3] = ['shift', ...rows[3]!, 'backspace'];
  const half = (tokens: string[]) => html`<div class="pos-html-keyboard-half">${raw(keys(tokens, texts))}</div>`;
  // Rows are halved in the middle unless the caller passes its own halves, as the bottom row does
  // to have a space bar on both sides.
  const line = (row: string[], [left, right] = splitRow(row)) => (split ? [half(left), half(right)] : keys(row, texts));
  return [
    ...rows.map((row, index) => keyRow(`row-${index + 1}`, line(row))),
    keyRow('keyboard-actions', line([...BOTTOM_LEFT, ...BOTTOM_RIGHT], [BOTTOM_LEFT, ['space', ...BOTTOM_RIGHT]])),
  ];
}

function keyRow(name: string, content: Markup[]): Markup {
  return html`<div class="pos-html-keyboard-row ${name}">${raw(content)}</div>`;
}

function keys(tokens: string[], texts: KeyboardTexts, classes: Record<string, string> = {}): Markup[] {
  return tokens.map(token => {
    const text = (texts as Record<string, string>)[token];
    // A sign such as ⌫ wins over the text for display, but the spoken name below prefers the text.
    const label = token === 'toggle-symbols' ? modeLabel() : (LABELS[token] ?? text ?? token);
    const name = classes[token] ?? CLASSES[token] ?? '';
    return html`<button type="button" class="${name}" data-keyboard-key="${token}" aria-label="${text ?? label}">${label}</button>`;
  });
}

function modeLabel(): string {
  // Names the set that the key leads to, not the one on show.
  return keyboard.mode === 'symbols' ? 'ABC' : '?123';
}
