/**
 * Puts rows that didn't change back in place of their new copies, and the list itself when none did: what the catalog
 * has worked out for them stays good.
 */
export function unchangedRows<Row extends { id: number }>(known: Row[] | undefined, rows: Row[]): Row[] {
  if (!known?.length) return rows;
  const inOrder = known.length === rows.length;
  const byId = inOrder ? undefined : new Map(known.map(row => [row.id, row]));
  let changed = !inOrder;
  const merged = rows.map((row, index) => {
    const before = byId ? byId.get(row.id) : known[index];
    if (before && isSame(before, row)) return before;
    changed = true;
    return row;
  });
  return changed ? merged : known;
}

function isSame(before: object, now: object): boolean {
  const names = Object.keys(now) as (keyof typeof now)[];
  return names.length === Object.keys(before).length && names.every(name => Object.is(before[name], now[name]));
}
