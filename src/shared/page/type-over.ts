const NUMBERS = 'input[type="number"], input[data-number], .money input, .stepper input';

/**
 * What is typed into a number takes its place: who taps a quantity of 1 and types 735 wants 735, not 1735. Another tap
 * places the caret.
 */
export function typeOverNumbers(): void {
  let entered: EventTarget | null = null;
  document.addEventListener('focusin', ({ target }) => {
    entered = target;
  });
  document.addEventListener('input', () => {
    entered = null;
  });
  document.addEventListener('click', ({ target }) => {
    const field = target as HTMLInputElement;
    const isEntered = field === entered;
    entered = null;
    if (!isEntered || !field.matches(NUMBERS)) return;
    // Whoever has drawn the mouse over one digit corrects that.
    const chosen = String(getSelection()).length;
    if (chosen && chosen < field.value.length) return;
    field.select();
    // A click into what the Tab key had selected takes that away again when it is over.
    const { value } = field;
    setTimeout(() => field.value === value && document.activeElement === field && field.select());
  });
}
