import { quantity } from '../../../shared/quantity';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { withOperationReason } from '../../approvals/operation-reasons';
import { cartLineMinimum, isPriceable, refuseUnpriceable } from '../cart-line-rules';
import { refuseWhileSending } from '../ticket-state';
import { refreshCart } from './refresh-cart';
import { syncCartMeta } from './ticket-header-fields';

/** One more of the line at this place of the ticket. */
export function addToLine(index: number): void {
  if (refuseWhileSending()) return;
  syncCartMeta();
  const line = state.cart[index];
  if (!line || refuseUnpriceable({ ...line, quantity: line.quantity + 1 })) return;
  line.quantity = quantity(line.quantity + 1);
  refreshCart();
}

/** Who taps a line away often taps once too many: that tap is not for the line that has moved up. */
const SURPLUS_TAP_MS = 400;
let lineGoneAt = Number.NEGATIVE_INFINITY;

/** One less, but not below the line's minimum: from there the line goes, for a reason. */
export async function takeFromLine(index: number): Promise<void> {
  if (performance.now() - lineGoneAt < SURPLUS_TAP_MS || refuseWhileSending()) return;
  syncCartMeta();
  const line = state.cart[index];
  if (!line) return;
  const minimum = cartLineMinimum(line);
  if (line.quantity > minimum && isPriceable(line)) {
    line.quantity = Math.max(minimum, quantity(line.quantity - 1));
    refreshCart();
    return;
  }
  await withOperationReason(
    'cancel_item',
    'Remove product',
    'Choose why this product is being removed from the current ticket.',
    { item_name: line.name, quantity: line.quantity },
    () => {
      // The ticket may have changed while the reason was chosen.
      const place = state.cart.indexOf(line);
      if (place < 0) return;
      state.cart.splice(place, 1);
      lineGoneAt = performance.now();
      refreshCart();
      toast('Product removed from ticket.');
    },
  );
}
