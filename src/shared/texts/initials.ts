/** The first letters of the first two words, for whoever has no picture; `none` stands for nobody. */
export function initials(name: unknown, none = 'MP'): string {
  const words = String(name ?? '')
    .trim()
    .split(/\s+/);
  const letters = words.slice(0, 2).map(word => [...word][0] ?? '');
  return letters.join('').toUpperCase() || none;
}
