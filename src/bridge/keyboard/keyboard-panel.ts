/*
 * Creates the keyboard's panel and keeps it matching the shared `keyboard` state. createPanel
 * appends a hidden frame with empty places; renderKeys then fills these for the active field:
 * header, keys, shift, composition and finally the inset. The inset is a CSS variable on the root
 * element that holds the covered height, so it is measured after the drawing. Callers change the
 * state first and redraw afterwards.
 */
import { draw, html, raw } from '../../shared/page/html';
import { stopBackspace } from './held-backspace';
import { takesPinyin, typesChinese } from './input-language';
import { letterKeys, numericKeys } from './keyboard-keys';
import { canSplit, type KeyboardLayout, keyboardLayout } from './keyboard-layouts';
import { isOpen, keyboard, typesNumbers } from './keyboard-state';
import { type KeyboardTexts, keyboardTexts } from './keyboard-texts';
import { drawComposition } from './pinyin-composition';
import type { TextField } from './text-fields';

const INSET = '--pos-keyboard-inset';
const LONGEST_NAME = 80;

export function createPanel(): HTMLElement {
  const panel = document.createElement('section');
  panel.id = 'pos-html-keyboard';
  panel.className = 'pos-html-keyboard';
  panel.hidden = true;
  panel.setAttribute('role', 'application');
  panel.setAttribute('aria-label', 'Built-in POS keyboard');
  panel.setAttribute('data-no-translate', '');
  draw(
    panel,
    html`<header class="pos-html-keyboard-head">
      <span aria-hidden="true">⌨</span>
      <strong data-keyboard-field></strong>
      <button type="button" data-keyboard-language aria-pressed="false">EN → 中</button>
      <button type="button" data-keyboard-layout aria-pressed="false">Split keyboard</button>
      <button type="button" data-keyboard-android hidden>Android</button>
      <button type="button" data-keyboard-hide>⌄ Hide</button>
    </header>
    <div class="pos-html-keyboard-composition" data-keyboard-composition hidden></div>
    <div class="pos-html-keyboard-keys" data-keyboard-keys></div>`,
  );
  document.body.append(panel);
  return panel;
}

/** Draws the whole panel for the active field. */
export function renderKeys(): void {
  const { panel, activeField } = keyboard;
  // With no active field there is nothing to draw for; the next opening draws with the state of
  // that moment.
  if (!panel || !activeField) return;
  // A held backspace ends here, since its button is about to be drawn anew.
  stopBackspace();
  const texts = keyboardTexts();
  drawHeader(panel, activeField, texts);
  const rows = typesNumbers() ? numericKeys(activeField, texts) : letterKeys(currentLayout() === 'split', texts);
  draw(part('keys'), html`${raw(rows)}`);
  // letterKeys lays out small letters, so capitals have to be put back after each drawing while
  // shift is on.
  showShift();
  drawComposition();
  updateInset();
}

/** Changes the letters where they stand: another thumb may be on one of them. */
export function showShift(): void {
  const { shift, mode } = keyboard;
  part('keys').querySelector('.keyboard-shift')?.classList.toggle('active', shift);
  if (mode !== 'letters') return;
  for (const key of part('keys').querySelectorAll<HTMLElement>('[data-keyboard-key]')) {
    const letter = key.dataset['keyboardKey']!;
    // Passes over digits and tokens with longer names, such as "space" or "backspace".
    if (!/^[a-z]$/i.test(letter)) continue;
    const shown = shift ? letter.toUpperCase() : letter.toLowerCase();
    // The token changes along with the label, because it is what a press types.
    key.dataset['keyboardKey'] = shown;
    key.textContent = shown;
    key.setAttribute('aria-label', shown);
  }
}

/** A turned tablet or a resized window may have room for another layout. */
export function fitPanel(): void {
  if (!isOpen()) return;
  // drawHeader noted the layout last drawn. Without a preference, shrinking from 1000 to 850
  // pixels turns "split" into "full" and redraws; a change from 1000 to 950 only measures again.
  if (keyboard.panel!.dataset['keyboardLayout'] !== currentLayout()) renderKeys();
  else updateInset();
}

/** Tells the page how much of it the keyboard covers. */
export function updateInset(): void {
  const root = document.documentElement.style;
  // Rounded up so that no part of a pixel stays covered: a window 800 high with the panel's top at
  // 499.5 gives 301. A panel below the window's edge counts as 0.
  const covered = isOpen() ? Math.max(0, Math.ceil(innerHeight - keyboard.panel!.getBoundingClientRect().top)) : 0;
  // When closed, the variable is removed, not set to 0px, so that a fallback in the page's `var()`
  // can apply.
  const inset = isOpen() ? `${covered}px` : '';
  if (root.getPropertyValue(INSET) === inset) return;
  if (inset) root.setProperty(INSET, inset);
  else root.removeProperty(INSET);
}

export function currentLayout(): KeyboardLayout {
  return keyboardLayout(innerWidth, keyboard.layoutPreference, typesNumbers());
}

function part(name: string): HTMLElement {
  return keyboard.panel!.querySelector<HTMLElement>(`[data-keyboard-${name}]`)!;
}

function drawHeader(panel: HTMLElement, field: TextField, texts: KeyboardTexts): void {
  const layout = currentLayout();
  panel.dataset['keyboardLayout'] = layout;
  part('field').textContent = readableFieldName(field) || texts.keyboard;

  const split = part('layout');
  // Hidden under the same conditions that make toggleLayout do nothing.
  split.hidden = typesNumbers() || !canSplit(innerWidth);
  split.textContent = layout === 'split' ? texts.join : texts.split;
  split.setAttribute('aria-pressed', String(layout === 'split'));

  const language = part('language');
  language.hidden = !takesPinyin(field);
  language.textContent = typesChinese() ? '中 → EN' : 'EN → 中';
  language.setAttribute('aria-label', typesChinese() ? '中文拼音，切换到英文' : 'English, switch to Chinese Pinyin');
  language.setAttribute('aria-pressed', String(typesChinese()));

  const android = part('android');
  android.hidden = document.documentElement.getAttribute('data-pos-keyboard-mode') === 'html';
  android.title = texts.android;
  android.setAttribute('aria-label', texts.android);

  part('hide').textContent = `⌄ ${texts.hide}`;
  part('hide').setAttribute('aria-label', texts.hide);
}

function readableFieldName(field: TextField): string {
  const labelledBy = field.getAttribute('aria-labelledby');
  // Ordered by preference: the first name with any text left after trimming wins. The cleaned
  // label comes before the whole one, which still serves if cleaning left nothing. Without any
  // name, the header shows the general keyboard text.
  const names = [
    labelledBy && document.getElementById(labelledBy)?.textContent,
    field.getAttribute('aria-label'),
    labelOf(field),
    field.labels?.[0]?.textContent,
    field.placeholder,
    field.name,
  ];
  const [name = ''] = names.map(text => (text ?? '').trim().replace(/\s+/g, ' ')).filter(Boolean);
  return name.slice(0, LONGEST_NAME);
}

/** A label also holds the field's unit and what explains it. */
function labelOf({ labels }: TextField): string | undefined {
  // Works on a copy, since removing the parts from the label itself would take them off the page.
  const label = labels?.[0]?.cloneNode(true) as HTMLElement | undefined;
  for (const other of label?.querySelectorAll('.field, small') ?? []) other.remove();
  return label?.textContent ?? undefined;
}
