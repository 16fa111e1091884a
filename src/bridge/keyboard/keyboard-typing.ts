/*
 * Carries out the token of a pressed key on the active field. A token is offered to the
 * candidates, then to the pinyin composition, then to the commands, and what none of them takes is
 * typed if the field accepts it. The order matters: waiting letters must reach the field before
 * the next key does its own work.
 */
import { stopBackspace } from './held-backspace';
import { composesPinyin } from './input-language';
import { fieldAccepts, typeKey } from './keyboard-editing';
import { closeKeyboard, focusNext } from './keyboard-opening';
import { renderKeys, showShift } from './keyboard-panel';
import { keyboard } from './keyboard-state';
import {
  commitCandidate,
  composeLetter,
  finishComposition,
  isComposing,
  isShown,
  removeComposedLetter,
  turnCandidates,
} from './pinyin-composition';
import { focusInPlace, keepCaretInView, type TextField, takesText } from './text-fields';

/** Does what a key of the keyboard stands for. */
export function applyToken(token: string): void {
  if (token !== 'backspace') stopBackspace();
  const field = keyboard.activeField;
  if (!takesText(field)) closeKeyboard();
  else if (chooseCandidate(token) || compose(token)) {
    focusInPlace(field);
    keepCaretInView(field);
  } else if (COMMANDS[token]) COMMANDS[token]();
  else if (fieldAccepts(field, token)) typeCharacter(field, token);
}

function typeCharacter(field: TextField, token: string): void {
  typeKey(field, token);
  focusInPlace(field);
  keepCaretInView(field);
  // Shift lasts for one capital; a digit or a sign leaves it on.
  if (keyboard.shift && keyboard.mode === 'letters' && /^[A-Z]$/.test(token)) setShift(false);
}

const COMMANDS: Record<string, () => void> = {
  shift: () => setShift(!keyboard.shift),
  'toggle-symbols'() {
    // From "numeric" this leads to "letters", as does every mode but "letters" itself.
    keyboard.mode = keyboard.mode === 'letters' ? 'symbols' : 'letters';
    keyboard.shift = false;
    renderKeys();
  },
  next: focusNext,
  done: closeKeyboard,
};

function setShift(on: boolean): void {
  keyboard.shift = on;
  showShift();
}

function chooseCandidate(token: string): boolean {
  if (!token.startsWith('candidate')) return false;
  // "candidate:3" gives 3. The paging tokens have no colon and give NaN, but they are matched
  // before the index is used.
  const index = Number(token.split(':')[1]);
  if (token === 'candidate-prev') turnCandidates(-1);
  else if (token === 'candidate-next') turnCandidates(1);
  else if (isShown(index)) commitCandidate(index);
  // True even when the index is no longer shown, so a candidate token never goes on to be typed.
  return true;
}

/** True when the key only worked on the pinyin that waits; any other key first puts that into the field. */
function compose(token: string): boolean {
  if (!composesPinyin()) return false;
  if (/^[a-z']$/i.test(token) && keyboard.mode !== 'symbols') {
    composeLetter(token);
    return true;
  }
  if (!isComposing()) return false;
  // Key 1 stands for index 0. Other keys give -1, which is never shown, so they fall through to
  // the last branch.
  const candidate = /^[1-9]$/.test(token) ? Number(token) - 1 : -1;
  if (token === 'backspace') removeComposedLetter();
  else if (token === 'space' || token === 'enter') commitCandidate(0);
  else if (isShown(candidate)) commitCandidate(candidate);
  else {
    finishComposition();
    // False lets applyToken go on with the same token, so a comma lands after the characters just
    // put in.
    return false;
  }
  return true;
}
