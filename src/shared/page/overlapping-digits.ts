const DIGITS = /^\d+$/;

/**
 * Browsers make no click of taps that overlap, as those of two quick fingers do: an amount would lack digits. So a finger
 * that lifts types its key's digit, after those of the fingers that landed before it. Fingers that zoom type nothing.
 */
export function typeOverlappingDigits(): void {
  let pressed: { finger: number; key: HTMLElement }[] = [];
  let isOverlapping = false;
  /** Typed here since a finger came alone. Should a browser make a click of such a tap after all, it is one too many. */
  let typed: HTMLElement[] = [];
  const listen = (type: string, heard: (event: PointerEvent) => void) =>
    document.addEventListener(type, heard as EventListener, true);

  listen('pointerdown', ({ isPrimary, pointerId, target }) => {
    // A finger that comes alone is the primary one.
    isOverlapping = !isPrimary;
    if (isPrimary) pressed = [];
    const key = digitKey(target);
    if (key) pressed.push({ finger: pointerId, key });
  });
  listen('pointerup', ({ pointerId }) => {
    if (!isOverlapping) {
      // Its own click comes next.
      typed = [];
      return;
    }
    const lifted = pressed.splice(0, pressed.findIndex(({ finger }) => finger === pointerId) + 1);
    for (const { key } of lifted) key.click();
    typed.push(...lifted.map(({ key }) => key));
  });
  listen('pointercancel', () => {
    pressed = [];
  });
  listen('click', event => {
    // What is pressed from here, or with Enter, counts no presses. The keys may have been drawn anew.
    if (!event.detail || !typed.some(key => key.isEqualNode(digitKey(event.target)))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  });
}

/** The built-in keyboard's keys see to it themselves. */
function digitKey(target: EventTarget | null): HTMLElement | null {
  const key = (target as Element).closest<HTMLElement>('button:not([data-keyboard-key])');
  return key && DIGITS.test(key.textContent.trim()) ? key : null;
}
