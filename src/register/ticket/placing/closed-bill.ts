import { isOpenBill } from '../../../shared/bills';
import { tablesOf } from '../../../shared/order-tables';
import type { Order } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { namedToast } from '../../../shell/dialogs/notices';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { lookUpBill } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { trAbout } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { readOpenOrders } from '../../workspace/messages/message-alerts';
import { refreshCart } from '../panel/refresh-cart';
import { addTicketTo, endBill } from '../ticket-in-hand';
import { isPlacing } from '../ticket-state';

/** When the bill that the ticket adds to was closed first, its items stay, and go out with the next press. False for any other failure. */
export async function outlivesBill(failure: unknown): Promise<boolean> {
  const { editingOrderId } = state;
  if (!isRefusal(failure) || !editingOrderId || state.offlineMode.active) return false;
  const bill = await lookUpBill(editingOrderId);
  if (!bill || isOpenBill(bill)) return false;
  await leaveClosedBill({ id: editingOrderId });
  return true;
}

/** Somebody has closed a bill elsewhere. What was typed for it goes on with the one that it was merged into, if any. */
export async function followClosedBill(bill: Pick<Order, 'id'>): Promise<void> {
  // While its items are on their way, the answer to them tells.
  if (!sameId(state.editingOrderId, bill.id) || !isPlacing()) await leaveClosedBill(bill);
}

async function leaveClosedBill(bill: Pick<Order, 'id'>): Promise<void> {
  const { editingOrderId, cart } = state;
  const sameOwner = noteOwner();
  const adds = cart.length > 0 && sameId(editingOrderId, bill.id);
  const next = adds ? await billAfterMerge(bill.id).catch(() => undefined) : undefined;
  if (adds && (!sameOwner() || state.cart !== cart || state.editingOrderId !== editingOrderId)) return;
  if (next) {
    delete state.cartMeta.localPlacement;
    addTicketTo(next);
    const place = [next.order_number, next.table_names?.join(' + ')].filter(Boolean).join(' · ');
    namedToast(trAbout(place, 'The bill was merged into {x}. Press Order to add your items there.'), 'notice');
  } else endBill(bill);
  if (adds) refreshCart();
}

/** A merged bill has its guests' tables as well. One that was opened later belongs to the next guests. */
export async function billAfterMerge(closedId: number): Promise<Order | undefined> {
  // A register's own database hears of the two bills one after the other.
  await offline.catchUpLocalRegister();
  const read = async (id: number) => (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`)).data;
  const [closed, orders] = await Promise.all([
    read(closedId),
    readOpenOrders(state.storeId!, null, { backgroundRead: false }),
  ]);
  const tables = tablesOf(closed);
  if (closed.status !== 'cancelled' || !closed.closed_time) return undefined;
  const found = orders.find(order => {
    const own = tablesOf(order);
    const isOpen = isOpenBill(order) && order.create_time < closed.closed_time!;
    return isOpen && own.length > tables.length && tables.length > 0 && tables.every(id => own.includes(id));
  });
  // The list may have it in short form only.
  return found && read(found.id);
}
