import type { CashierProfile, Order } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { rememberBill } from '../../../shell/known-bills';
import { refreshNotificationCount } from '../../../shell/navigation/notification-count';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { orders } from '../../../subsystems';
import { printAfterDeed } from '../../deeds/deed-prints';
import { replaceBill } from '../../ticket/open-bill';
import { endBill } from '../../ticket/ticket-in-hand';

/** The kitchen gets what waited for the money; then come the copies of a bill that is paid. */
export function printPaid(paid: Order, isPaid: boolean, kitchenWindow?: Window | null): Promise<void> {
  const { released_kitchen_print: released, released_kitchen_line_ids: lineIds = [] } = paid;
  const isElsewhere = released?.mode === 'queued' && !released.local_required;
  return printAfterDeed(paid, {
    lineIds: released ? lineIds : [],
    ticketsDone: released?.mode === 'skipped' || isElsewhere,
    copies: isPaid ? paidCopies(state.cashierProfile) : [],
    kitchenWindow,
    tellFailure: reason => toast(`${tr('Payment saved, but kitchen printing failed:')} ${reason}`, 'error'),
  });
}

function paidCopies(profile: CashierProfile | null): string[] {
  const { auto_customer_bill_after_checkout: forGuest, auto_finance_bill_after_checkout: forOffice } =
    profile?.print_rules ?? {};
  return [...(forGuest ? ['receipt'] : []), ...(forOffice ? ['finance'] : [])];
}

/** Whose screen it was has gone on: the bill changes where it is listed, and nothing else. */
export function putAway(paid: Order, formerId: number, isPaid: boolean): void {
  rememberBill(paid, formerId);
  if (isPaid) endBill(paid, formerId);
  else replaceBill(paid, formerId);
  orders.invalidatePosTransactionData();
  void refreshNotificationCount(true);
}

/** Who has gone on reads which bill it was. */
export function tellCashier({ offline_pending, order_number }: Order, isPaid: boolean, isHere: boolean): void {
  const isSaved = state.offlineMode.active || !!offline_pending;
  const text = isSaved
    ? 'Payment saved on this POS. Inventory and member balances will be validated during synchronization.'
    : isPaid
      ? 'Payment marked done. Inventory and points updated.'
      : 'Partial payment recorded.';
  toast(isHere ? tr(text) : `${order_number}: ${tr(text)}`, isSaved ? 'error' : 'success');
}

/** A change has left nothing to pay of a bill: that ends as after a payment. */
export function endSettledBill(bill: Order): void {
  void printPaid(bill, true);
  putAway(bill, bill.id, true);
  tellCashier(bill, true, false);
}
