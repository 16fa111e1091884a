import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';

/** One slice or bar of a chart. */
export interface ChartEntry {
  label: string;
  value: number;
  /** Shown in place of the value. */
  display?: string;
  color?: string;
}

/** An entry that can be drawn as it is. */
export type SeriesRow = Pick<ChartEntry, 'label' | 'value' | 'display'> & { color: string };

export const chartPalette = [
  '#145787',
  '#0969b5',
  '#b6533f',
  '#278ac0',
  '#d98270',
  '#e3a092',
  '#efbfb5',
  '#58748a',
] as const;

export function chartSeries(entries: readonly ChartEntry[] | null | undefined): SeriesRow[] {
  return (entries ?? []).map(({ label, value, display, color }, place) => ({
    label: String(label ?? '') || tr('Unassigned'),
    value: Math.max(0, Number(value) || 0),
    display,
    color: color || chartPalette[place % chartPalette.length]!,
  }));
}

/** How many rows there are of each kind, the most frequent kind first. */
export function countEntries<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => string | number | null | undefined,
  labelOf: (key: string) => string = key => titleCase(key || 'Unassigned'),
): ChartEntry[] {
  const counts = new Map<string, number>();
  for (const row of rows) {
    const key = String(keyOf(row) ?? 'unassigned');
    counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  return [...counts]
    .map(([key, value]) => ({ label: labelOf(key), value }))
    .sort((one, other) => other.value - one.value);
}
