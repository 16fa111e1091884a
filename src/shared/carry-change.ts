type Values = Readonly<Record<string, unknown>>;
type Row = Values & { id: unknown };

/**
 * Lays what changed between two versions of a document over a third one, which others may have changed: values by their
 * name, rows of a list by their `id`. A row that others have deleted stays deleted.
 */
export function carryChange<Doc>(before: Doc, after: Doc, newest: Doc): Doc {
  return carry(before, after, newest) as Doc;
}

function carry(before: unknown, after: unknown, newest: unknown): unknown {
  if (isSameValue(before, after)) return newest;
  const all = [before, after, newest];
  if (all.every(isRecord)) return carryFields(before as Values, after as Values, newest as Values);
  if (all.every(isRows)) return carryRows(before as Row[], after as Row[], newest as Row[]);
  return after;
}

function carryFields(before: Values, after: Values, newest: Values): Values {
  const kept = Object.entries(newest).filter(([name]) => name in after || !(name in before));
  const changed = Object.keys(after).filter(name => !isSameValue(before[name], after[name]));
  return {
    ...Object.fromEntries(kept),
    ...Object.fromEntries(changed.map(name => [name, carry(before[name], after[name], newest[name])])),
  };
}

function carryRows(before: readonly Row[], after: readonly Row[], newest: readonly Row[]): Row[] {
  const kept = newest.filter(row => twinIn(after, row) || !twinIn(before, row));
  const added = after.filter(row => !twinIn(before, row) && !twinIn(newest, row));
  const renewed = kept.map(row => {
    const mine = twinIn(after, row);
    return mine ? (carry(twinIn(before, row) ?? {}, mine, row) as Row) : row;
  });
  return [...renewed, ...added];
}

const twinIn = (rows: readonly Row[], { id }: Row) => rows.find(row => String(row.id) === String(id));

/** Whatever order the fields have. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (Array.isArray(one) && Array.isArray(other))
    return one.length === other.length && one.every((value, index) => isSameValue(value, other[index]));
  if (!isRecord(one) || !isRecord(other)) return Object.is(one, other);
  const names = new Set([...Object.keys(one), ...Object.keys(other)]);
  return [...names].every(name => isSameValue(one[name], other[name]));
}

function isRecord(value: unknown): value is Values {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

const isRows = (value: unknown) => Array.isArray(value) && value.every(row => isRecord(row) && 'id' in row);
