import type { ReceiptProfile } from '../../../print';
import { CLOSED } from '../../../shared/closed-orders';
import type { CashierProfile, Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { devices, print } from '../../../subsystems';
import { billPrintKey, checkoutBillsPrinted } from '../../checkout/printed-bills';

type CashierCopy = 'bill' | 'checker';

/** Prints the unpaid bill and the checker copy that the outlet wants with every order; false when it wants none. */
export function printPlacedCashier(
  order: Order,
  hold = false,
  profile: CashierProfile | null = state.cashierProfile,
): boolean {
  const hasPrinter = !!profile?.printers?.lobby?.length || !!devices.registerReceiptPrinter();
  const isOpenHere = order.id && sameId(order.store_id, state.storeId) && !CLOSED.includes(order.status);
  if (hold || !profile || !hasPrinter || !isOpenHere) return false;
  const due = copiesOf(profile).filter(copy => {
    const key = `${copy === 'checker' ? 'checker:' : ''}${billPrintKey(order)}`;
    if (checkoutBillsPrinted.has(key)) return false;
    checkoutBillsPrinted.add(key);
    return true;
  });
  for (const copy of due) openCopy(order, copy, { orderSnapshot: order });
  return due.length > 0;
}

function copiesOf({ print_rules: rules, checker_mode }: CashierProfile): CashierCopy[] {
  const copies: CashierCopy[] = [];
  if (rules?.auto_cashier_bill_after_place) copies.push('bill');
  if (checker_mode === true && printsChecker() && rules?.auto_order_bill_after_place) copies.push('checker');
  return copies;
}

/** The outlet's template has the checker copy, unless it was switched off there. */
function printsChecker(): boolean {
  const profile = state.posData?.offlineViews?.receiptProfile as ReceiptProfile | null | undefined;
  return profile?.layout?.templates?.lobby?.checker !== false;
}

/** Prints a sticker for each item, where the outlet wants them; `preview` shows them first. */
export function printPlacedLabels(order: Order, profile: CashierProfile | null, preview = false): void {
  if (profile?.print_rules?.auto_item_label_after_place) openCopy(order, 'label', {}, !preview);
}

/** The order stays placed, whatever becomes of its copies. */
function openCopy(order: Order, copy: CashierCopy | 'label', options: { orderSnapshot?: Order }, now = true): void {
  try {
    print.openReceipt(order.id, copy, now, null, [], options);
  } catch (failure) {
    toast((failure as Error).message, 'notice');
  }
}
