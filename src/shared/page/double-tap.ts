import { isDoubleTap } from './steady-list';

/** The presses until something else came. A later one, such as a finger that only stops a scroll, begins no double tap. */
let meantBefore: PointerEvent[] = [];

/**
 * Something else lies under the finger now. Who tapped twice still meant what was there before: that second tap does
 * nothing.
 */
export function dropDoubleTap(): void {
  meantBefore = globalThis.NalvoPresses ?? [];
  document.addEventListener('click', dropSecondTap, true);
}

function dropSecondTap(event: MouseEvent): void {
  if (isDoubleTap(event, meantBefore)) {
    meantBefore = globalThis.NalvoPresses ?? [];
    event.preventDefault();
    event.stopPropagation();
    // Nor does the next Enter press what lies there.
    (event.target as Element).closest<HTMLElement>('a, button')?.blur();
  } else document.removeEventListener('click', dropSecondTap, true);
}
