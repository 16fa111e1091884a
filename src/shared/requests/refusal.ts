/** The service said no. Anything else leaves open what became of the request. */
export function isRefusal(failure: unknown): boolean {
  const { status = 0 } = failure as { status?: number };
  return status >= 400 && status < 500 && status !== 408 && status !== 425 && status !== 429;
}
