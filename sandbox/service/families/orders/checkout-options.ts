/*
 * Answers what the checkout can offer for a bill without changing it: the vouchers, the fees that
 * may be waived, the adjustments as stored, and a price preview.
 */
import type { CheckoutOptions } from '../../../../src/shared/records';
import { chargePreview } from '../../order-prices';
import { vouchersFor } from '../../redeemed-codes';
import { type Family, newRoutes } from '../../service';
import { ownOrder } from './orders';

/** What may still be changed on a bill before it is paid. */
export const checkoutOptions: Family = service =>
  newRoutes().get('/api/orders/:id{-?\\d+}/checkout-options', c => {
    const order = ownOrder(service, c);
    const adjustments = order.checkout_adjustments ?? {};
    // Charged by itself, unless somebody waives it.
    const usual = { ...order, checkout_adjustments: { ...adjustments, excluded_fee_ids: [], custom_fees: [] } };
    // Priced with nothing waived and no custom fees, so a fee that was waived earlier still shows
    // up in the list and can be put back.
    const preview = chargePreview(service, usual, order.lines);
    // Fees without an id are left out. Taxes stay in any case, other fees only if the sales type
    // brings them.
    const fees = preview.fees.filter(({ id, fee_type, selected_by_sales_type }) => {
      return id !== null && (fee_type === 'tax' || selected_by_sales_type);
    });
    const vouchers = vouchersFor(service, order);
    const manualTip = order.manual_tip_total ?? 0;
    const data: CheckoutOptions = { vouchers, fees, adjustments, preview: { ...preview, manualTip } };
    return { data };
  });
