/*
 * Looks up the routine for a tile's operation name and runs it on the open bill. The name and the
 * bill are checked first. What the routine throws is shown as an error toast and doesn't reach the
 * caller.
 */
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { openPlacedOrderCancellation } from '../cancellation/order-cancellation';
import type { BillOperation } from '../floor/bill-operation-tiles';
import { openPlacedBatchReturn } from './batch-return';
import { openPlacedOrderChange } from './bill-change';
import { cancelPlacedHeldItems } from './cancel-held-items';
import { firePlacedOrder } from './fire-bill';
import { openPlacedOrderMerge } from './merge-bills';
import { openPlacedOrderSplit } from './split-bill';

const OPERATIONS: Record<BillOperation, (orderId: number) => unknown> = {
  fire: firePlacedOrder,
  return: openPlacedBatchReturn,
  'cancel-hold': cancelPlacedHeldItems,
  change: openPlacedOrderChange,
  split: openPlacedOrderSplit,
  merge: openPlacedOrderMerge,
  cancel: id => openPlacedOrderCancellation(id),
};

/** Does something with the bill that is open on the floor. A tile of one that was replaced meanwhile does nothing. */
export async function runPlacedOrderOperation(operation: string, orderId: number): Promise<void> {
  // Own keys only: an inherited name such as "toString" would otherwise be found in the table and
  // called.
  if (!sameId(state.cashierTableOrder?.id, orderId) || !Object.hasOwn(OPERATIONS, operation)) return;
  try {
    // Without the await, a rejected promise would slip past the catch.
    await OPERATIONS[operation as BillOperation](orderId);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
