/** What became of the service's rows, and of its lists, the last time. */
const known = new WeakMap<object, object>();

/**
 * The service's rows with what the register adds to them. A row that comes out as it was stays the same object, and so
 * does a list without a change: what the catalog has worked out for them holds on.
 */
export function extendedRows<Row extends object>(rows: Row[], addTo: (row: Row) => Partial<Row>): Row[] {
  const listBefore = known.get(rows) as Row[] | undefined;
  const extended = rows.map(row => extendedRow(row, addTo(row)));
  const same = listBefore?.length === extended.length && extended.every((row, index) => row === listBefore[index]);
  if (same) return listBefore;
  known.set(rows, extended);
  return extended;
}

function extendedRow<Row extends object>(row: Row, added: Partial<Row>): Row {
  const before = known.get(row) as Row | undefined;
  if (before && holds(before, row, added) && holds(before, added)) return before;
  const now = { ...row, ...added };
  known.set(row, now);
  return now;
}

/** A changed price, for one, is also written into the rows that are there. */
function holds<Row extends object>(row: Row, fields: Partial<Row>, except: Partial<Row> = {}): boolean {
  for (const name in fields) if (row[name] !== fields[name] && !(name in except)) return false;
  return true;
}
