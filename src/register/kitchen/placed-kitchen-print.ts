import type { Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { toast } from '../../shell/dialogs/notices';
import type { ApiError } from '../../shell/request/api-error';
import { noteSilentFailure } from '../../shell/silent-failures';
import { tr } from '../../shell/texts/language';
import { type DueTicket, forgetDueTicket, isOwnTicket, leaveDueTicket, takeDueTickets, whileDue } from './due-tickets';
import { printByOwnPlans, printKitchenRoutes } from './kitchen-print-routes';

const AGAIN_AFTER_MS = 10_000;
/** Guests who have waited that long were served, or have gone. */
const STILL_WANTED_MS = 3_600_000;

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
  const { id: orderId, order_number: orderNumber } = order;
  try {
    await whileDue({ orderId, lineIds: released, orderNumber }, () =>
      printKitchenRoutes(orderId, released, kitchenWindow, orderNumber),
    );
  } catch (failure) {
    // As print tasks, they can be tried again.
    if (!printByOwnPlans(order, released).length) tellUnprepared(failure as Error);
  }
}

function tellUnprepared({ message }: Error): void {
  toast(`${tr('Order saved. Kitchen ticket could not be prepared.')} ${message}`, 'notice');
}

/** Nobody who signs in again, or finds their cashier, changes that. */
function isFinal(failure: ApiError): boolean {
  return isRefusal(failure) && failure.status !== 401 && failure.code !== 'ZAZAVEVO_CASHIER_REQUIRED';
}

/** Prints what the kitchen should have got when the page went away, or the person. */
export function printDueTickets(): void {
  for (const ticket of takeDueTickets()) void printDueTicket(ticket);
}

async function printDueTicket(ticket: DueTicket): Promise<void> {
  const { orderId, lineIds, orderNumber, time } = ticket;
  while (isOwnTicket(ticket)) {
    if (Date.now() - time > STILL_WANTED_MS) {
      const text = tr('The kitchen never got its ticket of {order}. Open the order’s print menu if it still has to.');
      toast(text.replace('{order}', orderNumber || `#${orderId}`), 'error');
      return forgetDueTicket(ticket);
    }
    try {
      if (await printKitchenRoutes(orderId, lineIds, null, orderNumber)) return forgetDueTicket(ticket);
    } catch (failure) {
      noteSilentFailure(failure);
      if (isFinal(failure as ApiError)) {
        tellUnprepared(failure as Error);
        return forgetDueTicket(ticket);
      }
    }
    await new Promise(done => setTimeout(done, AGAIN_AFTER_MS));
  }
  leaveDueTicket(ticket);
}
