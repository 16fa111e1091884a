let pressed: Element | null = null;

export function startTapOn(element: Element): void {
  pressed = element;
}

/**
 * What the finger was on. The page moves when the keyboard opens, so the click of the very tap that opened it may find
 * something else there.
 */
export function tappedElement(click: Event): Element {
  const element = pressed?.isConnected ? pressed : (click.target as Element);
  pressed = null;
  return element;
}
