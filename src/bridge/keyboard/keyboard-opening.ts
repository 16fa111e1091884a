import { isEligibleField, visibleField } from './field-policy';
import { stopBackspace } from './held-backspace';
import { holdInputMode, inputModeFor, restoreInputMode } from './input-modes';
import { layoutFor } from './keyboard-layouts';
import { renderKeys, updateInset } from './keyboard-panel';
import { isOpen, keyboard } from './keyboard-state';
import { clearComposition, finishComposition } from './pinyin-composition';
import { releaseSystemKeyboard, suppressSystemKeyboard } from './system-keyboard';
import { focusInPlace, hasFocus, type TextField } from './text-fields';

const VISIBLE = 'pos-html-keyboard-visible';

/** Opens the keyboard for a field, or moves it there. */
export function reveal(field: Element | null, systemAlreadySuppressed = false): void {
  if (!isEligibleField(field)) return;
  if (isOpen() && keyboard.activeField === field) {
    void suppressSystemKeyboard();
    return;
  }
  stopBackspace();
  leaveFields();
  keyboard.activeField = field;
  keyboard.mode = layoutFor(field);
  keyboard.shift = false;
  if (!showPanel(keyboard.panel!)) {
    useAndroidKeyboard(field);
    return;
  }
  holdInputMode(field);
  if (!systemAlreadySuppressed) void suppressSystemKeyboard();
  keepInView(field);
}

/** Closes the keyboard and takes the focus from its field. */
export function closeKeyboard(): void {
  const field = keyboard.activeField;
  putAway();
  if (field && hasFocus(field)) field.blur();
  releaseSystemKeyboard();
}

/** For fields with keys of their own on the page: no keyboard opens for them. */
export function holdForKeypad(field: HTMLElement): void {
  if (keyboard.dedicatedField === field) return;
  if (isOpen()) closeKeyboard();
  restoreInputMode(keyboard.dedicatedField);
  keyboard.dedicatedField = field;
  holdInputMode(field);
  void suppressSystemKeyboard();
}

/** Gives the field back to the system's keyboard. */
export function useAndroidKeyboard(field: Element | null = keyboard.activeField): void {
  putAway();
  releaseSystemKeyboard(!!field && hasFocus(field));
}

/** For views that replace the page's content; true when the keyboard was open. */
export function dismissForBack(): boolean {
  const wasOpen = isOpen();
  if (wasOpen) closeKeyboard();
  return wasOpen;
}

export function focusNext(): void {
  const field = keyboard.activeField!;
  const scope = field.closest('form, .pos-dialog-frame');
  const fields = [...(scope?.querySelectorAll<TextField>('input, textarea') ?? [])].filter(
    candidate => inputModeFor(candidate) !== 'none' && visibleField(candidate),
  );
  const next = fields[fields.indexOf(field) + 1];
  if (next) {
    reveal(next);
    focusInPlace(next);
    // Like the Tab key: what is typed takes the place of what stands there.
    if (next.localName === 'input') next.select();
  } else closeKeyboard();
}

function putAway(): void {
  stopBackspace();
  leaveFields();
  keyboard.mode = 'letters';
  keyboard.shift = false;
  if (keyboard.panel) keyboard.panel.hidden = true;
  document.body.classList.remove(VISIBLE);
  updateInset();
}

function leaveFields(): void {
  finishComposition();
  clearComposition();
  restoreInputMode(keyboard.activeField);
  restoreInputMode(keyboard.dedicatedField);
  keyboard.activeField = null;
  keyboard.dedicatedField = null;
}

/** False when nobody could see it. */
function showPanel(panel: HTMLElement): boolean {
  panel.hidden = false;
  document.body.classList.add(VISIBLE);
  try {
    renderKeys();
  } catch {
    return false;
  }
  const { top, bottom, height } = panel.getBoundingClientRect();
  return height > 0 && top < innerHeight && bottom > 0;
}

/** Brings the field to the middle of what the keyboard leaves free. */
export function keepInView(field: TextField): void {
  requestAnimationFrame(() => {
    if (keyboard.activeField !== field) return;
    const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
    field.scrollIntoView({ block: 'center', behavior: still ? 'auto' : 'smooth' });
  });
}
