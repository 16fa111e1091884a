const MONTHS = 'input[type="month"]';
const DATES = `input[type="date"], ${MONTHS}`;
/** How long somebody may look for the next key. */
const PAUSE_MS = 1200;

/**
 * A date that is typed is told of as a whole: at a pause, with Enter, or when its field is left. Browsers tell of each part,
 * and a page that is drawn anew for "December" takes the field away from the year.
 */
export function awaitTypedDates(): void {
  let isTyping = false;
  let isPressing = false;
  let waiting: HTMLInputElement | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tell = () => {
    clearTimeout(timer);
    const field = waiting;
    waiting = null;
    isTyping = false;
    if (field?.isConnected) field.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(tell, PAUSE_MS);
  };
  document.addEventListener(
    'keydown',
    ({ key, target }) => {
      isTyping = (target as Element).matches(DATES) && key !== 'Enter';
      if (!waiting) return;
      if (isTyping) wait();
      else tell();
    },
    true,
  );
  // Days that are pressed in the browser's calendar count at once.
  document.addEventListener(
    'pointerdown',
    () => {
      isTyping = false;
      isPressing = true;
      if (waiting) wait();
    },
    true,
  );
  for (const end of ['pointerup', 'pointercancel']) document.addEventListener(end, () => (isPressing = false), true);
  // A page that is drawn anew under a press would swallow it: then the date comes with the click, and before what that does.
  document.addEventListener('focusout', () => waiting && !isPressing && tell(), true);
  document.addEventListener('click', ({ target }) => waiting && target !== waiting && tell(), true);
  document.addEventListener(
    'change',
    event => {
      const field = event.target as HTMLInputElement;
      if (field.matches(MONTHS)) completeMonth(field);
      if (!isTyping || !field.matches(DATES)) return;
      event.stopImmediatePropagation();
      waiting = field;
      wait();
    },
    true,
  );
}

/**
 * Firefox, and Safari on a Mac, have no field for a month but one for text: there 12/2026 counts as 2026-12, and what is no
 * month leaves the one before.
 */
function completeMonth(field: HTMLInputElement): void {
  if (field.type !== 'text' || !field.value.trim()) return;
  const numbers = field.value.match(/\d+/g) ?? [];
  const year = numbers.find(({ length }) => length === 4);
  const month = Number(numbers.find(({ length }) => length < 3));
  if (year && month >= 1 && month <= 12) field.defaultValue = `${year}-${String(month).padStart(2, '0')}`;
  field.value = field.defaultValue;
}
