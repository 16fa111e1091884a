import type { CustomerOrderRow } from '../../shared/records';
import type { GuestOrder, PlacedOrder } from '../../shared/requests/service/guests';
import { latestOrders } from '../additions/follow-orders';
import { isUnpaid } from '../additions/order-additions';
import { tr } from '../frame/language';
import { closeModal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { checkoutForm } from '../tray/checkout-total';
import { reviewCart } from '../tray/checkout-tray';
import { showSending } from '../tray/send-button';
import { takeOut } from './accepted-order';
import { holdsAll, withoutSent } from './sent-lines';
import { customerSubmissionTransport, postOrder, unitsOf } from './submission';

/** The cart is the one that was sent; a page that was loaded again begins with another. */
let hasSent = false;

export function noteSent(): void {
  hasSent = true;
}

const retrying = () => showSending('Reconnecting…');

/**
 * Sends what the guest wants after an order without an answer, under the id of that one: so the service makes only one
 * of them. The guest's list tells which, and what they have besides is not sent with it. Resolves to nothing when the
 * lost order had arrived and its guest has been told.
 */
export async function sendAfterLost(body: GuestOrder): Promise<PlacedOrder | undefined> {
  const transport = customerSubmissionTransport();
  const { at, payload } = transport.unanswered()!;
  const { submission_id, ...lost } = payload as GuestOrder & { submission_id: string };
  const readOrders = async () => globalThis.NalvoCustomerOrders?.confirm();
  await transport.persist(readOrders, retrying);
  const before = latestOrders();
  // The guest may have another bill now.
  const current = () => ({ ...body, target_order_public_id: state.addToOrder?.public_id ?? null });
  const wanted = asFirstSent(current(), lost);
  const isSameCart = hasSent;
  noteSent();
  const order = await transport.send(wanted, postOrder, retrying);
  const isRead = await transport.persist(readOrders, retrying).then(
    () => true,
    () => false,
  );
  const hasGrown = unitsIn(latestOrders(), order) > unitsIn(before, order);
  // A list may not have the newest order yet, and has the oldest no more: then its time tells.
  const isListed = !!(rowOf(before, order) ?? rowOf(latestOrders(), order));
  const isMadeNow = order.create_time - at > Date.now() - order.create_time;
  const isNew = !before || (isRead ? hasGrown || (!isListed && isMadeNow) : !rowOf(before, order));
  if (isNew) {
    takeOut(wanted.lines);
    return order;
  }
  const arrived = rowOf(latestOrders(), order);
  const isGoingOn = !!arrived && (isUnpaid(arrived) || arrived.status === 'pending_approval');
  // What was chosen with the order on the list is one more, however alike it is.
  const repeated = state.cart.filter(({ knownOrders }) => !hasShown(knownOrders, order, before));
  const isRepeated = unitsOf(withoutSent(repeated, lost.lines)) < unitsOf(repeated);
  if (!isRepeated || !(isSameCart || isGoingOn)) {
    const next = await transport.send(current(), postOrder, retrying);
    takeOut(body.lines);
    return next;
  }
  takeOut(lost.lines, repeated);
  if (isGoingOn || !order.order_number) return order;
  // It is paid: nobody needs its number any more.
  showSending(null);
  toast(`${tr('Order received')} · ${order.order_number}`);
  if (checkoutForm()) await (state.cart.length ? reviewCart() : closeModal());
  return undefined;
}

type Rows = readonly CustomerOrderRow[] | null;

/** Whether a list told of that order: by its request, or by as many items on its bill as there are now. */
function hasShown(rows: Rows = null, order: PlacedOrder, now: Rows): boolean {
  const isRequest = order.status === 'pending_approval';
  return !!rowOf(rows, order) && (isRequest || unitsIn(rows, order) >= unitsIn(now, order));
}

function rowOf(rows: Rows, { public_id }: PlacedOrder): CustomerOrderRow | undefined {
  return rows?.find(row => row.public_id === public_id || row.request_public_id === public_id);
}

function unitsIn(rows: Rows, order: PlacedOrder): number {
  return unitsOf(rowOf(rows, order)?.items);
}

/** The order as it was first sent, while the guest still wants all of it; what they have chosen since comes after it. */
function asFirstSent(body: GuestOrder, first: GuestOrder): GuestOrder {
  const isStillWanted = wishesOf(first) === wishesOf(body) && holdsAll(body.lines, first.lines);
  return isStillWanted ? { ...first, target_order_public_id: body.target_order_public_id } : body;
}

/** What the guest typed and chose beside the dishes. Bills and coupons come and go by themselves. */
function wishesOf({ lines, target_order_public_id, coupon_code, ...wishes }: GuestOrder): string {
  return JSON.stringify(wishes);
}
