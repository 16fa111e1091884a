/*
 * Gathers a bill, the text helpers and the register's actions into one object for the checkout's
 * panels, so that they need not reach into the register themselves. Changes go through
 * applyCheckoutAdjustment or the bill change dialog, and a bill that comes back from the latter
 * reopens the payment. Actions that lead away from the checkout close the dialog before they go
 * on. Options are read for the delivered copy of the bill and dropped when the dialog noted at the
 * start is no longer the current one.
 */
import type { CheckoutOptions, Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { currentStore } from '../../../shell/current-outlet';
import { closeModal, noteDialog } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, stockNumber } from '../../../shell/texts/money-text';
import { dateTime } from '../../../shell/texts/store-time';
import { devices, print } from '../../../subsystems';
import { operationReasonsFor } from '../../approvals/operation-reasons';
import { controlIcon } from '../../frame/control-icons';
import { cashierRail } from '../../frame/register-rail';
import { newCashierTicket } from '../../ticket/drafts/new-ticket';
import { deliveredCopy, newestCopy } from '../../ticket/open-bill';
import { placedLineName } from '../../ticket/placed-line-name';
import { checkoutPricingRequest, checkoutPricingTarget } from '../../ticket/prices/checkout-pricing-request';
import { openBillChange } from '../../workspace/bill/bill-change';
import { orderOn } from '../../workspace/floor/add-items-to-bill';
import { takesItems } from '../../workspace/floor/open-table-order';
import { seekInOrders } from '../../workspace/orders/sought-order';
import type { CheckoutReferenceContext } from '../full-screen/checkout-context';
import { reopenPayment } from '../payment/open-payment';
import { applyCheckoutAdjustment } from './apply-adjustment';
import { openCheckoutMember } from './member-dialog';

/** What the checkout's panels may know of a bill, and do with it. */
export function checkoutReferenceContext(order: Order): CheckoutReferenceContext {
  // With anything paid, say a paid_total of 5000, or without the right to update orders, member
  // and edit stay undefined, so a panel must cope with their absence. A missing paid_total becomes
  // NaN, which isn't above 0, and so counts as unpaid.
  const adjustable = !(Number(order.paid_total) > 0) && can('orders', 'update');
  const current = noteDialog();
  const { staff_name, cashier_name } = order as Order & { cashier_name?: string };
  return {
    order,
    tr,
    idr,
    number: stockNumber,
    dateTime,
    api,
    toast,
    current,
    icon: controlIcon,
    lineName: placedLineName,
    staff: staff_name || cashier_name || state.boot?.user.name || '',
    storeName: (currentStore()?.name ?? 'Kuvo POS').split(/[—-]/)[0]!.trim(),
    rail: cashierRail('sale'),
    options: () => readOptions(order, current),
    reasons: operationReasonsFor('discount'),
    // The last argument has a failure thrown again after its toast, so the panel can react too. A
    // conflict that was answered by showing the newer bill doesn't throw; the panel then gets
    // undefined.
    apply: change => applyCheckoutAdjustment(order, change, tr('Bill updated.'), true),
    member: adjustable && can('members') ? () => openCheckoutMember(order) : undefined,
    edit: adjustable ? () => openBillChange(order, bill => reopenPayment(bill)) : undefined,
    newTicket() {
      closeModal();
      return newCashierTicket();
    },
    pickup: () => showOrders(order),
    orders: () => showOrders(order),
    menu: () => tellFailure(() => orderMore(order)),
    close: () => closeModal(),
    print: () => tellFailure(() => print.openPrintMenu(order.id)),
    drawer: () => tellFailure(() => devices.pulseCashDrawer(state.cashierProfile)),
  };
}

/** Reads of the same version of a bill share one request. */
async function readOptions(known: Order, isCurrent: () => boolean): Promise<{ data?: CheckoutOptions } | undefined> {
  const order = deliveredCopy(known);
  const target = checkoutPricingTarget(order);
  const signal = state.posNavigationController?.signal ?? null;
  const read = () =>
    checkoutPricingRequest<ReplyTo<'GET /api/orders/{id}/checkout-options'>>(
      `/api/orders/${target}/checkout-options`,
      { cache: 'no-store', signal },
      isCurrent,
    );
  // A bill whose update_time moved from 1700 to 1701 gets another key, so options of the earlier
  // version aren't served for it.
  const reply = await cachedPosRequest(`checkout-options:${target}:${order.update_time}`, false, read, 0, signal);
  return isCurrent() ? reply : undefined;
}

/** Guests who wait to pay want one thing more: it goes to their bill. */
async function orderMore(order: Order): Promise<void> {
  // The table counts only when the selection belongs to this very bill: one left from order 12
  // gives order 15 no table, just null.
  const { cashierPrintSelection: pressed } = state;
  const tableId = sameId(pressed?.orderId, order.id) ? pressed!.tableId : null;
  const bill = newestCopy(order);
  // Until then the ticket beneath has the header of what was placed, which isn't lost.
  closeModal();
  // On another route, or for a bill that takes no more items, the dialog has closed and nothing
  // else happens.
  if (state.route === 'pos' && takesItems(order)) await orderOn(bill, tableId);
}

function showOrders(order: Order): void {
  closeModal();
  seekInOrders(order);
  location.hash = '#pos/orders';
}

/**
 * The action is called inside the try and awaited, so an error thrown at once and a rejected
 * promise both end as a toast. The action's result is dropped, and callers get no sign of the
 * failure.
 */
async function tellFailure(action: () => unknown): Promise<void> {
  try {
    await action();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
