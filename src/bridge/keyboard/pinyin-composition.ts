/*
 * Collects typed pinyin letters, shows matching candidates a page at a time and puts the chosen
 * characters into the field. The waiting letters, their target and the shown page are state that
 * the functions here share. Typing, deleting and paging redraw through drawComposition, which
 * refills the page, so a candidate's index is good only for the page drawn last.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { PinyinCandidate } from '../menu-language/pinyin-candidates';
import { composesPinyin } from './input-language';
import { insertText } from './keyboard-editing';
import { keyboard } from './keyboard-state';
import { type TextField, takesText } from './text-fields';

const PAGE = 8;
const LONGEST = 64;
const COMPOSING = 'data-pos-pinyin-composing';

/** Letters that were typed and wait for the person to pick their characters. */
let letters = '';
/** Where the characters will go. */
let target: TextField | null = null;
let offset = 0;
let shown: readonly PinyinCandidate[] = [];
let hasMore = false;

export function isComposing(): boolean {
  return letters !== '';
}

export function composeLetter(letter: string): void {
  if (letters.length >= LONGEST) return;
  target = keyboard.activeField;
  target?.setAttribute(COMPOSING, 'true');
  letters += letter.toLowerCase();
  offset = 0;
  drawComposition();
}

export function removeComposedLetter(): void {
  letters = letters.slice(0, -1);
  offset = 0;
  // With the last letter gone the field loses its mark too; the redraw then brings back the hint.
  if (!letters) clearComposition();
  drawComposition();
}

export function turnCandidates(step: 1 | -1): void {
  if (!isComposing() || (step > 0 && !hasMore)) return;
  // Paging back stops at 0, and paging on needs hasMore.
  offset = Math.max(0, offset + step * PAGE);
  drawComposition();
}

export function isShown(candidate: number): boolean {
  // Neither -1 nor NaN is a key of the array, so callers may pass them unchecked.
  return candidate in shown;
}

/** Puts a candidate into the field; the letters it doesn't stand for go on waiting. */
export function commitCandidate(index: number): void {
  commit(shown[index]);
}

/** Puts the letters themselves into the field. */
export function commitLetters(): void {
  commit(undefined);
}

/** Puts the best candidates into the field, until no letter waits. */
export function finishComposition(): void {
  // A candidate may leave letters over, so this repeats. The bound keeps a candidate that uses up
  // no letters from looping for ever; commitLetters then puts in what is left, or only clears.
  for (let turn = 0; turn < LONGEST && isComposing(); turn++) commitCandidate(0);
  commitLetters();
}

function commit(candidate: PinyinCandidate | undefined): void {
  // Kept here because clearComposition sets the target to null before the text is inserted.
  const field = target;
  // Without a candidate the letters themselves go in and none remain. A candidate whose remaining
  // is "rou" leaves "rou" waiting for the same field.
  const text = candidate?.text ?? letters;
  const remaining = candidate?.remaining ?? '';
  letters = remaining;
  offset = 0;
  if (!remaining || !takesText(field)) clearComposition();
  if (!text || !takesText(field)) return;
  insertText(field, text);
  drawComposition();
}

export function clearComposition(): void {
  target?.removeAttribute(COMPOSING);
  target = null;
  letters = '';
  offset = 0;
  shown = [];
  hasMore = false;
}

/** Looks for the candidates of the waiting letters and shows them. */
export function drawComposition(): void {
  // One more than a page is asked for: 9 found means 8 shown and hasMore true. Without letters or
  // the global lookup the list is empty.
  const found = (letters && globalThis.NalvoPosMenuLanguage?.candidates(letters, PAGE + 1, offset)) || [];
  shown = found.slice(0, PAGE);
  hasMore = found.length > PAGE;
  const bar = keyboard.panel!.querySelector<HTMLElement>('[data-keyboard-composition]')!;
  bar.hidden = !composesPinyin();
  if (!bar.hidden) draw(bar, compositionBar());
}

function compositionBar(): Markup {
  if (!letters)
    return html`<span class="keyboard-letters" aria-label="拼音">输入拼音</span><small>例如 niurou → 牛肉</small>`;
  return html`<span class="keyboard-letters" aria-label="拼音">${letters}</span>
    ${raw(offset > 0 && key('candidate-prev', '‹'))}
    ${raw(shown.map(({ text }, index) => key(`candidate:${index}`, text)))}
    ${raw(hasMore && key('candidate-next', '›'))}`;
}

/**
 * The panel finds keys by this attribute, so a tap on a candidate comes back to chooseCandidate as
 * its token.
 */
function key(token: string, label: string): Markup {
  return html`<button type="button" data-keyboard-key="${token}">${label}</button>`;
}
