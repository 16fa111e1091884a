/** What went wrong, as a sentence that another may follow. A browser's own words for a lost connection say little. */
export function failureSentence(failure: unknown): string {
  const { status, message } = failure as { status?: number; message: string };
  if (!status) return 'The connection was lost.';
  return /[.!?…]$/.test(message) ? message : `${message}.`;
}
