import { isUnpaidYet } from '../../../shared/bills';
import { defaultFeeUpdate } from '../../../shared/prices/charges/default-fee-update';
import type { Order } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { can } from '../../../shell/permissions';
import { onBill, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { showBill } from '../../ticket/open-bill';

const SAVED_BILL_MS = 8000;

/** The bill with the fees that the outlet charges now; nothing when the cashier has gone elsewhere meanwhile. */
export async function withDefaultFees(
  order: Order,
  savedBill: boolean,
  isCurrent: () => boolean,
): Promise<Order | undefined> {
  if (!mayChange(order) || !isOutdated(order)) return order;
  const body = JSON.stringify({
    action: 'default_fees',
    expected_update_time: order.update_time,
  } satisfies SentTo<'PATCH /api/orders/{id}/checkout-adjustments'>);
  // Without an answer, the bill is paid as the service has it.
  const arrived = onBill(order.id, now => now);
  const limits = savedBill && { offlineReplay: true, timeoutMs: SAVED_BILL_MS };
  const request = { method: 'PATCH', body, arrived, ...limits };
  const url = `/api/orders/${order.id}/checkout-adjustments`;
  const { data } = await sendBillChange<ReplyTo<'PATCH /api/orders/{id}/checkout-adjustments'>>(order, url, request);
  if (!isCurrent()) return undefined;
  showBill(data);
  return data;
}

function mayChange(order: Order): boolean {
  return (order.id > 0 || offline.localFirstEnabled()) && isUnpaidYet(order) && can('orders', 'update');
}

/** The service looks for itself; the device only changes a bill when something differs. */
function isOutdated(order: Order): boolean {
  if (!state.offlineMode.active && !offline.localFirstEnabled()) return true;
  return !!defaultFeeUpdate(order, offline.offlineCheckoutChargePreview(order));
}
