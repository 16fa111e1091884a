import { isOpen, keyboard } from './keyboard-state';
import { isComposing } from './pinyin-composition';
import { hasFocus, type TextField, takesText } from './text-fields';

const FIRST_REPEAT_MS = 400;
const REPEAT_MS = 65;

interface Press {
  pointerId: number;
  key: HTMLElement;
  field: TextField;
  deleteOnce: () => void;
  timer?: ReturnType<typeof setTimeout>;
}

let press: Press | undefined;

/** Deletes at once, and on and on while the key is held. */
export function startBackspace(pointerId: number, key: HTMLElement, deleteOnce: () => void): void {
  stopBackspace();
  if (!keyboard.activeField) return;
  press = { pointerId, key, field: keyboard.activeField, deleteOnce };
  key.classList.add('keyboard-held');
  try {
    key.setPointerCapture(pointerId);
  } catch {
    // The page still hears of the release.
  }
  deleteAndRepeat(press, FIRST_REPEAT_MS);
}

function deleteAndRepeat(current: Press, wait: number): void {
  current.deleteOnce();
  if (press !== current) return;
  current.timer = setTimeout(() => {
    if (canRepeat(current)) deleteAndRepeat(current, REPEAT_MS);
    else stopBackspace();
  }, wait);
}

function canRepeat({ field }: Press): boolean {
  return (
    keyboard.activeField === field &&
    isOpen() &&
    !document.hidden &&
    takesText(field) &&
    hasFocus(field) &&
    (isComposing() || (field.value !== '' && field.selectionEnd !== 0))
  );
}

/** Ends the press; with a pointer's event, only if that pointer holds the key. */
export function stopBackspace(event?: PointerEvent): void {
  if (!press || (event && event.pointerId !== press.pointerId)) return;
  const { key, pointerId, timer } = press;
  press = undefined;
  clearTimeout(timer);
  key.classList.remove('keyboard-held');
  if (key.hasPointerCapture?.(pointerId)) key.releasePointerCapture(pointerId);
}

/** A finger that slides off the key lets go of it. */
export function moveBackspace(event: PointerEvent): void {
  if (event.pointerId !== press?.pointerId) return;
  const { left, right, top, bottom } = press.key.getBoundingClientRect();
  const { clientX, clientY } = event;
  if (clientX < left || clientX > right || clientY < top || clientY > bottom) stopBackspace();
}
