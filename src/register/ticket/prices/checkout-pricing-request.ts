import type { Order } from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { sameId } from '../../../shared/row-by-id';
import { serviceBillId } from '../../../shell/known-bills';
import type { ApiError } from '../../../shell/request/api-error';
import { api } from '../../../shell/request/request';
import { requestCancelled } from '../../../shell/request/request-checks';
import { type ChangeRequest, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';

const GIVE_UP_AFTER_MS = 6500;

/** The id under which the service knows a bill that may have been made on this device. */
export function checkoutPricingTarget(order: Order): number {
  const target = serviceBillId(order);
  if (order.offline_pending || target === undefined) {
    offline.resumeSavedPosWork({ wake: true }).catch(() => {});
    throw new CodedError('CHECKOUT_SYNC_PENDING', tr('This order is still syncing. Try again once it has synced.'));
  }
  if (!Number.isSafeInteger(target) || !sameId(order.store_id, state.storeId))
    throw new Error(tr('This bill changed on another register. Refresh it before adjusting checkout.'));
  return target;
}

/**
 * Asks the service itself, also while the register works from the device; once more when the session had to be renewed.
 * What changes a bill names it, by the service's id.
 */
export async function checkoutPricingRequest<Reply>(
  url: string,
  options: ChangeRequest<Reply>,
  isCurrent: () => boolean,
  changed?: Pick<Order, 'id'>,
): Promise<Reply> {
  const request = { offlineReplay: true, timeoutMs: GIVE_UP_AFTER_MS, ...options };
  const ask = () => (changed ? sendBillChange<Reply>(changed, url, request) : api<Reply>(url, request));
  if (!isCurrent()) throw requestCancelled();
  try {
    return await ask();
  } catch (failure) {
    const { status, code } = failure as ApiError;
    const expired = status === 401 && code === 'AUTH_REQUIRED' && isCurrent();
    if (!expired || !(await offline.recoverOfflineSyncSession()) || !isCurrent()) throw failure;
    return ask();
  }
}
