import { isDoubleTap } from './steady-list';

/**
 * Something else lies under the finger now. Who tapped twice still meant what was there before: that second tap does
 * nothing.
 */
export function dropDoubleTap(): void {
  document.addEventListener('click', dropSecondTap, true);
}

function dropSecondTap(event: MouseEvent): void {
  if (isDoubleTap(event)) {
    event.preventDefault();
    event.stopPropagation();
    // Nor does the next Enter press what lies there.
    (event.target as Element).closest<HTMLElement>('a, button')?.blur();
  } else document.removeEventListener('click', dropSecondTap, true);
}
