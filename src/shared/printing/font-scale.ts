/** The text size of a print template in percent: steps of 25, from 75 to 200. */
export function normalizeFontScale(value: unknown): number {
  const set = typeof value === 'string' ? value.trim() : value;
  if ((typeof set !== 'number' && typeof set !== 'string') || set === '') return 100;
  const scale = Math.round(Number(set) / 25) * 25;
  return Number.isFinite(scale) ? Math.min(200, Math.max(75, scale)) : 100;
}
