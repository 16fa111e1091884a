import { hasDedicatedKeypad, isEligibleField, visibleField } from './field-policy';
import { initializeKeyboard } from './initialize-keyboard';
import { isKeyboardControl } from './keyboard-controls';
import { closeKeyboard, holdForKeypad, reveal, useAndroidKeyboard } from './keyboard-opening';
import { keyboard } from './keyboard-state';
import { startTapOn, tappedElement } from './tap-target';
import { hasFocus } from './text-fields';

/** The built-in keyboard serves every field; the system's keyboard none. */
export function installBuiltInMode(): void {
  initializeKeyboard();
  const listen = (name: string, listener: (target: Element) => void) =>
    document.addEventListener(name, event => listener(event.target as Element), true);
  listen('focusin', enter);
  listen('focusout', target => {
    if (target === keyboard.activeField || target === keyboard.dedicatedField) setTimeout(closeIfLeft);
  });
  listen('pointerdown', startTap);
  document.addEventListener('click', finishTap, true);
  listen('pointerup', () => giveTapUpAfter(CLICK_DELAY_MS));
  listen('pointercancel', () => giveTapUpAfter(0));
  new MutationObserver(() => {
    if ([keyboard.activeField, keyboard.dedicatedField].some(field => field?.isConnected === false)) closeKeyboard();
  }).observe(document.body, { childList: true, subtree: true });
  addEventListener('error', ({ error }) => {
    // Whatever broke, people can go on typing. Browsers also report late resize notices here, without an error.
    if (error && isInUse()) useAndroidKeyboard();
  });
  if (visibleField(document.activeElement)) reveal(document.activeElement);
}

function isInUse(): boolean {
  return !!(keyboard.activeField || keyboard.dedicatedField);
}

function enter(element: Element): void {
  if (isEligibleField(element)) reveal(element);
  else if (hasDedicatedKeypad(element)) holdForKeypad(element as HTMLElement);
  else if (isInUse() && !keyboard.pointerActionPending && !isKeyboardControl(element)) closeKeyboard();
}

/** So long a click may take to follow the lifted finger. */
const CLICK_DELAY_MS = 300;
let givingUp: ReturnType<typeof setTimeout> | undefined;

/** The keyboard opens with the focus: any sooner, and it would come up under the finger and take the tap. */
function startTap(element: Element): void {
  clearTimeout(givingUp);
  startTapOn(element);
  if (isKeyboardControl(element)) return;
  keyboard.pointerActionPending = !!keyboard.activeField && !isEligibleField(element);
}

/** A button that was tapped has done its work by now; without its click, the page under it would have moved. */
function finishTap(click: Event): void {
  const element = tappedElement(click);
  const leaves = keyboard.pointerActionPending && !isEligibleField(element);
  keyboard.pointerActionPending = false;
  if (!leaves && element !== keyboard.activeField) reveal(element);
  else if (leaves && keyboard.activeField) closeKeyboard();
}

function giveTapUpAfter(delay: number): void {
  clearTimeout(givingUp);
  givingUp = setTimeout(giveTapUp, delay);
}

function giveTapUp(): void {
  if (!keyboard.pointerActionPending) return;
  keyboard.pointerActionPending = false;
  closeIfLeft();
}

function closeIfLeft(): void {
  const isLeft = (field: Element | null) => !!field && !(field.isConnected && hasFocus(field));
  if (isLeft(keyboard.dedicatedField) || (isLeft(keyboard.activeField) && !keyboard.pointerActionPending))
    closeKeyboard();
}
