/** After lifting the finger the press may take so long to arrive; if it doesn't, there is none. */
const PRESS_DELAY = 300;

let isPressed = false;
let ending: ReturnType<typeof setTimeout> | undefined;
const waiting = new Set<() => void>();

/**
 * Runs work that moves or replaces products once no finger is on them: a press that began on one product must neither
 * get lost nor reach another. The same work waits only once.
 */
export function whenReleased(work: () => void): void {
  waiting.add(work);
  if (!isPressed) runWaiting();
}

/** The same for work that can await it. */
export function productsReleased(): Promise<void> {
  return new Promise(whenReleased);
}

/** Follows presses on the products; calling it again for the same grid changes nothing. */
export function followPresses(grid: Element): void {
  grid.addEventListener('pointerdown', begin, { passive: true });
}

function begin(): void {
  isPressed = true;
  clearTimeout(ending);
  document.addEventListener('pointerup', expectPress, true);
  document.addEventListener('click', endSoon, true);
  document.addEventListener('pointercancel', end, true);
}

function expectPress(): void {
  clearTimeout(ending);
  ending = setTimeout(end, PRESS_DELAY);
}

/** First the press does its work. */
function endSoon(): void {
  clearTimeout(ending);
  ending = setTimeout(end);
}

function end(): void {
  clearTimeout(ending);
  isPressed = false;
  document.removeEventListener('pointerup', expectPress, true);
  document.removeEventListener('click', endSoon, true);
  document.removeEventListener('pointercancel', end, true);
  runWaiting();
}

function runWaiting(): void {
  const works = [...waiting];
  waiting.clear();
  for (const work of works) work();
}
