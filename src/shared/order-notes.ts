/** The notes of a bill with those of a ticket that adds to it. What both say, such as the pickup code, stands there once. */
export function withNotes(known: string | null | undefined, added: unknown): string {
  const lines = [known, added].flatMap(text => String(text ?? '').split('\n')).filter(line => line.trim());
  return [...new Set(lines)].join('\n');
}
