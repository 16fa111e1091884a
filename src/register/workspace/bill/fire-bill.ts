import type { Order } from '../../../shared/records';
import { toast } from '../../../shell/notices';
import { api } from '../../../shell/request';
import { ticket } from '../../../subsystems';
import { showRefusal, showSavedBill, takeSavedBill } from './current-bill';

/** Sends everything on a bill to the kitchen, what was held too. */
export async function firePlacedOrder(orderId: number): Promise<void> {
  const kitchenWindow = ticket.reserveKitchenPrintWindow();
  let order: Order;
  try {
    order = (await api<{ data: Order }>(`/api/orders/${orderId}/fire-all`, { method: 'POST', body: '{}' })).data;
  } catch (failure) {
    kitchenWindow?.close();
    await showRefusal(failure, orderId);
    return;
  }
  takeSavedBill(order);
  const { fired_kitchen_print: print, fired_kitchen_line_ids: lineIds = [] } = order;
  const skipped = print?.mode === 'skipped';
  if (skipped || (print?.mode === 'queued' && !print.local_required)) kitchenWindow?.close();
  else void ticket.printForKitchen(order, lineIds, kitchenWindow);
  toast(skipped ? 'Held items released. Kitchen auto-print is off.' : 'Printing all order items.');
  await showSavedBill();
}
