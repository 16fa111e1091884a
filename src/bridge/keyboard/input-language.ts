import { layoutFor } from './keyboard-layouts';
import { keyboard } from './keyboard-state';
import { storedChoice } from './stored-choice';
import { fieldType, type TextField, takesOnlyDigits } from './text-fields';

type InputLanguage = 'en' | 'zh-CN';

const choice = storedChoice<InputLanguage>('language', ['en', 'zh-CN']);
const PLAIN_LETTERS = ['password', 'email', 'url'];

let inputLanguage: InputLanguage = 'en';
/** From then on it no longer follows the page's language. */
let chosen = false;

export function readInputLanguage(): void {
  const stored = choice.read();
  chosen = stored !== null;
  inputLanguage = stored ?? 'en';
}

/** The person's choice, or else what suits the page's language. */
export function wantedLanguage(): InputLanguage {
  if (chosen) return inputLanguage;
  return `${document.documentElement.lang}-`.startsWith('zh-') ? 'zh-CN' : 'en';
}

export function setInputLanguage(language: InputLanguage): void {
  inputLanguage = language;
}

export function chooseInputLanguage(language: InputLanguage): void {
  chosen = true;
  inputLanguage = language;
  choice.write(language);
}

export function typesChinese(): boolean {
  return inputLanguage === 'zh-CN';
}

/** Whether Chinese can be typed here at all. */
export function takesPinyin(field: TextField | null): field is TextField {
  return (
    !!field &&
    !!globalThis.NalvoPosMenuLanguage &&
    layoutFor(field) !== 'numeric' &&
    !PLAIN_LETTERS.includes(fieldType(field)) &&
    field.getAttribute('autocomplete') !== 'username' &&
    !takesOnlyDigits(field)
  );
}

/** Letters are pinyin now, and wait for their characters. */
export function composesPinyin(): boolean {
  return typesChinese() && takesPinyin(keyboard.activeField);
}
