const TOO_LONG = 413;

/**
 * The service said no. Anything else leaves open what became of the request: also a "no" without a word, which may come from
 * somebody in between, such as a Wi-Fi's login page. Only what is too long for a gateway surely went no further.
 */
export function isRefusal(failure: unknown): boolean {
  const { status = 0, payload } = failure as { status?: number; payload?: object };
  const isSaid = !payload || Object.keys(payload).length > 0 || status === TOO_LONG;
  return isSaid && status >= 400 && status < 500 && status !== 408 && status !== 425 && status !== 429;
}

const GONE_OR_CHANGED = [404, 409, 410];

/** What the page shows may be old: no answer came, or somebody else has changed or deleted it meanwhile. */
export function leavesPageOld(failure: unknown): boolean {
  return !isRefusal(failure) || GONE_OR_CHANGED.includes((failure as { status: number }).status);
}
