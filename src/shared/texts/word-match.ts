/** A text as searches compare it: full-width letters and those with accents count as plain ones, as do curly apostrophes. */
export function searchable(value: unknown): string {
  return String(value ?? '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[‘’]/g, "'")
    .toLocaleLowerCase()
    .trim();
}

export function wordsOf(query: unknown): string[] {
  return searchable(query).split(/\s+/).filter(Boolean);
}

/** Whether every word stands somewhere in the text, in any order. */
export function matches(text: unknown, query: unknown): boolean {
  const within = searchable(text);
  return wordsOf(query).every(word => within.includes(word));
}
