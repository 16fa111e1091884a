/*
 * Splits a placed order into two bills and takes the cashier straight to paying the new one. The
 * current ticket is saved first, then the order is taken from state or fetched, and the split
 * dialog opens with the register's tables, channels and orders. When the dialog reports
 * completion, the separated bill becomes the order in hand in the shared state, the register is
 * redrawn, and payment opens for it.
 */
import type { Order, SplitBills } from '../../shared/records';
import { closeModal } from '../../shell/dialogs';
import { tr } from '../../shell/language';
import { noteOwner } from '../../shell/late-replies';
import { idr, number } from '../../shell/money-text';
import { toast } from '../../shell/notices';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request';
import { emptyCartMeta, state } from '../../shell/state';
import { checkout, offline, orders, registerCatalog, ticket } from '../../subsystems';

/** Moves a part of a placed bill to a bill of its own, and goes on to its payment. */
export async function openPlacedOrderSplit(orderId: number): Promise<void> {
  // Nothing is opened unless the ticket in hand could be saved, because paySeparated later resets
  // it.
  if (!ticket.saveCurrentTicketDraft()) return;
  const sameOwner = noteOwner();
  try {
    const order = await currentBill(orderId);
    // The order may arrive after the owner or the outlet has changed; it is then dropped without a
    // message.
    if (sameOwner() && Number(order.store_id) === Number(state.storeId)) openSplit(order);
  } catch (failure) {
    if (sameOwner()) toast((failure as Error).message, 'error');
  }
}

async function currentBill(id: number): Promise<Order> {
  const known = state.cashierTableOrder;
  // The copy in state is used only while local-first is off; with it on, the order is fetched even
  // when it is already known.
  if (Number(known?.id) === Number(id) && !offline.localFirstEnabled()) return known!;
  const { data: order } = await api<{ data: Order }>(`/api/orders/${id}`);
  const isBill = (other: Order | null) => Number(other?.id) === Number(id);
  // The fetched order replaces each copy held in state, so the list, the order in hand and the
  // table's order don't disagree.
  if (state.posData) state.posData.orders = state.posData.orders.map(row => (isBill(row) ? order : row));
  if (isBill(state.order)) state.order = order;
  if (isBill(known)) state.cashierTableOrder = order;
  return order;
}

function openSplit(order: Order): void {
  const { tables = [], tableGroups: floors = [], salesTypes: channels = [], orders = [] } = state.posData ?? {};
  globalThis.NalvoCheckoutSplit?.open({
    ...{ order, tr, idr, number, api, toast, floors, channels, orders },
    tables: tables.filter(({ active }) => active),
    canSplit: can('orders', 'update'),
    onComplete: bills => void paySeparated(bills),
  });
}

async function paySeparated({ separated }: SplitBills): Promise<void> {
  closeModal();
  // The reset has to come before the assignments below, which put the separated bill in the old
  // ticket's place.
  ticket.resetCurrentTicket();
  const { channel, sales_type_id, table_id, member_id, guest_count, order_number } = separated;
  Object.assign(state, { order: separated, cashierTableOrder: separated });
  // Starts from empty values, so nothing of the earlier ticket carries over; a bill without a
  // guest count gets 1.
  state.cartMeta = {
    ...emptyCartMeta(),
    channel: channel || 'dine_in',
    sales_type_id: sales_type_id ?? null,
    table_id: String(table_id ?? ''),
    member_id: String(member_id ?? ''),
    guest_count: guest_count || 1,
  };
  orders.invalidatePosTransactionData();
  toast(`${tr('Separate bill')} ${order_number} ${tr('created.')}`);
  try {
    await registerCatalog.renderPOS(true);
  } catch (failure) {
    // A failed redraw is only reported: the bill exists by now, and its payment still opens below.
    toast((failure as Error).message, 'error');
  }
  await checkout.openPayment(separated);
}
