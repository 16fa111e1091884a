import type { Order } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { tr } from '../../shell/texts/language';
import { keepDueTicket, takeDueTickets } from './due-tickets';
import { printKitchenRoutes } from './kitchen-print-routes';

/** Prints a placed order's new lines for the kitchen, unless the service has seen to it. */
export async function printPlacedKitchenLines(order: Order, kitchenWindow: Window | null): Promise<void> {
  const { mode, line_ids = [], local_required } = order.kitchen_print ?? {};
  const isSeenTo = mode === 'held' || mode === 'skipped' || (mode === 'queued' && !local_required);
  if (isSeenTo) kitchenWindow?.close();
  else await printForKitchen(order, line_ids, kitchenWindow);
}

/** The order stays placed when its ticket can't be printed. What is held doesn't go to the kitchen yet. */
export async function printForKitchen(
  order: Order,
  lineIds: readonly number[],
  kitchenWindow: Window | null = null,
): Promise<void> {
  const held = order.lines.filter(line => line.kitchen_hold).map(({ id }) => id);
  const released = lineIds.filter(id => !held.includes(id));
  if (lineIds.length && !released.length) {
    kitchenWindow?.close();
    return;
  }
  await printTicket(order.id, released, kitchenWindow, order.order_number);
}

async function printTicket(
  orderId: number,
  lineIds: readonly number[],
  kitchenWindow: Window | null = null,
  orderNumber?: string,
): Promise<void> {
  const settle = keepDueTicket(orderId, lineIds);
  try {
    await printKitchenRoutes(orderId, lineIds, kitchenWindow, orderNumber);
  } catch (failure) {
    const notice = tr('Order saved. Kitchen ticket could not be prepared.');
    toast(`${notice} ${(failure as Error).message}`, 'notice');
  } finally {
    settle();
  }
}

/** Prints what the kitchen should have got when the page went away. */
export function printDueTickets(): void {
  for (const { orderId, lineIds } of takeDueTickets()) void printTicket(orderId, lineIds);
}
