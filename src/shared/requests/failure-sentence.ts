/** What went wrong, as a sentence that another may follow. A browser's own words for a lost connection say little. */
export function failureSentence(failure: unknown): string {
  const { name, message } = failure as Error;
  if (name === 'TypeError' || name === 'AbortError') return 'The connection was lost.';
  return /[.!?…]$/.test(message) ? message : `${message}.`;
}
