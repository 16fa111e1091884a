import type { CustomerOrderRow } from '../../shared/records';
import { latestOrders } from '../additions/follow-orders';
import { isUnpaid } from '../additions/order-additions';
import { tr } from '../frame/language';
import { closeModal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { checkoutForm } from '../tray/checkout-total';
import { reviewCart } from '../tray/checkout-tray';
import { isSending, showSending } from '../tray/send-button';
import { showOutcome, takeOut } from './accepted-order';
import type { OrderBody } from './send-order';
import { holdsAll, withoutSent } from './sent-lines';
import { customerSubmissionTransport, postOrder, type UnitsByOrder, unitsOf } from './submission';

/** The cart is the one that was sent; a page that was loaded again begins with another. */
let hasSent = false;

export function noteSent(): void {
  hasSent = true;
}

/** The order that the guest's list has got since an unanswered one was first sent. */
function arrivedOrder(at: number, before: UnitsByOrder): CustomerOrderRow | undefined {
  const isNew = (row: CustomerOrderRow) =>
    before ? unitsOf(row.items) > (before[row.public_id] ?? 0) : row.create_time >= at;
  return latestOrders()?.find(isNew);
}

/**
 * An order whose reply was lost, but which is on the guest's list: sent once more under its id, it brings that reply.
 * False when the cart has nothing to do with it.
 */
export async function settleArrived(): Promise<boolean> {
  const transport = customerSubmissionTransport();
  const lost = transport.unanswered();
  const arrived = lost && arrivedOrder(lost.at, lost.before as UnitsByOrder);
  if (!lost || !arrived) return false;
  const { submission_id, ...body } = lost.payload as OrderBody & { submission_id: string };
  const order = await transport.send(body, postOrder, () => showSending('Reconnecting…'));
  const isGoingOn = isUnpaid(arrived) || arrived.status === 'pending_approval';
  const isInCart = unitsOf(withoutSent(state.cart, body.lines)) < unitsOf(state.cart);
  if (!hasSent && !(isGoingOn && isInCart)) return false;
  takeOut(body.lines);
  showSending(null);
  if (isGoingOn || !arrived.order_number) {
    await showOutcome(order);
    return true;
  }
  // It is paid: nobody needs its number any more.
  toast(`${tr('Order received')} · ${arrived.order_number}`);
  if (checkoutForm()) await (state.cart.length ? reviewCart() : closeModal());
  return true;
}

/** As soon as the list has it. */
export async function settleInPassing(): Promise<void> {
  if (isSending() || !customerSubmissionTransport().unanswered()) return;
  showSending('Sending…');
  // What fails now is asked again with the next list, or when the guest sends something.
  await settleArrived().catch(() => {});
  showSending(null);
}

/** The order as it was first sent, while the guest still wants all of it; what they have chosen since comes after it. */
export function asFirstSent(body: OrderBody): OrderBody {
  const lost = customerSubmissionTransport().unanswered();
  if (!lost) return body;
  const { submission_id, ...first } = lost.payload as OrderBody & { submission_id: string };
  return wishesOf(first) === wishesOf(body) && holdsAll(body.lines, first.lines) ? first : body;
}

/** What the guest typed and chose beside the dishes. Bills and coupons come and go by themselves. */
function wishesOf({ lines, target_order_public_id, coupon_code, ...wishes }: OrderBody): string {
  return JSON.stringify(wishes);
}
