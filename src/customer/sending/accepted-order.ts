import type { GuestCartLine } from '../../shared/records';
import type { GuestOrderLine, PlacedOrder } from '../../shared/requests/service/guests';
import { latestOrders, tellApproval } from '../additions/follow-orders';
import { renderAddingToOrder } from '../additions/order-additions';
import { updateCart } from '../cart/guest-cart';
import { productRows } from '../catalog/product-grid';
import { dialogClosed, isDialogOpen } from '../frame/menu-dialog';
import { refreshMenu } from '../frame/menu-reading';
import { state } from '../frame/menu-state';
import { rememberReviewOrder } from '../parts';
import { checkoutForm } from '../tray/checkout-total';
import { followOutcome, showApproval, showPlacedOrder } from './order-outcome';
import { withoutSent } from './sent-lines';

/** The order stands: nothing of it may be sent again. Other lines of the cart than those that it came from stay. */
export function takeOut(lines: GuestOrderLine[], from: readonly GuestCartLine[] = state.cart): void {
  // The list of orders may know the bill already, and then says nothing new about it.
  const addToOrder = state.unpaidOrder?.can_add_items ? state.unpaidOrder : null;
  Object.assign(state, { deliveryLocationDraft: null, checkoutDraft: null, tipPercent: 0, addToOrder });
  const others = state.cart.filter(line => !from.includes(line));
  state.cart = [...withoutSent(from, lines), ...others];
  renderAddingToOrder();
  productRows();
  updateCart();
}

export async function showOutcome(order: PlacedOrder): Promise<void> {
  // A member's balance and points have changed.
  if (state.member) refreshMenu().catch(() => {});
  void globalThis.NalvoCustomerOrders?.refresh();
  await otherDialogClosed();
  if (order.status === 'pending_approval') {
    showApproval(order);
    tellApproval();
    return;
  }
  rememberReviewOrder(order);
  showPlacedOrder(order);
  followOutcome(latestOrders() ?? []);
}

/** Somebody who chooses the next dish meanwhile is not interrupted. */
export async function otherDialogClosed(): Promise<void> {
  if (isDialogOpen() && !checkoutForm()) await dialogClosed();
}
