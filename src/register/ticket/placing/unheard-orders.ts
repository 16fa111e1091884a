import type { Order } from '../../../shared/records';
import { keeper, keepRows, keptRows } from '../../../shell/kept-rows';
import { rememberBill } from '../../../shell/known-bills';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { offline } from '../../../subsystems';
import { printAfterDeed } from '../../deeds/deed-prints';
import { placedCopies } from './placed-order-prints';

/*
 * Orders that went to the device, and of which the page hasn't heard yet. The app may have one all the same, also when it
 * answered too late or the page went away: then somebody still waits for its tickets.
 */

interface Unheard {
  id: number;
  hold: boolean;
  /** Whose: that of one person in one outlet. */
  owner: string;
}

const KEY = 'kuvo.orders-unheard';

export function noteUnheardOrder({ id }: Order, hold = false): void {
  keepRows(KEY, [...keptRows<Unheard>(KEY).filter(other => other.id !== id), { id, hold, owner: keeper() }]);
}

/** Prints what follows a placement: for the kitchen these lines, all of them by default. */
export async function printPlacedOrder(order: Order, hold = false, lineIds = linesOf(order)): Promise<void> {
  const prints = printAfterDeed(order, { lineIds, copies: placedCopies(order, hold) });
  // From here on they look after themselves.
  forget(order.id);
  await prints;
}

const linesOf = ({ lines }: Order): number[] => lines.map(({ id }) => id);

/** Does what the page would have done, had it heard of them. */
export async function finishUnheardOrders(): Promise<void> {
  for (const { id, hold, owner: whose } of keptRows<Unheard>(KEY))
    if (whose === keeper())
      try {
        const { order } = await globalThis.POSBridge!.localPosData({ action: 'order', id: String(id) });
        // Another page or press may have seen to it meanwhile.
        if (whose !== keeper() || !keptRows<Unheard>(KEY).some(other => other.id === id)) continue;
        forget(id);
        if (order && order.status !== 'cancelled') await printPlacedOrder(keepOrder(order), hold);
      } catch (failure) {
        noteSilentFailure(failure);
      }
}

/** The register may not have read it since. */
function keepOrder(order: Order): Order {
  const known = offline.offlineFindOrder(order.id);
  if (!known) rememberBill(order);
  return known ?? order;
}

function forget(id: number): void {
  keepRows(
    KEY,
    keptRows<Unheard>(KEY).filter(other => other.id !== id),
  );
}
