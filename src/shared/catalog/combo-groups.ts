import type { ComboItem } from '../records';

type ComboPart = Pick<ComboItem, 'group_name' | 'group_mode' | 'required_quantity'>;

export interface ChoiceGroup<Part extends ComboPart = ComboItem> {
  key: string;
  name: string;
  /** The most that may be picked, and the least. */
  required: number;
  minimum: number;
  items: Part[];
}

/** Fixed components are part of every combo; all others are choices of a group. */
export function isFixed(row: ComboPart): boolean {
  return !groupKey(row) || row.group_mode === 'required';
}

function groupKey(row: ComboPart): string {
  return (row.group_name ?? '').trim().toLowerCase();
}

/** The first component of a group speaks for the others. */
export function choiceGroups<Part extends ComboPart>(rows: readonly Part[]): ChoiceGroup<Part>[] {
  const groups = new Map<string, ChoiceGroup<Part>>();
  for (const row of rows) {
    if (isFixed(row)) continue;
    const key = groupKey(row);
    const group = groups.get(key);
    if (group) group.items.push(row);
    else groups.set(key, { key, name: row.group_name!.trim(), ...bounds(row), items: [row] });
  }
  return [...groups.values()];
}

/** The components of a combo that nobody can have: one that is included, or all choices of a group. */
export function missingChoice<Part extends ComboPart>(
  items: readonly Part[],
  isAvailable: (component: Part) => boolean,
): Part[] | null {
  const included = items.find(component => isFixed(component) && !isAvailable(component));
  if (included) return [included];
  return choiceGroups(items).find(group => !group.items.some(isAvailable))?.items ?? null;
}

function bounds({ group_mode, required_quantity }: ComboPart): Pick<ChoiceGroup, 'required' | 'minimum'> {
  const required = Number(required_quantity) || 1;
  const minimum = group_mode === 'optional' ? 0 : group_mode === 'range' ? 1 : required;
  return { required, minimum };
}

/** How many of a group are to be picked: "2", or "1–3". */
export function limitText({ required, minimum = required }: { required: number; minimum?: number }): string {
  return minimum === required ? String(required) : `${minimum}–${required}`;
}
