import type { ReceiptProfile } from '../../../print';
import { isOpenBill } from '../../../shared/bills';
import type { CashierProfile, Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { devices, print } from '../../../subsystems';
import { billPrintKey, checkoutBillsPrinted } from '../../checkout/printed-bills';
import { newLines } from '../../deeds/placed-kitchen-print';

type CashierCopy = 'bill' | 'checker';

/** The unpaid bill and the checker copy that the outlet wants with every order, each once until the bill changes. */
export function placedCopies(
  order: Order,
  hold = false,
  profile: CashierProfile | null = state.cashierProfile,
): CashierCopy[] {
  const hasPrinter = !!profile?.printers?.lobby?.length || !!devices.registerReceiptPrinter();
  const isOpenHere = order.id && sameId(order.store_id, state.storeId) && isOpenBill(order);
  if (hold || !profile || !hasPrinter || !isOpenHere) return [];
  return copiesOf(profile).filter(copy => {
    const key = `${copy === 'checker' ? 'checker:' : ''}${billPrintKey(order)}`;
    if (checkoutBillsPrinted.has(key)) return false;
    checkoutBillsPrinted.add(key);
    return true;
  });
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

/** Shows the stickers of what was just placed, to be printed from there. The order stays placed, whatever becomes of them. */
export function showPlacedLabels(order: Order): void {
  const lineIds = newLines(order).filter(id => !order.lines.find(line => line.id === id)?.kitchen_hold);
  try {
    if (lineIds.length) print.openReceipt(order.id, 'label', false, null, lineIds);
  } catch (failure) {
    toast((failure as Error).message, 'notice');
  }
}
