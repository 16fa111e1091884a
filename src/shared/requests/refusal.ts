/** The service said no. Anything else leaves open what became of the request. */
export function isRefusal(failure: unknown): boolean {
  const { status = 0 } = failure as { status?: number };
  return status >= 400 && status < 500 && status !== 408 && status !== 425 && status !== 429;
}

const CHANGED = 409;
const GONE_OR_CHANGED = [404, CHANGED, 410];

/** The page itself has found it, and refuses as the service would. */
export function changedByOthers(message = 'Somebody else has changed this. Open it again.'): Error {
  return Object.assign(new Error(message), { status: CHANGED });
}

/** What the page shows may be old: no answer came, or somebody else has changed or deleted it meanwhile. */
export function leavesPageOld(failure: unknown): boolean {
  const { status } = failure as { status?: number };
  // What the page itself has against a change never left it. Browsers say by a TypeError that a connection broke.
  if (!status) return failure instanceof TypeError;
  return !isRefusal(failure) || GONE_OR_CHANGED.includes(status);
}

const BAD_GATEWAY = 502;
const TOO_LONG = 413;
/** What comes after it is said by networks only. */
const GATEWAY_TIMEOUT = 504;

/**
 * The status of a failed reply that isn't JSON. The service refuses in JSON, or without a word. A text comes from somebody in
 * between, such as a Wi-Fi's login page or a gateway whose service starts anew: it only says that the service wasn't reached.
 */
export function statusOfText(status: number, text: string): number {
  const isFromBetween = (isRefusal({ status }) && status !== TOO_LONG) || status > GATEWAY_TIMEOUT;
  return text && isFromBetween ? BAD_GATEWAY : status;
}
