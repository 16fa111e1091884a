/*
 * Takes a bill found on this device through synchronizing to its payment, or to a notice where it
 * can't be paid any more. `tell` is called before each slow step, and a failure in either reaches
 * the caller.
 */
import type { Order } from '../../../shared/records';
import { rememberBill } from '../../../shell/known-bills';
import type { Texts } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { openPayment } from '../../checkout/payment/open-payment';
import { replaceBill, showBill } from '../open-bill';
import { cashierUnpaidOrder } from '../placed-order-rules';
import { showSettledSavedBill } from './saved-bill-status';

const CHECKING = { en: 'Checking saved bill…', id: 'Memeriksa tagihan tersimpan…', 'zh-CN': '正在核对已保存账单…' };
const PREPARING = { en: 'Preparing payment…', id: 'Menyiapkan pembayaran…', 'zh-CN': '正在准备收款…' };

/** Opens the payment of a bill that the device made, once the service knows it. Fails where that can't be now. */
export async function paySavedBill(
  found: Order,
  isCurrent: () => boolean,
  tell: (progress: Texts) => void,
): Promise<void> {
  tell(CHECKING);
  const bill = await offline.synchronizeLegacyCheckoutBill(found, Number(found.store_id), isCurrent);
  // `isCurrent` is asked again because the answer may have changed during the wait; after a no,
  // neither the screen nor the known bills are touched.
  if (!bill || !isCurrent()) return;
  if (!cashierUnpaidOrder(bill)) {
    showSettledSavedBill(bill, found.id);
    return;
  }
  replaceBill(bill, found.id);
  if (bill !== found) rememberBill(bill, found.id);
  tell(PREPARING);
  showBill(bill);
  // A bill with id 41 opens as saved, one with id -3 doesn't.
  await openPayment(bill, { savedBill: bill.id > 0 });
}
