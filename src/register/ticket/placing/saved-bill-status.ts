/*
 * Puts away a bill that can't be paid any more: it is remembered as it now stands, its ticket is
 * ended, the cashier is told why, and the view is redrawn.
 */
import { isSettledBill } from '../../../shared/bills';
import type { Order } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { rememberBill } from '../../../shell/known-bills';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { languageText, tr } from '../../../shell/texts/language';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { repaintCashierFloor } from '../channel/floor-actions';
import { endBill } from '../ticket-in-hand';

const ALREADY_PAID = {
  en: 'This bill is already paid.',
  id: 'Tagihan ini sudah dibayar.',
  'zh-CN': '这笔账单已付款。',
};

/** Tells the cashier that a saved bill can't be paid any more, and shows the floor without it. */
export function showSettledSavedBill(order: Order, localId: number): void {
  rememberBill(order, localId);
  endBill(order, localId);
  // A bill can be closed to payment without being settled, hence the second text.
  toast(isSettledBill(order) ? languageText(ALREADY_PAID) : tr('This order can no longer receive payment.'), 'notice');
  if (repaintCashierFloor()) return;
  // Not awaited: the caller goes on at once, and a failed refresh is noted without a toast from
  // here.
  refreshLocalPosView().catch(noteSilentFailure);
}
