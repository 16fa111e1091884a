import type { ApiError } from '../../../shell/request/api-error';

/*
 * A payment whose outcome nobody knows marks its bill, so that no second one is taken. The marks outlive a reload of
 * the page.
 */

const PENDING = 'pending';
const cloudPaymentAttempts = new Set<string>();

/** Whether a payment of this bill was sent and its outcome is unknown. A bill without a key isn't guarded. */
export function hasPendingCloudPayment(key: string | null | undefined): boolean {
  if (!key) return false;
  if (cloudPaymentAttempts.has(key)) return true;
  try {
    return sessionStorage.getItem(key) === PENDING;
  } catch {
    return false;
  }
}

export function markCloudPaymentPending(key: string, pending: boolean): void {
  if (pending) cloudPaymentAttempts.add(key);
  else cloudPaymentAttempts.delete(key);
  try {
    if (pending) sessionStorage.setItem(key, PENDING);
    else sessionStorage.removeItem(key);
  } catch {
    // The page itself still knows.
  }
}

/** The service refused the payment for sure; after any other failure it may have taken it. */
export function cloudPaymentRejected(failure: unknown): boolean {
  const { status, payload } = (failure ?? {}) as Partial<ApiError>;
  const answered = Number(status) >= 400 && Number(status) <= 499 && ![408, 425].includes(Number(status));
  return answered && typeof payload?.error?.message === 'string';
}
