import { isDoubleTap, SETTLED_AFTER_MS } from './steady-list';

/** The presses until something else came. A later one, such as a finger that only stops a scroll, begins no double tap. */
let meantBefore: PointerEvent[] = [];
/** When the last one began that was there as something else came. */
let changedAfter = 0;

/**
 * Something else lies under the finger now. Who tapped twice still meant what was there before: that second tap does
 * nothing.
 */
export function dropDoubleTap(): void {
  meantBefore = globalThis.NalvoPresses ?? [];
  changedAfter = meantBefore[0]?.timeStamp ?? 0;
  document.addEventListener('click', dropSecondTap, true);
}

function dropSecondTap(event: MouseEvent): void {
  // Whoever taps on means what is there by now. Of a mouse's clicks, the browser says how long they belong together.
  const isLater = event.detail < 2 && event.timeStamp - changedAfter > SETTLED_AFTER_MS;
  if (!isLater && isDoubleTap(event, meantBefore)) {
    meantBefore = globalThis.NalvoPresses ?? [];
    event.preventDefault();
    event.stopPropagation();
    // Nor does the next Enter press what lies there.
    (event.target as Element).closest<HTMLElement>('a, button')?.blur();
  } else document.removeEventListener('click', dropSecondTap, true);
}
