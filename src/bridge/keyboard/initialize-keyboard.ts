/*
 * Builds the on-screen keyboard's panel once and connects it to the page. Stored choices of layout
 * and language are restored first, so they are in place before the first drawing. After that, the
 * header buttons, window resizes, page language changes and a physical keyboard's keys lead to the
 * handlers below. Most of these change the shared `keyboard` object or the input language and then
 * redraw with renderKeys, which does nothing while no field is active.
 */
import { rememberBuiltIn } from './built-in-preference';
import {
  chooseInputLanguage,
  composesPinyin,
  readInputLanguage,
  setInputLanguage,
  takesPinyin,
  typesChinese,
  wantedLanguage,
} from './input-language';
import { canSplit, type KeyboardLayout } from './keyboard-layouts';
import { closeKeyboard, keepInView, useAndroidKeyboard } from './keyboard-opening';
import { createPanel, currentLayout, fitPanel, renderKeys, updateInset } from './keyboard-panel';
import { followPresses } from './keyboard-presses';
import { keyboard, typesNumbers } from './keyboard-state';
import { applyToken } from './keyboard-typing';
import { clearComposition, commitLetters, drawComposition, isComposing } from './pinyin-composition';
import { storedChoice } from './stored-choice';
import { focusInPlace, hasFocus, takesText } from './text-fields';

const layoutChoice = storedChoice<KeyboardLayout>('layout', ['split', 'full']);

/** Makes the panel, once. */
export function initializeKeyboard(): void {
  // The stored panel doubles as the mark of having run: a second pass would append another panel
  // and register the listeners again.
  if (keyboard.panel) return;
  keyboard.layoutPreference = layoutChoice.read();
  readInputLanguage();
  // Needs readInputLanguage first: that call notes whether a choice was stored, and wantedLanguage
  // consults the page's `lang` only if none was.
  setInputLanguage(wantedLanguage());
  const panel = createPanel();
  keyboard.panel = panel;

  followPresses(panel);
  const onButton = (name: string, action: () => void) =>
    panel.querySelector(`[data-keyboard-${name}]`)!.addEventListener('click', action);
  onButton('hide', closeKeyboard);
  onButton('layout', toggleLayout);
  onButton('language', toggleInputLanguage);
  onButton('android', chooseAndroidKeyboard);

  addEventListener('resize', fitPanel);
  // The panel can change its height without a window resize, for example when it goes from letters
  // to digits.
  new ResizeObserver(updateInset).observe(panel);
  addEventListener('zavpos-language-change', followPageLanguage);
  document.addEventListener('change', event => {
    if ((event.target as Element).matches('.language-switcher')) followPageLanguage();
  });
  document.addEventListener('keydown', composeFromKeys, true);
  document.addEventListener('compositionstart', giveWayToSystemComposition, true);
}

function toggleLayout(): void {
  if (typesNumbers() || !canSplit(innerWidth)) return;
  // Starts from the layout on screen, not from the preference, which may be null: at 1000 pixels
  // without a preference the keyboard is split, so the first tap stores "full".
  keyboard.layoutPreference = currentLayout() === 'split' ? 'full' : 'split';
  layoutChoice.write(keyboard.layoutPreference);
  renderKeys();
}

function toggleInputLanguage(): void {
  const field = keyboard.activeField;
  if (!takesPinyin(field)) return;
  // Waiting pinyin letters are settled while the old language still applies; after the switch they
  // would have no composition to belong to.
  commitLetters();
  chooseInputLanguage(typesChinese() ? 'en' : 'zh-CN');
  renderKeys();
  keepInView(field);
}

function followPageLanguage(): void {
  const language = wantedLanguage();
  if (isComposing() && language === 'en') commitLetters();
  setInputLanguage(language);
  renderKeys();
}

function chooseAndroidKeyboard(): void {
  // Taken before useAndroidKeyboard, which sets the active field to null.
  const field = keyboard.activeField;
  rememberBuiltIn(false);
  useAndroidKeyboard(field);
  if (!field?.isConnected) return;
  // Android opens its keyboard for a field that has just got the focus.
  field.blur();
  focusInPlace(field);
}

const PHYSICAL_KEYS: Record<string, string> = { Backspace: 'backspace', ' ': 'space', Enter: 'enter' };

/** Letters of a real keyboard become pinyin too. */
function composeFromKeys(event: KeyboardEvent): void {
  const field = keyboard.activeField;
  if (!field || !hasFocus(field) || !composesPinyin()) return;
  if (event.ctrlKey || event.altKey || event.metaKey || event.isComposing) return;
  const isLetter = /^[a-z']$/i.test(event.key);
  // Letters start or continue a composition. Backspace, space, Enter and 1 to 9 are taken over
  // only while one is under way, so a 5 without waiting letters reaches the field as usual.
  if (!isLetter && !(isComposing() && (event.key in PHYSICAL_KEYS || /^[1-9]$/.test(event.key)))) return;
  event.preventDefault();
  applyToken(PHYSICAL_KEYS[event.key] ?? event.key);
}

function giveWayToSystemComposition(event: Event): void {
  if (event.target !== keyboard.activeField || !takesText(keyboard.activeField)) return;
  clearComposition();
  drawComposition();
}
