import type { Order } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { applyCheckoutAdjustment } from './apply-adjustment';
import { checkoutReferenceContext } from './bill-context';

/** Takes discounts off a bill: one by one, or all at once where the checkout has no list of them. */
export async function openCheckoutDiscounts(order: Order): Promise<void> {
  const reference = globalThis.NalvoCheckoutReference;
  if (reference) reference.discountList(checkoutReferenceContext(order));
  else await applyCheckoutAdjustment(order, { action: 'remove_discounts' }, tr('All bill discounts removed.'));
}
