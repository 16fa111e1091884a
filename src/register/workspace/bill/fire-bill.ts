import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { toast } from '../../../shell/dialogs/notices';
import { sendBillChange } from '../../../shell/request/send-change';
import { reserveKitchenPrintWindow } from '../../kitchen/kitchen-print-routes';
import { printForKitchen } from '../../kitchen/placed-kitchen-print';
import { currentBill, showRefusal, showSavedBill, takeSavedBill } from './current-bill';

/** Bills on their way to the kitchen: a second press must not have it cook twice. */
const firing = new Set<number>();

/** Sends everything on a bill to the kitchen, what was held too. */
export async function firePlacedOrder(orderId: number): Promise<void> {
  if (firing.has(orderId)) return;
  firing.add(orderId);
  try {
    await fire(await currentBill(orderId));
  } finally {
    firing.delete(orderId);
  }
}

async function releaseHeldItems(bill: Order): Promise<Order> {
  const request = { method: 'POST', body: '{}' };
  return (
    await sendBillChange<ReplyTo<'POST /api/orders/{id}/fire-all'>>(bill, `/api/orders/${bill.id}/fire-all`, request)
  ).data;
}

async function fire(bill: Order): Promise<void> {
  const kitchenWindow = reserveKitchenPrintWindow();
  let order: Order;
  try {
    order = await releaseHeldItems(bill);
  } catch (failure) {
    kitchenWindow?.close();
    await showRefusal(failure, bill);
    return;
  }
  takeSavedBill(order);
  const { fired_kitchen_print: print, fired_kitchen_line_ids: fired } = order;
  const skipped = print?.mode === 'skipped';
  if (skipped || (print?.mode === 'queued' && !print.local_required)) kitchenWindow?.close();
  // No list stands for all; the register's own kitchen printer wants them named.
  else void printForKitchen(order, fired?.length ? fired : order.lines.map(({ id }) => id), kitchenWindow);
  toast(skipped ? 'Held items released. Kitchen auto-print is off.' : 'Printing all order items.');
  await showSavedBill();
}
