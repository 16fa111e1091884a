import { tablesOf } from '../../../shared/order-tables';
import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { namedToast } from '../../../shell/dialogs/notices';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { trAbout } from '../../../shell/texts/language';
import { refreshCart } from '../panel/refresh-cart';
import { addTicketTo } from '../ticket-in-hand';

/**
 * When somebody has merged the bill that the ticket adds to into another one, the ticket goes on with that, and goes out
 * with the next press. False for any other failure.
 */
export async function followsMerge(failure: unknown): Promise<boolean> {
  const { code } = failure as { code?: string };
  const { editingOrderId, cart } = state;
  if (code !== 'ORDER_CLOSED' || !editingOrderId || state.offlineMode.active) return false;
  const sameOwner = noteOwner();
  const bill = await billAfterMerge(editingOrderId).catch(() => undefined);
  if (!bill || !sameOwner() || state.cart !== cart || state.editingOrderId !== editingOrderId) return false;
  delete state.cartMeta.localPlacement;
  addTicketTo(bill);
  refreshCart();
  const place = [bill.order_number, bill.table_names?.join(' + ')].filter(Boolean).join(' · ');
  namedToast(trAbout(place, 'The bill was merged into {x}. Press Order again to add your items there.'), 'notice');
  return true;
}

/** A merged bill has its guests' tables as well. One that was opened later belongs to the next guests. */
async function billAfterMerge(closedId: number): Promise<Order | undefined> {
  const read = async <Request extends 'GET /api/orders' | 'GET /api/orders/{id}'>(url: string) =>
    (await api<ReplyTo<Request>>(url)).data as ReplyTo<Request>['data'];
  const [closed, orders] = await Promise.all([
    read<'GET /api/orders/{id}'>(`/api/orders/${closedId}`),
    read<'GET /api/orders'>(`/api/orders?store_id=${state.storeId}`),
  ]);
  const tables = tablesOf(closed);
  if (closed.status !== 'cancelled' || !closed.closed_time) return undefined;
  const found = orders.find(order => {
    const own = tablesOf(order);
    const isOpen = !order.closed_time && order.create_time < closed.closed_time!;
    return isOpen && own.length > tables.length && tables.length > 0 && tables.every(id => own.includes(id));
  });
  // The list may have it in short form only.
  return found && read<'GET /api/orders/{id}'>(`/api/orders/${found.id}`);
}
