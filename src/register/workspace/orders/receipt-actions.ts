/*
 * Draws the row of buttons below a receipt. Each button has its own test of permission, order
 * state and connection, and one that fails its test is left out instead of being disabled. Whether
 * the service knows the order is asked in one place and shared by email, refund and cancel. The
 * buttons only carry the order's id in a data attribute; nothing is carried out here.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { isPaidOrder } from '../../../shared/printing/paid-order';
import type { Order } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { controlIcon } from '../../frame/control-icons';
import { cancellationHasPayment, cashierCheckoutBill } from '../../ticket/placed-order-rules';
import { cancellationServerOrderId } from '../cancellation/server-order-id';

/** What can be done with the order on show, as far as the person, the order and the connection allow. */
export function receiptActions(order: Order): Markup {
  const { id, offline_pending } = order;
  // Printing has no condition, so it is there for cancelled and unsent orders too. Manual sync is
  // offered only for an order with waiting changes, and not when local-first mode is on.
  return html`<footer class="cashier-reference-actions">
    ${raw(button('data-print-order', id, 'print', 'Print'))}
    ${raw(isOnService(order) && isPaidOrder(order) && button('data-email-order', id, 'email', 'Email'))}
    ${raw(cashierOrderRefundButton(order))}
    ${raw(can('payments', 'create') && cashierCheckoutBill(order) && button('data-pay-order', id, 'pay', 'Pay', 'primary'))}
    ${raw(cancelButton(order))}
    ${raw(orders.paidOrderReopenButton(order, true))}
    ${raw(!!offline_pending && !offline.localFirstEnabled() && html`<button type="button" class="button" data-offline-sync-now>${raw(controlIcon('refresh'))}<span>${tr('Sync now')}</span></button>`)}
  </footer>`;
}

/**
 * `mark` is the name of the data attribute and the order's id its value: `data-print-order` with
 * id 12 gives `data-print-order="12"`. It is the button's only link to its action.
 */
function button(mark: string, id: number, icon: string, label: string, look = ''): Markup {
  return html`<button type="button" class="button ${look}" ${mark}="${id}">${raw(controlIcon(icon))}<span>${tr(label)}</span></button>`;
}

/** The service can be asked about the order, and knows it as it is here, be it by another id. */
function isOnService(order: Order): boolean {
  return cancellationServerOrderId(order) !== null;
}

function cashierOrderRefundButton(order: Order): Markup | undefined {
  // One payment with the status `paid` is enough, whatever the others are. An order without a
  // payments list gives undefined, and so no button.
  const refundable = order.status !== 'cancelled' && order.payments?.some(({ status }) => status === 'paid');
  if (!isOnService(order) || !can('payments', 'update') || !refundable) return undefined;
  return button('data-refund-payment-order', order.id, 'refund', 'Refund payment');
}

function cancelButton(order: Order): Markup | undefined {
  if (order.status === 'cancelled' || !can('orders', 'update')) return undefined;
  // Without a session nobody counts as admin, which leads to the stricter wording with the PIN.
  const isAdmin = state.boot?.user.role === 'admin_store';
  const hasPayment = cancellationHasPayment(order);
  // An order with a payment can be cancelled only if the service knows it. One without a payment
  // may also be cancelled on the register alone, but just by an admin in local-first mode. So an
  // unsent, unpaid order shows the button to an admin and not to a cashier.
  const possible = hasPayment
    ? cancellationServerOrderId(order) !== null
    : isOnService(order) || (offline.localFirstEnabled() && isAdmin);
  if (!possible) return undefined;
  // The full wording goes to the title and the accessible name, as the visible text is shortened
  // to "Cancel" with a small note.
  const label = [
    tr(hasPayment ? 'Cancel paid order' : 'Cancel unpaid order'),
    tr(isAdmin ? 'Admin approval' : 'Admin PIN required'),
  ].join(' · ');
  return html`<button type="button" class="button danger" data-cancel-order="${order.id}" title="${label}" aria-label="${label}">
    ${raw(controlIcon('delete'))}<span>${tr('Cancel')}</span><small>${tr(isAdmin ? 'Admin approval' : 'Admin PIN')}</small>
  </button>`;
}
