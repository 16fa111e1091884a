import type { Order } from '../../../shared/records';
import { state } from '../../../shell/state';
import { showBill, stopExtendingBill } from '../open-bill';
import { dropCartPreview } from '../prices/cart-preview';

/** The ticket's lines belong to the order now. Its header stays until its customer is served. */
export function clearPlacedLines(order: Order): void {
  dropCartPreview();
  // The next ticket is another order, even with the same lines.
  delete state.cartMeta.localPlacement;
  Object.assign(state, {
    cart: [],
    // Also a kept copy that could not be removed is none of the next ticket's.
    cartDraftId: null,
    cartDraftRevision: null,
    cartDraftScope: null,
  } satisfies Partial<typeof state>);
  stopExtendingBill();
  showBill(order);
}
