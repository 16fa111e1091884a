import type { ComboItem } from '../../../shared/records';

type Part = Pick<ComboItem, 'group_name' | 'group_name_zh' | 'group_mode' | 'required_quantity'>;

export interface PartVersions<Row> {
  before: readonly Row[];
  typed: readonly Row[];
  now: readonly Row[];
}

/**
 * Each entry of a combo carries the name and the rules of its category. What one person has added goes into the category as
 * another has renamed it: two categories would ask guests for a choice too many.
 */
export function joinCategories<Row extends Part>(
  merged: readonly Row[],
  { before, typed, now }: PartVersions<Row>,
  nameOf: (row: Row) => unknown,
): Row[] {
  const twinIn = (rows: readonly Row[], row: Row) => rows.find(other => nameOf(other) === nameOf(row));
  const found = new Map<string, Part>();
  for (const category of new Set(before.map(keyOf))) {
    const parts = before.filter(part => category && keyOf(part) === category);
    const left = parts.flatMap(part => twinIn(merged, part) ?? []);
    const kept = left.find(part => keyOf(part) === category) ?? left[0];
    if (!kept) continue;
    const { group_name, group_name_zh, group_mode, required_quantity } = kept;
    for (const rows of [before, typed, now]) {
      const names = new Set(parts.flatMap(part => twinIn(rows, part) ?? []).map(keyOf));
      // An entry that was moved alone says nothing about its category.
      if (names.size === 1) found.set([...names][0]!, { group_name, group_name_zh, group_mode, required_quantity });
    }
  }
  return merged.map(row => (twinIn(before, row) ? row : { ...row, ...found.get(keyOf(row)) }));
}

const keyOf = ({ group_name }: Part) => (group_name ?? '').trim().toLowerCase();
