import { billIdIn } from '../../shared/bills';
import type { Order, StoredMutation } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { serviceBillId } from '../../shell/known-bills';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { isPayment, movesMoney } from '../replay/change-life';
import { refusedEntries } from '../saved-entries';
import { refusedCount } from './offline-status';

/*
 * Money that was taken here, and that the service won't book on its bill. Somebody paid elsewhere meanwhile, or the bill was
 * merged or made smaller. It stays with the cashier until it stands on a bill, or was given back.
 */

export function isRefusedMoney(change: StoredMutation): boolean {
  return isPayment(change) && movesMoney(change);
}

/** What the guests gave and didn't get back. */
export function amountOf({ request: { body }, optimistic }: StoredMutation): number {
  // A top-up by a plan names only that.
  const { plan } = (optimistic?.data ?? {}) as Partial<ReplyTo<'POST /api/members/{id}/topups'>['data']>;
  const asked = (body['keep_change_as_tip'] && body['tendered_amount']) || body['amount'] || plan?.pay_amount || 0;
  // The bill costs less by now, and only that was to be booked.
  const over = Number(optimistic?.given ?? body['amount']) - Number(body['amount']);
  return Number(asked) + (over || 0);
}

/** Nobody is to pay twice: fails while money that was taken for this bill waits for somebody to see to it. */
export async function requireNoRefusedMoney({ id }: Pick<Order, 'id'>): Promise<void> {
  if (!refusedCount()) return;
  const isOfBill = ({ request }: StoredMutation) => {
    const named = billIdIn(request.path);
    return named === id || serviceBillId({ id: named }) === id;
  };
  for (const entry of await refusedEntries())
    if (entry.kind === 'mutation' && isRefusedMoney(entry.change) && isOfBill(entry.change))
      throw new Error(tr(TAKEN_BEFORE).replace('{amount}', idr(amountOf(entry.change))));
}

const TAKEN_BEFORE =
  '{amount} was taken here for this bill before, and is not booked yet. See to it in the register status first.';
