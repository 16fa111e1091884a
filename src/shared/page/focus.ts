const CONTROLS = 'button, input:not([type="hidden"]), select, textarea, summary, a[href], [tabindex="0"]';
const OUT_OF_SIGHT = '[hidden], details:not([open]) > :not(summary)';

const PRESSED = 'button, a, summary, select, [type="checkbox"], [type="radio"]';
/** What of a control may be another after it was pressed. */
const PASSING = /^(class|style|title|disabled|checked|open|aria-.*)$/;

/**
 * The control that was pressed, once its place is drawn anew: the one that is named as it was, where no other is. A field of
 * text isn't looked for: it would bring up a keyboard.
 */
export function controlAgain(control: Element | null, host: ParentNode): HTMLElement | undefined {
  if (!control?.matches(PRESSED)) return undefined;
  const lasting = [...control.attributes].filter(({ name }) => !PASSING.test(name));
  const names = lasting.map(({ name, value }) => `[${name}=${JSON.stringify(value)}]`);
  const [found, another] = host.querySelectorAll<HTMLElement>(control.localName + names.join(''));
  return another ? undefined : found;
}

/** Lets Tab go around inside a dialog. */
export function keepFocusInside(dialog: Element, event: KeyboardEvent): void {
  const controls = [...dialog.querySelectorAll<HTMLElement>(CONTROLS)].filter(
    control => !control.matches(':disabled') && !control.closest(OUT_OF_SIGHT),
  );
  const [first, last] = [controls[0], controls[controls.length - 1]];
  const focused = document.activeElement;
  const leaves = focused === (event.shiftKey ? first : last);
  if (!leaves && focused !== dialog && dialog.contains(focused)) return;
  event.preventDefault();
  (event.shiftKey ? last : first)?.focus();
}
