/*
 * Decides, from focus, taps and removals in the document, whether a text field gets Android's
 * keyboard, the built-in one or the page's own keypad. Focus goes through enter, which claims a
 * keypad field, opens the built-in keyboard where it is preferred, and otherwise lets go of the
 * field held before. A tap runs from startTap to finishTap, or to giveTapUp when no click comes,
 * and Android's keyboard is tried only at the click. In between, keyboard.pointerActionPending
 * keeps a mere change of focus from closing the built-in keyboard.
 */
import { cancelAttempt, pendingAttempt } from './android-attempt';
import { prefersBuiltIn } from './built-in-preference';
import { belongsToFallback, fallbackFieldIsGone, updateFallback } from './fallback-button';
import { hasDedicatedKeypad, isEligibleField, managesKeyboard } from './field-policy';
import { restoreInputMode } from './input-modes';
import { isKeyboardControl } from './keyboard-controls';
import { closeKeyboard, holdForKeypad } from './keyboard-opening';
import { isOpen, keyboard } from './keyboard-state';
import { openBuiltInForField } from './open-built-in';
import { finishComposition } from './pinyin-composition';
import { releaseSystemKeyboard } from './system-keyboard';
import { startTapOn, tappedElement } from './tap-target';
import { focusInPlace, hasFocus, isTextControl, type TextField } from './text-fields';
import { tryAndroidKeyboard } from './try-android-keyboard';
import { followViewport } from './visible-viewport';

/** So long may a tap's click come after the finger has lifted. */
const TOUCH_CLICK_GRACE_MS = 350;

let androidHost = false;
/**
 * Started by giveTapUp; the next press or click outside the keyboard's controls clears it, so that
 * an old tap can't end a newer one.
 */
let releaseTimer: ReturnType<typeof setTimeout> | undefined;

/** Fields are typed with the system's keyboard; the built-in one opens where it is wanted, or where that one fails. */
export function installAndroidKeyboard(isAndroidHost: boolean): void {
  androidHost = isAndroidHost;
  if (androidHost) followViewport();
  // In the capture phase, these run before the page's own handlers on the element, even if those
  // stop the event.
  const listen = (name: string, listener: (target: Element) => void) =>
    document.addEventListener(name, event => listener(event.target as Element), true);
  listen('focusin', enter);
  listen('focusout', leave);
  listen('pointerdown', startTap);
  document.addEventListener('click', finishTap, true);
  listen('pointerup', () => giveTapUp(TOUCH_CLICK_GRACE_MS));
  listen('pointercancel', () => giveTapUp(0));
  listen('visibilitychange', () => document.hidden && rest());
  new MutationObserver(followRemovals).observe(document.body, { childList: true, subtree: true });
  // A field that has the focus already sends no focusin.
  enter(document.activeElement);
}

/** On other hosts, the page can't keep the system's keyboard away. */
function usesPageKeypad(element: Element | null): element is TextField {
  return androidHost && isTextControl(element) && hasDedicatedKeypad(element);
}

/** A tap on it brings up Android's keyboard. */
function usesAndroidKeyboard(element: Element | null): element is TextField {
  return androidHost && !prefersBuiltIn() && managesKeyboard(element);
}

function usesBuiltIn(element: Element | null): boolean {
  return prefersBuiltIn() && managesKeyboard(element);
}

function enter(element: Element | null): void {
  updateFallback(element);
  if (usesPageKeypad(element)) {
    claim(element);
    return;
  }
  // An attempt for this same field goes on; moving to another element ends it.
  if (pendingAttempt()?.field !== element) cancelAttempt();
  if (usesBuiltIn(element)) openFor(element);
  else leaveFieldsFor(element);
}

function openFor(element: Element | null): void {
  if (element !== keyboard.activeField) openBuiltInForField(element);
}

function leaveFieldsFor(element: Element | null): void {
  // During a tap elsewhere the keyboard stays; finishTap or giveTapUp settles it later.
  if (keyboard.activeField && element !== keyboard.activeField && !keyboard.pointerActionPending) closeKeyboard();
  if (!keyboard.dedicatedField) return;
  restoreInputMode(keyboard.dedicatedField);
  keyboard.dedicatedField = null;
  releaseSystemKeyboard(isEligibleField(element));
}

