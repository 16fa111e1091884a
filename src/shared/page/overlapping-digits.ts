const DIGITS = /^\d+$/;

/**
 * Browsers make no click of taps that overlap, as those of two quick fingers do: an amount would lack digits. So a finger
 * that lifts types its key's digit, after those of the fingers that landed before it. Fingers that zoom type nothing.
 */
export function typeOverlappingDigits(): void {
  let pressed: { finger: number; key: HTMLElement }[] = [];
  let isOverlapping = false;

  document.addEventListener(
    'pointerdown',
    ({ isPrimary, pointerId, target }) => {
      // A finger that comes alone is the primary one.
      isOverlapping = !isPrimary;
      if (isPrimary) pressed = [];
      // The built-in keyboard's keys see to it themselves.
      const key = (target as Element).closest<HTMLElement>('button:not([data-keyboard-key])');
      if (key && DIGITS.test(key.textContent.trim())) pressed.push({ finger: pointerId, key });
    },
    true,
  );
  document.addEventListener(
    'pointerup',
    ({ pointerId }) => {
      const typed = pressed.splice(0, pressed.findIndex(({ finger }) => finger === pointerId) + 1);
      if (isOverlapping) for (const { key } of typed) key.click();
    },
    true,
  );
  document.addEventListener('pointercancel', () => (pressed = []), true);
}
