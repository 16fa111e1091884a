import { changedByOthers } from './requests/refusal';

type Values = Readonly<Record<string, unknown>>;
type List = readonly unknown[];

/** What tells a row of a list from the others: an id, or what it stands for. */
export type RowName = (row: never) => unknown;

/** How lists are laid over each other. */
interface Rules {
  nameOf: RowName;
  /** Of rows that can't be told apart, and were changed by both. */
  mixed: (after: List) => List;
  /** Whether a row stays that somebody else has deleted while it was changed here. */
  keepsChanged: boolean;
}

const DOCUMENT: Rules = {
  nameOf: (row: unknown) => (isRecord(row) ? row['id'] : row),
  mixed: after => after,
  keepsChanged: false,
};

/**
 * Lays what changed between two versions of a document over a third one, which others may have changed: values by their
 * name, rows of a list by their `id`, ids and words by themselves. A row that others have deleted stays deleted.
 */
export function carryChange<Doc>(before: Doc, after: Doc, newest: Doc): Doc {
  return carry(before, after, newest, DOCUMENT) as Doc;
}

/**
 * The same for a list that a form shows: what was added, changed or removed in it is laid over the list as it is stored by
 * now, field by field, and lists inside its rows as well. A row that somebody else has deleted is back only when it was
 * changed here. Fails when both have changed a list whose rows can't be told apart: nothing may be sent then.
 */
export function carryList<Row>(
  before: readonly Row[],
  after: readonly Row[],
  newest: readonly Row[],
  nameOf: (row: Row) => unknown,
): Row[] {
  const mixed = () => {
    throw changedByOthers();
  };
  return carry(before, after, newest, { nameOf: nameOf as RowName, mixed, keepsChanged: true }) as Row[];
}

function carry(before: unknown, after: unknown, newest: unknown, rules: Rules): unknown {
  if (isSameValue(before, after)) return newest;
  if (isSameValue(before, newest)) return after;
  const all = [before, after, newest];
  if (all.every(isRecord)) return carryFields(before as Values, after as Values, newest as Values, rules);
  if (!all.every(Array.isArray)) return after;
  const lists = all as List[];
  return lists.every(list => isToldApart(list, rules)) ? carryRows(lists, rules) : rules.mixed(after as List);
}

function carryFields(before: Values, after: Values, newest: Values, rules: Rules): Values {
  const kept = Object.entries(newest).filter(([name]) => name in after || !(name in before));
  const changed = Object.keys(after).filter(name => !isSameValue(before[name], after[name]));
  return {
    ...Object.fromEntries(kept),
    ...Object.fromEntries(changed.map(name => [name, carry(before[name], after[name], newest[name], rules)])),
  };
}

function carryRows([before, after, newest]: readonly List[], rules: Rules): List {
  const [old, mine, now] = [before!, after!, newest!].map(rows => byName(rows, rules)) as [Named, Named, Named];
  const isOwn = (name: string) => !old.has(name) || (rules.keepsChanged && !isSameValue(old.get(name), mine.get(name)));
  const stays = (name: string) => (now.has(name) ? mine.has(name) || !old.has(name) : isOwn(name));
  const rowOf = (name: string) => {
    if (!mine.has(name)) return now.get(name);
    return now.has(name) ? carry(old.get(name) ?? {}, mine.get(name), now.get(name), rules) : mine.get(name);
  };
  const orderIn = (rows: Named) => [...rows.keys()].filter(name => old.has(name) && mine.has(name));
  // The order is mine when I have changed it.
  const [first, then] = isSameValue(orderIn(old), orderIn(mine)) ? [now, mine] : [mine, now];
  return [...new Set([...first.keys(), ...then.keys()])].filter(stays).map(rowOf);
}

type Named = ReadonlyMap<string, unknown>;

function byName(rows: List, { nameOf }: Rules): Named {
  return new Map(rows.map(row => [String(nameOf(row as never)), row]));
}

function isToldApart(rows: List, rules: Rules): boolean {
  return rows.every(row => (rules.nameOf(row as never) ?? null) !== null) && byName(rows, rules).size === rows.length;
}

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
