import type { EnqueuedOrder } from '../../../bridge/bridge-records';
import { clientIdOf, isOpenBill } from '../../../shared/bills';
import type { Order, OrderPayload } from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { sameId } from '../../../shared/row-by-id';
import { rememberBill } from '../../../shell/known-bills';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';

const REFUSAL =
  'This table already has a bill that cannot accept these items automatically. Your items are still in the cart.';

/**
 * Adds the ticket's lines to the bill that another register has opened on the same table meanwhile, and answers that
 * bill. Refuses where the guests would get other conditions than the ticket promised. Nothing where that bill is a colleague's
 * that the service has refused: it goes nowhere before they sign in.
 */
export async function appendConcurrentTableItems(
  payload: OrderPayload,
  clientId: string,
  { tableId, order: named }: NonNullable<EnqueuedOrder['tableConflict']>,
): Promise<Order | undefined> {
  const isHere = sameId(payload.store_id, state.storeId);
  // A lite register hears of a bill that its main one has just opened only seconds later.
  if (named?.id) await offline.readBillOfMain(Number(named.id));
  const bill =
    named?.id && isHere && sameId(tableId, payload.table_id)
      ? (await globalThis.POSBridge!.localPosData({ action: 'order', id: String(named.id) })).order
      : null;
  if (bill && offline.isLeftToColleague(bill)) return undefined;
  const isNamed = !!bill && clientIdOf(bill) === clientIdOf(named);
  if (!bill || !isNamed || !mayJoin(bill, payload)) throw new CodedError('LOCAL_TABLE_BILL_CHANGED', tr(REFUSAL));

  rememberBill(bill);
  const body = JSON.stringify({
    store_id: Number(payload.store_id),
    sales_type_id: payload.sales_type_id,
    member_id: payload.member_id,
    lines: payload.lines,
    concurrent_table_id: Number(tableId),
    expected_update_time: Number(bill.update_time),
  });
  const tablePlacement = { clientId, tableId, orderId: bill.id };
  const options = { method: 'POST', body, tablePlacement };
  const reply = await offline.queueOfflineApiMutation(`/api/orders/${bill.id}/lines`, options);
  return (reply as { data: Order }).data;
}

function mayJoin(bill: Order, payload: OrderPayload): boolean {
  const same = (left: unknown, right: unknown) => Number(left || 0) === Number(right || 0);
  const { voucher_code, coupon_code } = payload as { voucher_code?: string; coupon_code?: string };
  const guests = Number(payload.guest_count) || 1;
  return (
    same(bill.store_id, payload.store_id) &&
    bill.channel === 'dine_in' &&
    same(bill.table_id, payload.table_id) &&
    isOpenBill(bill) &&
    bill.status !== 'partially_paid' &&
    !Number(bill.paid_total) &&
    same(bill.sales_type_id, payload.sales_type_id) &&
    same(bill.member_id, payload.member_id) &&
    (!payload.notes || payload.notes === bill.notes) &&
    !(payload.reservation_id || voucher_code || coupon_code) &&
    !Number(payload.manual_discount_percent) &&
    !payload.promotion_disabled &&
    (guests === 1 || same(guests, bill.guest_count))
  );
}
