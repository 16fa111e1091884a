/** The service said no. Anything else leaves open what became of the request. */
export function isRefusal(failure: unknown): boolean {
  const { status = 0 } = failure as { status?: number };
  return status >= 400 && status < 500 && status !== 408 && status !== 425 && status !== 429;
}

const GONE_OR_CHANGED = [404, 409, 410];

/** What the page shows may be old: no answer came, or somebody else has changed or deleted it meanwhile. */
export function leavesPageOld(failure: unknown): boolean {
  return !isRefusal(failure) || GONE_OR_CHANGED.includes((failure as { status: number }).status);
}
