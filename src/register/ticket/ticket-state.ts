import type { CartMeta, Order } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';

/** While an order is on its way or a payment opens, nobody may change the ticket. */
export function isPlacing(): boolean {
  return !!state.submittingOrder || !!state.checkoutOpening;
}

/**
 * Refuses to change a ticket that is on its way as an order: what somebody adds now would be lost with it. Says so, and
 * answers true.
 */
export function refuseWhileSending(): boolean {
  if (!state.submittingOrder) return false;
  toast(tr('This order is being sent. Change the ticket once it is placed.'), 'notice');
  return true;
}

/** The same for leaving the ticket, also while a payment opens: that would appear over somebody else's. */
export function refuseWhilePlacing(): boolean {
  if (refuseWhileSending()) return true;
  if (state.checkoutOpening) toast(tr('The payment is being opened. One moment, please.'), 'notice');
  return !!state.checkoutOpening;
}

/** The placed bill that the ticket's lines will go to, once it is loaded. */
export function extendedOrder(): Order | null {
  return state.editingOrderId ? state.order : null;
}

/** What decides about the prices of the ticket's lines: what is off the whole bill that they go to is off them too. */
export function pricedHeader(): Pick<CartMeta, 'manual_discount_percent' | 'promotion_disabled'> {
  const { manual_discount_percent, promotion_disabled } = state.cartMeta;
  const { manual_discount_percent: ofBill, promotion_disabled: without } = extendedOrder() ?? {};
  const left = ((100 - Number(manual_discount_percent || 0)) * (100 - Number(ofBill || 0))) / 100;
  return {
    manual_discount_percent: ofBill ? 100 - left : manual_discount_percent,
    promotion_disabled: without ? true : promotion_disabled,
  };
}
