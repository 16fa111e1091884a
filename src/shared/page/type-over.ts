/** `data-amount` marks amounts whose fields follow rules of their own. */
const NUMBERS = 'input[type="number"], input[data-number], input[data-amount], .stepper input';

/**
 * What is typed into a number takes its place: who taps a quantity of 1 and types 735 wants 735, not 1735, and who comes
 * back to an amount and types wants that one. Only a second tap between two digits places the caret, to correct one.
 */
export function typeOverNumbers(): void {
  let tapped: EventTarget | null = null;
  let afterClick: (() => void) | null = null;
  const forget = () => {
    tapped = null;
  };
  const endClick = () => {
    afterClick?.();
    afterClick = null;
  };
  document.addEventListener('focusin', forget);
  document.addEventListener('input', forget);
  // Quick fingers type before a busy page comes to its timers.
  document.addEventListener('keydown', endClick, true);
  document.addEventListener('click', ({ target }) => {
    const field = target as HTMLInputElement;
    const isSecond = field === tapped;
    tapped = field;
    if (!field.matches(NUMBERS)) return;
    // Whoever has drawn the mouse over one digit corrects that.
    const chosen = String(getSelection()).length;
    if (chosen && chosen < field.value.length) return;
    const takeOver = () => (isSecond && isBetweenDigits(field)) || field.select();
    takeOver();
    // A click into what was selected takes that away when it is over.
    const { value } = field;
    afterClick = () => field.value === value && document.activeElement === field && takeOver();
    setTimeout(endClick);
  });
}

/** Browsers don't tell where the caret stands in number fields of their own. */
function isBetweenDigits({ value, selectionStart, selectionEnd }: HTMLInputElement): boolean {
  return !!selectionStart && selectionStart === selectionEnd && selectionStart < value.length;
}
