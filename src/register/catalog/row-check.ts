import { registerCatalog } from '../../subsystems';

/** Nobody taps or types for this long. */
const QUIET = 300;

const due = new Map<object, () => boolean>();
let isWaiting = false;
let lastUse = 0;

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
  lastUse = Date.now();
  if (isWaiting) return;
  isWaiting = true;
  setTimeout(look, QUIET);
}

function look(): void {
  const rest = lastUse + QUIET - Date.now();
  // More than that is a clock that was set back.
  if (rest > 0 && rest <= QUIET) {
    setTimeout(look, rest);
    return;
  }
  isWaiting = false;
  const checks = [...due.values()];
  due.clear();
  if (checks.filter(isCurrent => !isCurrent()).length) registerCatalog.refreshPosProductGrid();
}
