import type { ComboItem } from './records';

export interface ChoiceGroup {
  key: string;
  name: string;
  /** The most that may be picked, and the least. */
  required: number;
  minimum: number;
  items: ComboItem[];
}

/** Fixed components are part of every combo; all others are choices of a group. */
export function isFixed(row: ComboItem): boolean {
  return !groupKey(row) || row.group_mode === 'required';
}

function groupKey(row: ComboItem): string {
  return (row.group_name ?? '').trim().toLowerCase();
}

/** The first component of a group speaks for the others. */
export function choiceGroups(rows: readonly ComboItem[]): ChoiceGroup[] {
  const groups = new Map<string, ChoiceGroup>();
  for (const row of rows) {
    if (isFixed(row)) continue;
    const key = groupKey(row);
    const group = groups.get(key);
    if (group) group.items.push(row);
    else groups.set(key, { key, name: row.group_name!.trim(), ...bounds(row), items: [row] });
  }
  return [...groups.values()];
}

function bounds({ group_mode, required_quantity }: ComboItem): Pick<ChoiceGroup, 'required' | 'minimum'> {
  const required = Number(required_quantity) || 1;
  const minimum = group_mode === 'optional' ? 0 : group_mode === 'range' ? 1 : required;
  return { required, minimum };
}
