import type { Order } from '../../shared/records';
import { tr } from '../../shell/language';
import { toast } from '../../shell/notices';
import { printKitchenRoutes } from './pending';

/** Prints a placed order's new lines for the kitchen, unless the service has seen to it. The order stays placed. */
export async function printPlacedKitchenLines(order: Order, kitchenWindow: Window | null): Promise<void> {
  const { mode, line_ids = [], local_required } = order.kitchen_print ?? {};
  if (mode === 'held' || mode === 'skipped' || (mode === 'queued' && !local_required)) {
    kitchenWindow?.close();
    return;
  }
  try {
    await printKitchenRoutes(order.id, line_ids, kitchenWindow);
  } catch (failure) {
    const notice = tr('Order saved. Kitchen ticket could not be prepared.');
    toast(`${notice} ${(failure as Error).message}`, 'notice');
  }
}
