/*
 * Applies a list of changes to the register data in place. Each change names a section and a key:
 * "$" writes the whole member, and any other key is the id of a row in a list. Every access goes
 * through placeOf, which throws on a section it can't read.
 */
import type { LocalChange, PosData } from './records';

export type Row = Record<string, unknown>;

/**
 * A name starts with a letter and holds no further dot, which keeps out "__proto__" and nested
 * paths.
 */
const SECTION = /^(data|views)\.([a-z][a-z\d_]*)$/i;

/** Lays changes over the register data, in their order. */
export function applyLocalChanges(data: PosData, changes: readonly LocalChange[]): PosData {
  for (const { section, key, value } of changes) {
    // A missing value becomes null, because writeSection would delete the member on undefined.
    if (key === '$') writeSection(data, section, value ?? null);
    else replaceRow(listAt(data, section), key, value as Row | null | undefined);
  }
  return data;
}

function replaceRow(rows: Row[], key: string, value: Row | null | undefined): void {
  // Keys are text while ids may be numbers, so 12 has to match "12".
  const found = rows.findIndex(({ id }) => String(id) === key);
  const index = found < 0 ? rows.length : found;
  // An unknown id with a value is appended; without one, nothing is removed or added.
  rows.splice(index, 1, ...(value ? [value] : []));
}

function listAt(data: PosData, section: string): Row[] {
  // A member that is missing or null starts as an empty list, stored at once so that the new row
  // lands in the data.
  const list = readSection(data, section) ?? writeSection(data, section, []);
  if (!Array.isArray(list)) throw new Error('Invalid local data collection');
  return list;
}

/** A member of the register data ("data.NAME") or of its saved views ("views.NAME"). */
export function readSection(data: PosData, section: string): unknown {
  const [inViews, name] = placeOf(section);
  return ((inViews ? data.offlineViews : data) as Row | undefined)?.[name];
}

/** Takes the member away when there is no value at all. */
export function writeSection<Value>(data: PosData, section: string, value: Value): Value {
  const [inViews, name] = placeOf(section);
  if (inViews) data.offlineViews ??= {};
  const holder = (inViews ? data.offlineViews : data) as unknown as Row;
  if (value === undefined) delete holder[name];
  else holder[name] = value;
  return value;
}

function placeOf(section: string): [inViews: boolean, name: string] {
  const [, place, name] = SECTION.exec(section) ?? [];
  if (!name) throw new Error('Invalid local data section');
  return [place === 'views', name];
}
