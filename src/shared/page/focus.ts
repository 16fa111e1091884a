const CONTROLS = 'button, input:not([type="hidden"]), select, textarea, summary, a[href], [tabindex="0"]';
const OUT_OF_SIGHT = '[hidden], details:not([open]) > :not(summary)';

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