function claim(field: TextField): void {
  cancelAttempt();
  holdForKeypad(field);
}

/**
 * While focusout runs, the next element doesn't have the focus yet, so whatever depends on
 * document.activeElement waits for a timeout. An attempt for the field left needs no such look and
 * ends at once.
 */
function leave(element: Element): void {
  if (belongsToFallback(element)) setTimeout(() => updateFallback(document.activeElement));
  if (pendingAttempt()?.field === element) cancelAttempt();
  if (keyboard.dedicatedField === element) setTimeout(() => enter(document.activeElement));
  if (keyboard.activeField === element) setTimeout(() => !keyboard.pointerActionPending && closeIfLeft());
}

function startTap(element: Element): void {
  startTapOn(element);
  if (isKeyboardControl(element)) return;
  clearTimeout(releaseTimer);
  if (pendingAttempt()?.field !== element) cancelAttempt();
  // With a price being edited, pressing a button gives true, and pressing the price field again
  // gives false.
  keyboard.pointerActionPending = !!keyboard.activeField && element !== keyboard.activeField;
  // Before the focus comes, and Android's keyboard with it. While the built-in one is open, Android's is away anyway, and
  // closing it now would move the page under the finger.
  if (usesPageKeypad(element) && !isOpen()) claim(element);
}

function finishTap(click: Event): void {
  const element = tappedElement(click);
  if (isKeyboardControl(element)) return;
  clearTimeout(releaseTimer);
  const wasPending = keyboard.pointerActionPending;
  keyboard.pointerActionPending = false;
  const wantsAndroid = usesAndroidKeyboard(element);
  if (!usesBuiltIn(element)) updateFallback(document.activeElement);

  const edited = keyboard.activeField;
  if (wasPending && edited && edited !== element) {
    // A button saves what the field holds by now.
    finishComposition();
    // Android's keyboard is about to be tried, so the built-in one goes first. Otherwise the
    // page's click handlers run before the timeout, which closes nothing if another field has
    // become active by then.
    if (wantsAndroid) closeKeyboard();
    // What the tap does may still need the field.
    else setTimeout(() => keyboard.activeField === edited && closeKeyboard());
  }
  // A click made by a script settles a pending tap, but opens no keyboard.
  if (!click.isTrusted) return;
  if (usesBuiltIn(element)) openFor(element);
  else if (wantsAndroid && element !== keyboard.activeField) {
    focusInPlace(element);
    // The focus may have been refused or moved on. The check is handed over as a function, since
    // its answer can change while the attempt runs.
    if (hasFocus(element)) void tryAndroidKeyboard(element, isStillWanted);
  }
}

function isStillWanted(field: TextField): boolean {
  return field.isConnected && hasFocus(field) && usesAndroidKeyboard(field) && !document.hidden;
}

/** A press that makes no click, such as a drag, is no tap elsewhere. */
function giveTapUp(wait: number): void {
  if (!keyboard.pointerActionPending) return;
  clearTimeout(releaseTimer);
  releaseTimer = setTimeout(() => {
    if (!keyboard.pointerActionPending) return;
    keyboard.pointerActionPending = false;
    closeIfLeft();
  }, wait);
}

function closeIfLeft(): void {
  if (keyboard.activeField && !hasFocus(keyboard.activeField)) closeKeyboard();
}

/**
 * Without a field, isConnected is undefined rather than false, so nothing happens for it.
 */
function followRemovals(): void {
  if (fallbackFieldIsGone()) updateFallback(null);
  if (keyboard.dedicatedField?.isConnected === false) enter(document.activeElement);
  if (pendingAttempt()?.field.isConnected === false) cancelAttempt();
  if (keyboard.activeField?.isConnected === false) closeKeyboard();
}

function rest(): void {
  updateFallback(null);
  cancelAttempt();
  if (isOpen()) closeKeyboard();
}
