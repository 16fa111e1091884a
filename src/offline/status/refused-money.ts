import { balanceDue, covers } from '../../shared/money/money';
import { tablesOf } from '../../shared/order-tables';
import type { Order, StoredMutation } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { refusedEntries } from '../local-register/refused-entries';
import { isPayment, movesMoney } from '../replay/change-life';
import { refusedCount } from './offline-status';

/*
 * Money that was taken here, and that the service won't book on its bill. Somebody paid elsewhere meanwhile, or the bill was
 * merged or made smaller. It stays with the cashier until it stands on a bill, or was given back.
 */

export function isRefusedMoney(change: StoredMutation): boolean {
  return isPayment(change) && movesMoney(change);
}

/** What the guests gave and didn't get back. */
export function amountOf({ request: { body } }: StoredMutation): number {
  return Number((body['keep_change_as_tip'] && body['tendered_amount']) || body['amount'] || 0);
}

/** Nobody is to pay twice: fails while money that was taken for this bill waits for somebody to see to it. */
export async function requireNoRefusedMoney({ id }: Pick<Order, 'id'>): Promise<void> {
  if (!refusedCount()) return;
  const known = state.offlineMode.mappings?.orders;
  const isOfBill = ({ request }: StoredMutation) => {
    const named = request.path.split('/')[3]!;
    return sameId(named, id) || sameId(known?.[named] ?? 0, id);
  };
  for (const entry of await refusedEntries())
    if (entry.kind === 'mutation' && isRefusedMoney(entry.change) && isOfBill(entry.change))
      throw new Error(tr(TAKEN_BEFORE).replace('{amount}', idr(amountOf(entry.change))));
}

const TAKEN_BEFORE =
  '{amount} was taken here for this bill before, and is not booked yet. See to it in the register status first.';

/** The open bill that has the dishes of a refused payment's bill by now. Only a merge gives a bill more tables than it had. */
export function billWithDishesOf(change: StoredMutation): Order | undefined {
  const paid = change.optimistic?.data as Order | undefined;
  const tables = paid ? tablesOf(paid) : [];
  if (!paid?.lines?.length || !tables.length) return undefined;
  return state.posData?.orders.find(
    bill =>
      tablesOf(bill).length > tables.length &&
      tables.every(table => tablesOf(bill).some(other => sameId(other, table))) &&
      paid.lines.every(line => hasDish(bill, line)) &&
      covers(balanceDue(bill), amountOf(change)),
  );
}

function hasDish({ lines }: Order, { item_id, combo_id, item_name, quantity }: Order['lines'][number]): boolean {
  return lines.some(
    line =>
      line.item_name === item_name &&
      sameId(line.item_id ?? 0, item_id ?? 0) &&
      sameId(line.combo_id ?? 0, combo_id ?? 0) &&
      Number(line.quantity) >= Number(quantity),
  );
}
