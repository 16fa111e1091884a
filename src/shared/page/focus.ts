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

/** What is pressed. A field of text would bring up a phone's keyboard. */
const PRESSED = 'button, a, summary, select, [type="checkbox"], [type="radio"]';
/** What of a control may be another after it was pressed. */
const PASSING = /^(class|style|title|disabled|checked|open|aria-.*)$/;

type Found = () => HTMLElement | undefined;

/**
 * Whoever works with the keyboard goes on where they were, once that part of the page is drawn anew. Nobody is taken from
 * where they are by then.
 */
export function keepPlace(page: HTMLElement, isKept: () => boolean): void {
  let focused: Element | undefined;
  let again: Found | undefined;
  const observer = new MutationObserver(() => {
    if (!again || focused?.isConnected) return;
    const { activeElement } = document;
    if (activeElement === document.body || activeElement === page) again()?.focus({ preventScroll: true });
  });
  /** What is drawn is only watched for somebody who has a place: the register has none to keep. */
  const keep = (found?: Found) => {
    again = found;
    if (found) observer.observe(document.body, { childList: true, subtree: true });
    else observer.disconnect();
  };
  page.addEventListener('focusin', ({ target }) => {
    // The page as a whole gets it when nothing else has it.
    if (target === page) return;
    focused = target as Element;
    keep(isKept() && focused.matches(PRESSED) ? placeOf(focused, page) : undefined);
  });
  // A press beside all controls leaves them.
  document.addEventListener('pointerdown', () => keep());
}

/** Finds the control that stands for this one: in the same record's row, or called the same, among as many alike. */
function placeOf(control: Element, page: ParentNode): Found {
  const { hash } = location;
  const name = nameOf(control);
  const row = control.closest<HTMLElement>('tr[data-row]')?.dataset['row'];
  const lasting = [...control.attributes].filter(({ name }) => !PASSING.test(name));
  const marks = lasting.map(({ name, value }) => `[${name}=${JSON.stringify(value)}]`).join('');
  const selector = `${row === undefined ? '' : `[data-row=${JSON.stringify(row)}] `}${control.localName}${marks}`;
  const alike = () => {
    const marked = [...page.querySelectorAll<HTMLElement>(selector)];
    // A record may have got another name.
    return row === undefined ? marked.filter(other => nameOf(other) === name) : marked;
  };
  const before = alike();
  const [count, place] = [before.length, before.indexOf(control as HTMLElement)];
  return () => {
    const now = hash === location.hash ? alike() : [];
    return now.length === count ? now[place] : undefined;
  };
}

function nameOf(control: Element): string | null {
  return control.getAttribute('aria-label') ?? control.textContent;
}

const OF_WORDS = /^(Enter|Escape|Tab|Arrow)/;
/** The code of every key that an input method takes. Phones compose all words, but their Enter keeps its own. */
const TAKEN = 229;

/** The keys that take, change or drop a Chinese word are none of the page's: Enter would pay, and Escape close a dialog. */
export function leaveKeysToWords(): void {
  const hide = (event: KeyboardEvent) => {
    if (event.keyCode === TAKEN && OF_WORDS.test(event.key)) event.stopImmediatePropagation();
  };
  addEventListener('keydown', hide, true);
}

/** A key that is still held presses only what it was pressed on, not what has the focus since. */
export function pressOnce(): void {
  let pressed: EventTarget | null = null;
  const hold = (event: KeyboardEvent) => {
    if (!event.repeat) pressed = event.target;
    else if (event.key === 'Enter' && event.target !== pressed) event.preventDefault();
  };
  addEventListener('keydown', hold, true);
}
