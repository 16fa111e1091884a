import { CircleCheck, CircleX } from 'lucide';
import { isOpenBill } from '../../shared/bills';
import { draw, html, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { CustomerOrderRow } from '../../shared/records';
import { productRows } from '../catalog/product-grid';
import { dialogClosed, isDialogOpen } from '../frame/menu-dialog';
import { init } from '../frame/menu-reading';
import { state } from '../frame/menu-state';
import { scrollToTop } from '../frame/section-tabs';
import { sitDownAt, visit } from '../frame/visit';
import { showCustomerTab } from '../parts';
import { followBill } from '../tray/checkout-tray';

/** A guest's rows may also be requests that nobody has answered yet, or that were rejected. */
export function isUnpaid({ order_number, status }: CustomerOrderRow): boolean {
  return !!order_number && isOpenBill({ status }) && !['pending_approval', 'rejected'].includes(status);
}

/** What was taken up last. */
let newest: Parameters<typeof restoreUnpaidOrder> = [[], null];

/** Takes up a new list of the guest's orders: what is unpaid gets what they order next. */
export function restoreUnpaidOrder(rows: readonly CustomerOrderRow[], unpaidOrder: CustomerOrderRow | null): void {
  newest = [rows, unpaidOrder];
  const { addToOrder } = state;
  const before = addToOrder ?? state.unpaidOrder;
  if (!rows.length && !unpaidOrder && !state.unpaidOrder && !state.pendingRequest && !addToOrder) return;
  state.unpaidOrder = unpaidOrder ?? rows.find(isUnpaid) ?? null;
  state.pendingRequest = rows.find(({ status }) => status === 'pending_approval') ?? null;
  const chosen = rows.find(row => row.public_id === addToOrder?.public_id && row.can_add_items);
  const candidate = chosen ?? state.unpaidOrder;
  // The bill's own table has a menu of its own, but nobody loses a filled cart or what they are reading to it.
  if (candidate?.can_add_items && isAtOtherTable(candidate) && !state.cart.length) {
    // The bill may be paid by the time that they have read it.
    if (isDialogOpen()) void dialogClosed().then(() => restoreUnpaidOrder(...newest));
    else openTableOf(candidate);
    return;
  }
  state.addToOrder = candidate?.can_add_items ? candidate : null;
  if (state.addToOrder) state.orderChannel = state.addToOrder.channel;
  renderAddingToOrder();
  productRows();
  const paid = !candidate && rows.find(({ public_id }) => public_id === before?.public_id);
  if (paid && isAtOtherTable(paid)) void stayWithParty(paid.table_code!);
}

/** A party has moved and paid: what its guests order next goes to where they sit now, with all that is in their cart. */
async function stayWithParty(table: string): Promise<void> {
  sitDownAt(table);
  // Nothing is ordered from the menu of the other table.
  state.catalogStale = true;
  await init();
  followBill();
}

/** The guest chose a bill that more items shall go to. */
export function addToExistingOrder(row: CustomerOrderRow): void {
  if (!row.can_add_items) return;
  if (isAtOtherTable(row) && !state.cart.length) {
    openTableOf(row);
    return;
  }
  Object.assign(state, { addToOrder: row, orderChannel: row.channel });
  renderAddingToOrder();
  productRows();
  showCustomerTab('order');
  scrollToTop(banner());
}

function isAtOtherTable({ channel, table_code }: CustomerOrderRow): boolean {
  return channel === 'dine_in' && !!table_code && table_code !== visit.tableCode;
}

function openTableOf({ table_code, public_id }: CustomerOrderRow): void {
  const query = new URLSearchParams({ table: table_code!, add_to_order: public_id });
  location.assign(`/menu/${encodeURIComponent(visit.storePublicId)}?${query}`);
}

const banner = () => document.getElementById('customer-add-to-order')!;

/** Says above the dishes which bill they go to, or why none can be ordered. */
export function renderAddingToOrder(): void {
  const order = state.addToOrder ?? state.unpaidOrder;
  banner().hidden = !order;
  if (!order) return;
  const title = state.addToOrder
    ? 'Adding to existing order'
    : 'You have an unpaid order. Please return to its QR code or speak to the cashier.';
  draw(
    banner(),
    html`<p>${title}</p>
      <p data-no-translate><b>${order.order_number}</b>${order.table_name && ` · ${order.table_name}`}</p>
      <p class="quiet">Pay this bill before starting a new order.</p>
      <button type="button" class="button" data-customer-tab="orders">View my orders</button>`,
  );
}

/** Tells in the open dialog what the cashier has decided about its request. */
export function updateApprovalNotice(rows: readonly CustomerOrderRow[]): void {
  const notice = document.querySelector<HTMLElement>('#guest-modal [data-approval]');
  const row = rows.find(({ request_public_id }) => request_public_id === notice?.dataset['approval']);
  if (!notice || !row || row.status === 'pending_approval') return;
  const isOrder = !!row.order_number;
  // The cashier may have accepted it before the kitchen ran out.
  const isApproved = isOrder && row.status !== 'cancelled';
  const outcome = isApproved ? 'Order approved.' : isOrder ? 'Order cancelled.' : 'Order rejected.';
  const dialog = notice.closest('[role="dialog"]')!;
  dialog.querySelector('h2')!.textContent = outcome;
  dialog.querySelector('.order-outcome')!.classList.toggle('waiting', !isApproved);
  draw(dialog.querySelector('.outcome-mark')!, icon(isApproved ? CircleCheck : CircleX));
  // Who sees the dialog reads it in the heading.
  const number = isOrder && html`<span class="unseen"> · </span><b data-no-translate>${row.order_number}</b>`;
  draw(notice, html`<span class="unseen">${outcome}</span>${raw(number)}`);
  const progress = isApproved ? (globalThis.NalvoCustomerOrders?.progress(row) ?? '') : '';
  dialog.querySelector('[data-approval-explanation]')!.textContent = isOrder
    ? progress
    : 'This request was not placed. Please speak to the cashier.';
  dialog.querySelector<HTMLElement>('[data-approval-refresh]')!.hidden = true;
}
