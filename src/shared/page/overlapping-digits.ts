const DIGITS = /^\d+$/;

/**
 * Browsers make no click of taps that overlap, as those of two quick fingers do: an amount would lack digits. So a key's
 * digit counts when the next finger lands, or else when its own lifts, and they stay in their order.
 */
export function typeOverlappingDigits(): void {
  let last: { finger: number; key: HTMLElement } | null = null;
  let isOverlapping = false;
  const lift = ({ type, pointerId }: PointerEvent) => {
    if (last?.finger !== pointerId) return;
    if (isOverlapping && type === 'pointerup') last.key.click();
    last = null;
  };

  document.addEventListener(
    'pointerdown',
    ({ isPrimary, pointerId, target }) => {
      // A finger that comes alone is the primary one.
      isOverlapping = !isPrimary;
      if (isOverlapping) last?.key.click();
      const key = (target as Element).closest('button');
      last = key && DIGITS.test(key.textContent.trim()) ? { finger: pointerId, key } : null;
    },
    true,
  );
  document.addEventListener('pointerup', lift, true);
  document.addEventListener('pointercancel', lift, true);
}
