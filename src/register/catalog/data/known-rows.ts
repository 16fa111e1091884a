/** Which row of the service each of the register's rows was made from. */
const sources = new WeakMap<object, object>();

/**
 * The service's rows with what the register adds to them. A row that comes out as it was stays the same object, and so
 * does a list without a change: what the catalog has worked out for them holds on.
 */
export function extendedRows<Row extends { id: number }>(
  rows: Row[],
  known: Row[] | undefined,
  addTo: (row: Row) => Partial<Row>,
): Row[] {
  let changed = known?.length !== rows.length;
  const extended = rows.map((row, index) => {
    const added = addTo(row);
    const before = known?.[index];
    if (before && sources.get(before) === row && holds(before, row, added) && holds(before, added)) return before;
    changed = true;
    const now = { ...row, ...added };
    sources.set(now, row);
    return now;
  });
  return changed || !known ? extended : known;
}

/** A changed price, for one, is also written into the rows that are there. */
function holds<Row extends object>(row: Row, fields: Partial<Row>, except: Partial<Row> = {}): boolean {
  for (const name in fields) if (row[name] !== fields[name] && !(name in except)) return false;
  return true;
}
