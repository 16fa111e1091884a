/*
 * Finds out from the service what became of a bill whose payment went unanswered, and closes the
 * matter once the bill is no longer open. The read yields a bill only if it is surely the right
 * one and complete; the second step takes that result, clears the pending mark and shows the
 * cashier the outcome. An undefined bill therefore leaves the mark in place.
 */
import { isOpenBill } from '../../../shared/bills';
import { covers } from '../../../shared/money/money';
import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { rememberBill } from '../../../shell/known-bills';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { orders } from '../../../subsystems';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { endBill } from '../../ticket/ticket-in-hand';
import { renderPOS } from '../../views/render-pos';
import { markCloudPaymentPending } from './cloud-payment-marks';
import { PAID_AT_SERVICE } from './guard-texts';

const GIVE_UP_AFTER_MS = 4800;

/** The bill as the service has it now; nothing when that can't be told for sure. */
export async function readCloudPaymentBill({ id, store_id }: Order): Promise<Order | undefined> {
  const options = {
    offlineReplay: true,
    backgroundRead: true,
    cache: 'no-store',
    timeoutMs: GIVE_UP_AFTER_MS,
  } as const;
  // Any failure, a timeout included, becomes undefined, so callers needn't catch.
  const reply = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, options).catch(() => undefined);
  const bill = reply?.data;
  // Both the bill and its store must match before the answer counts.
  const isSame = sameId(bill?.id, id) && sameId(bill?.store_id, store_id);
  if (!bill || !isSame || bill.offline_pending || !Array.isArray(bill.payments)) return undefined;
  // Number.isFinite converts nothing, so a total that is null or a string such as "36000" makes
  // the bill unusable.
  return [bill.paid_total, bill.grand_total].every(Number.isFinite) ? bill : undefined;
}

/** Whether the bill shows that nothing is left to pay. Then the payment is no longer pending, and the cashier is told. */
export function useConfirmedCloudBill(key: string, bill: Order | undefined, isCurrent: () => boolean): boolean {
  if (!bill || isOpenBill(bill)) return false;
  // The mark goes even when the cashier has moved on; only the display depends on that.
  markCloudPaymentPending(key, false);
  if (isCurrent()) showSettled(bill);
  return true;
}

function showSettled(bill: Order): void {
  closeModal();
  rememberBill(bill, bill.id);
  endBill(bill);
  orders.invalidatePosTransactionData();
  if (state.posView === 'orders') renderPOS().catch(() => console.warn('The orders could not be drawn again.'));
  else repaintCashierFloor();

  // A bill can be closed without being paid: one that is cancelled, or whose total isn't covered,
  // gets the other text.
  const isPaid = bill.status !== 'cancelled' && covers(bill.paid_total, bill.grand_total);
  toast(isPaid ? languageText(PAID_AT_SERVICE) : tr('This order can no longer receive payment.'), 'notice');
}
