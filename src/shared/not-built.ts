/** An operation that others already call but nobody has built: it fails with a sentence for whoever asked for it. */
export function notBuilt<Given extends unknown[], Result = void>(
  message: string,
): (...given: Given) => Promise<Result> {
  return () => Promise.reject(new Error(message));
}
