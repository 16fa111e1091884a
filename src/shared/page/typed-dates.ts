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
  let pressed: EventTarget | null = null;
  let waiting: HTMLInputElement | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** The one that is there when somebody turns to its field: it stays if no other can be read. */
  let month = '';
  document.addEventListener('focusin', ({ target }) => (month = (target as HTMLInputElement).value));
  const tell = () => {
    clearTimeout(timer);
    const field = waiting;
    // Otherwise it would be held back again.
    waiting = pressed = null;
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
    ({ target }) => {
      isTyping = false;
      pressed = target;
      if (waiting) wait();
    },
    true,
  );
  for (const end of ['pointerup', 'pointercancel']) document.addEventListener(end, () => (pressed = null), true);
  // A page that is drawn anew under a press would swallow it: then the date comes with the click, and before what that does.
  document.addEventListener('focusout', () => waiting && !pressed && tell(), true);
  document.addEventListener('click', ({ target }) => waiting && target !== waiting && tell(), true);
  document.addEventListener(
    'change',
    event => {
      const field = event.target as HTMLInputElement;
      // Firefox, and Safari on a Mac, have no field for a month but one for text.
      if (field.matches(MONTHS) && field.type === 'text' && field.value)
        month = field.value = monthIn(field.value) ?? month;
      // Safari tells of what was typed only as something else is pressed.
      const isLeft = !!pressed && pressed !== field;
      if (!(isTyping || isLeft) || !field.matches(DATES)) return;
      event.stopImmediatePropagation();
      waiting = field;
      wait();
    },
    true,
  );
}

const NAMES = ['jan', 'feb', 'mar', 'apr', 'may mei', 'jun', 'jul', 'aug agu agt', 'sep', 'oct okt', 'nov', 'dec des'];

/** What fields for a month hold, of "2026-12", "12/2026", "12/26", "Dec 2026" or "Desember 2026"; none of anything else. */
function monthIn(text: string): string | undefined {
  const monthFirst = text.trim().replace(/^(\d{4})\W+(\w+)/, '$2 $1');
  const [, month = '', century = '20', year] = /^(\d\d?|[a-z]{3,})\W+(\d\d)?(\d\d)\W*$/i.exec(monthFirst) ?? [];
  const name = month.slice(0, 3).toLowerCase();
  const number = Number(month) || NAMES.findIndex(names => names.includes(name)) + 1;
  return year && number >= 1 && number <= 12 ? `${century}${year}-${String(number).padStart(2, '0')}` : undefined;
}
