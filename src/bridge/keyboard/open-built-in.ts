import { cancelAttempt } from './android-attempt';
import { rememberBuiltIn } from './built-in-preference';
import { visibleField } from './field-policy';
import { initializeKeyboard } from './initialize-keyboard';
import { reveal, useAndroidKeyboard } from './keyboard-opening';
import { keyboard } from './keyboard-state';
import { focusInPlace, hasFocus } from './text-fields';

/** The register's search field carries this while it is being typed in, and loses it with the focus. */
const SEARCH_MARK = 'data-pos-search-editing';

let opening = false;

/** Opens the keyboard because the person asked for it. */
export function openBuiltInForField(field: Element | null, remember = false): void {
  if (opening || !field?.isConnected || !visibleField(field)) return;
  cancelAttempt();
  const searchMark = field.getAttribute(SEARCH_MARK);
  opening = true;
  try {
    initializeKeyboard();
    if (hasFocus(field) && keyboard.activeField !== field) field.blur();
    reveal(field);
    if (remember && keyboard.activeField === field) rememberBuiltIn(true);
  } catch {
    useAndroidKeyboard(field);
  } finally {
    if (keyboard.activeField === field) {
      if (searchMark !== null) field.setAttribute(SEARCH_MARK, searchMark);
      focusInPlace(field);
    }
    opening = false;
  }
}
