import { moveBackspace, startBackspace, stopBackspace } from './held-backspace';
import { applyToken } from './keyboard-typing';

/** A finger may slip a little on its way up. */
const SLIP = 12;
const PRESSED = 'keyboard-held';

/** These change what lies under the finger, so they wait for the whole click. */
const WAITS_FOR_CLICK = /^(toggle-symbols|next|done|candidate.*)$/;

interface Press {
  pointerId: number;
  key: HTMLElement;
}

let press: Press | undefined;
/** Keys that have done their work before their click comes, if it comes at all. */
const doneAhead = new WeakSet<Element>();

/**
 * Browsers make no click of a long press, nor of two thumbs that overlap. So keys that type do it when the finger lifts
 * or the next one lands: nothing is lost, and the order stays.
 */
export function followPresses(panel: HTMLElement): void {
  // The field keeps the focus wherever the panel is touched.
  panel.addEventListener('mousedown', event => event.preventDefault());
  panel.addEventListener('contextmenu', event => event.preventDefault());
  panel.addEventListener('pointerdown', startPress);
  panel.addEventListener('lostpointercapture', event => stopBackspace(event));
  panel.addEventListener('click', event => {
    const key = keyOf(event);
    if (!key) return;
    // A click without a pointer behind it had no press.
    const isDone = doneAhead.delete(key) && event.detail !== 0;
    if (!isDone) applyToken(key.dataset['keyboardKey']!);
  });

  document.addEventListener('pointermove', moveBackspace, true);
  document.addEventListener('pointerup', event => endPress(event, isNear), true);
  document.addEventListener('pointercancel', event => endPress(event, () => false), true);
  document.addEventListener('visibilitychange', () => document.hidden && stopBackspace());
  addEventListener('blur', () => stopBackspace());
}

function startPress(event: PointerEvent): void {
  event.preventDefault();
  finishPress();
  stopBackspace();
  const key = keyOf(event);
  if (!key || event.button !== 0) return;
  const token = key.dataset['keyboardKey']!;
  doneAhead.delete(key);
  if (token === 'backspace') {
    doneAhead.add(key);
    startBackspace(event.pointerId, key, () => applyToken(token));
  } else if (!WAITS_FOR_CLICK.test(token)) {
    press = { pointerId: event.pointerId, key };
    key.classList.add(PRESSED);
  }
}

function endPress(event: PointerEvent, isMeant: (event: PointerEvent, key: HTMLElement) => boolean): void {
  stopBackspace(event);
  if (event.pointerId === press?.pointerId) finishPress(isMeant(event, press.key));
}

function finishPress(isMeant = true): void {
  if (!press) return;
  const { key } = press;
  press = undefined;
  key.classList.remove(PRESSED);
  if (!isMeant) return;
  doneAhead.add(key);
  applyToken(key.dataset['keyboardKey']!);
}

function isNear({ clientX, clientY }: PointerEvent, key: HTMLElement): boolean {
  const { left, right, top, bottom } = key.getBoundingClientRect();
  return clientX > left - SLIP && clientX < right + SLIP && clientY > top - SLIP && clientY < bottom + SLIP;
}

function keyOf(event: Event): HTMLElement | null {
  return (event.target as Element).closest<HTMLElement>('[data-keyboard-key]');
}
