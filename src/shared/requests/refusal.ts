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
