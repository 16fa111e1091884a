import { refreshPosProductGrid } from './products/product-grid';

/** Nobody taps or types for this long. */
const QUIET = 300;

const due = new Map<object, () => boolean>();
let timer: ReturnType<typeof setTimeout> | undefined;
let isJustSet = false;

/** Whether these are the very same rows in the same order; quick even for ten thousand. */
export function sameRows(before: readonly object[], rows: readonly object[]): boolean {
  if (before.length !== rows.length) return false;
  for (let place = 0; place < rows.length; place++) if (rows[place] !== before[place]) return false;
  return true;
}

/**
 * Looks into every row for a change in its place, which would hold up a repaint: so it follows once nobody works.
 * `isCurrent` forgets what was made from the rows when it finds one, and the products are drawn anew.
 */
export function lookIntoRowsLater(memo: object, isCurrent: () => boolean): void {
  due.set(memo, isCurrent);
  // A repaint asks for half a dozen lists: one timer serves them.
  if (isJustSet) return;
  isJustSet = true;
  queueMicrotask(() => (isJustSet = false));
  clearTimeout(timer);
  timer = setTimeout(look, QUIET);
}

function look(): void {
  const checks = [...due.values()];
  due.clear();
  if (checks.filter(isCurrent => !isCurrent()).length) refreshPosProductGrid();
}
