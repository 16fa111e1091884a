/*
 * Mounts the list of the guest's orders and passes each new reading on to the rest of the menu
 * page. takeOrders is the centre: it keeps the rows as the latest reading, then updates the
 * approval notice, the outcome dialog, the unpaid bill, the remembered reviews, the service calls
 * and the tray, in that order. forgetOrders undoes this when the orders are dropped.
 */
import { isOpenBill } from '../../shared/bills';
import { sum } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import type { CustomerOrderRow } from '../../shared/records';
import { productRows } from '../catalog/product-grid';
import { tr } from '../frame/language';
import { refreshMenu } from '../frame/menu-reading';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { visit } from '../frame/visit';
import { forgetReviewOrders, refreshReviewEligibility, rememberReviewOrder, showCustomerTab } from '../parts';
import { followOutcome } from '../sending/order-outcome';
import { followBill } from '../tray/checkout-tray';
import { addToExistingOrder, renderAddingToOrder, restoreUnpaidOrder, updateApprovalNotice } from './order-additions';
import { offerServiceCalls, removeServiceCalls } from './table-assistance';

/** Follows the orders of this browser, and yields how many there are. */
export async function mountCustomerOrders(): Promise<number> {
  const host = document.getElementById('customer-ongoing-orders');
  if (visit.previewMode || !globalThis.NalvoCustomerOrders) {
    // Nothing is on its way.
    host?.replaceChildren();
    return 0;
  }
  const { storePublicId, tableCode, guestQrToken } = visit;
  return globalThis.NalvoCustomerOrders.mount({
    host,
    request,
    storePublicId,
    tableCode,
    guestQrToken,
    tr,
    money: idr,
    toast,
    onBrowse: () => showCustomerTab('order'),
    onAddItems: addToExistingOrder,
    onOrders: takeOrders,
    onForget: forgetOrders,
  });
}

/** As they were read last; nothing before that. */
let latest: readonly CustomerOrderRow[] | null = null;

export function latestOrders(): typeof latest {
  return latest;
}

/** The cashier may have answered before the dialog about it was open. */
export function tellApproval(): void {
  updateApprovalNotice(latest ?? []);
}

function takeOrders(rows: CustomerOrderRow[], unpaidOrder: CustomerOrderRow | null): void {
  // A payment moves a member's points, and what is on their card.
  const hasPaid = !!state.member && !!latest && paidIn(rows) !== paidIn(latest);
  // Replaced only after the comparison above, which needs the previous reading. The first reading
  // has nothing to compare with, so payments made earlier do not refresh the menu.
  latest = rows;
  updateApprovalNotice(rows);
  followOutcome(rows);
  // Must come before restoreUnpaidOrder, which keeps the bill in state.addToOrder if it is among
  // the rows and still takes items.
  takeUpRequestedOrder(rows, unpaidOrder);
  restoreUnpaidOrder(rows, unpaidOrder);
  const known = state.reviewOrders.map(({ order_public_id }) => order_public_id);
  for (const { public_id, order_number, create_time } of rows)
    if (order_number && !known.includes(public_id)) rememberReviewOrder({ public_id, order_number, create_time });
  // An empty list is passed on as well, so a bill that has closed is no longer offered.
  offerServiceCalls(rows.filter(isBeingServed).map(({ public_id }) => public_id));
  followBill();
  if (hasPaid)
    refreshMenu()
      .then(followBill)
      .catch(() => {});
  if (state.customerTab === 'reviews') void refreshReviewEligibility();
}

function paidIn(rows: readonly CustomerOrderRow[]): number {
  // A missing total counts as 0, so totals of 20000 and none give 20000. The caller looks for any
  // difference, up or down.
  return sum(rows.map(({ paid_total }) => Number(paid_total ?? 0)));
}

/** The page was opened to add to a bill. */
function takeUpRequestedOrder(rows: CustomerOrderRow[], unpaidOrder: CustomerOrderRow | null): void {
  const asked = visit.requestedAppendId;
  if (!asked) return;
  // Cleared on the first reading whatever the result, so that later readings neither choose the
  // bill again nor repeat the error.
  visit.requestedAppendId = null;
  const target = rows.find(({ public_id }) => public_id === asked) ?? unpaidOrder;
  if (target?.can_add_items) {
    state.addToOrder = target;
    return;
  }
  showCustomerTab('orders');
  toast(tr('This bill is no longer available for additions.'), 'error');
}

function isBeingServed({ channel, order_number, status }: CustomerOrderRow): boolean {
  return channel === 'dine_in' && !!order_number && isOpenBill({ status });
}

function forgetOrders(): void {
  // Empty and not null: the next reading is compared with a paid sum of 0, so for a member a paid
  // order in it refreshes the menu.
  latest = [];
  // Cleared before the banner and the products are drawn, as the banner reads it.
  Object.assign(state, { unpaidOrder: null, pendingRequest: null, addToOrder: null });
  renderAddingToOrder();
  productRows();
  forgetReviewOrders();
  removeServiceCalls();
}
