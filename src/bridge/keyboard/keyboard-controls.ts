const CONTROLS = '#pos-html-keyboard, [data-auth-html-keyboard], [data-pos-keyboard-fallback]';

/** Taps on the keyboard's own controls are no taps elsewhere. */
export function isKeyboardControl(element: Element): boolean {
  return !!element.closest(CONTROLS);
}
