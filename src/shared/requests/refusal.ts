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

const CHANGED = 409;
const GONE_OR_CHANGED = [404, CHANGED, 410];

/** The page itself has found it, and refuses as the service would. */
export function changedByOthers(message = 'Somebody else has changed this. Open it again.'): Error {
  return Object.assign(new Error(message), { status: CHANGED });
}

/** Somebody else has changed or deleted it meanwhile: the page shows what was there before. */
export function isOutdated(failure: unknown): boolean {
  return isRefusal(failure) && GONE_OR_CHANGED.includes((failure as { status: number }).status);
}

/** What the page shows may be old: so it is, or no answer came, and the change may be there all the same. */
export function leavesPageOld(failure: unknown): boolean {
  if (isRefusal(failure)) return isOutdated(failure);
  // What the page itself has against a change never left it. Browsers say by a TypeError that a connection broke.
  return !!(failure as { status?: number }).status || failure instanceof TypeError;
}
