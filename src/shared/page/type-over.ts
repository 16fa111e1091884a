/** `data-amount` marks amounts whose fields follow rules of their own. */
const NUMBERS = 'input[type="number"], input[data-number], input[data-amount], .stepper input';

/**
 * What is typed into a number takes its place, however often it was tapped before: a caret within an amount makes
 * millions of thousands. Arrow keys, and the mouse drawn over a digit, still correct a single one.
 */
export function typeOverNumbers(): void {
  let afterClick: (() => void) | null = null;
  const endClick = () => {
    afterClick?.();
    afterClick = null;
  };
  // Quick fingers type before a busy page comes to its timers.
  document.addEventListener('keydown', endClick, true);
  document.addEventListener('click', ({ target }) => {
    const field = target as HTMLInputElement;
    if (!field.matches(NUMBERS)) return;
    const chosen = String(getSelection()).length;
    if (chosen && chosen < field.value.length) return;
    field.select();
    // A click into what was selected takes that away when it is over.
    const { value } = field;
    afterClick = () => field.value === value && document.activeElement === field && field.select();
    setTimeout(endClick);
  });
}

/**
 * The wheel scrolls the page. A number that has the focus would be counted up or down instead, unless it is read-only; it
 * keeps the focus for whoever is still typing.
 */
export function keepNumbersFromWheel(): void {
  let held: HTMLInputElement | null = null;
  const release = () => {
    if (held) held.readOnly = false;
    held = null;
  };
  const hold = ({ target }: Event) => {
    const field = target as HTMLInputElement;
    if (field.type !== 'number' || field !== document.activeElement || field.readOnly) return;
    held = field;
    field.readOnly = true;
    setTimeout(release);
  };
  document.addEventListener('wheel', hold, { passive: true, capture: true });
  document.addEventListener('keydown', release, true);
}
