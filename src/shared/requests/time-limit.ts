/** On a poor line an answer can stop without an end: whoever pressed a button could not press it again. */
export const LONGEST_ANSWER_MS = 12_500;

/** The service may first hand its mail over: given up before, a code would come with no form to type it in. */
export const MAIL_MS = 30_000;

/** What the service doesn't have by then won't come any more. */
export const ON_ITS_WAY_MS = 60_000;

/** Stops `work` after `ms`, the last byte of a reply included. `stop` may end it earlier, and tells that it was stopped. */
export async function withinTime<Result>(
  ms: number,
  work: (signal: AbortSignal) => Promise<Result>,
  stop = new AbortController(),
): Promise<Result> {
  const timer = setTimeout(() => stop.abort(), ms);
  try {
    return await work(stop.signal);
  } finally {
    clearTimeout(timer);
  }
}
