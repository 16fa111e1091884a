/**
 * What finished bills come to has the same name as what a guest still owes, and is translated as that: read so, all
 * the day's sales would be unpaid.
 */
export function billedLabel(label: string, tr: (text: string) => string): string {
  const words = tr(label);
  return words === label ? label : tr('Bill total');
}
