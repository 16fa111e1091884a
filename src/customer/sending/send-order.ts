import { idr } from '../../shared/money/rupiah';
import type { Channel } from '../../shared/records';
import type { GuestOrder, PlacedOrder, TypedOrder } from '../../shared/requests/service/guests';
import { refreshAvailability, showClosedOrder } from '../availability/ordering-availability';
import { repriceCart } from '../cart/guest-cart';
import { cartOffers, channelPromotions } from '../catalog/promotion-shelf';
import { tr } from '../frame/language';
import { closeModal, isDialogOpen } from '../frame/menu-dialog';
import { isMenuOld, refreshMenu, refreshMenuSession } from '../frame/menu-reading';
import type { RequestFailure } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { clearNotices, tellFailure, toast } from '../frame/notices';
import { lostPlace, onlineOrderChannel } from '../frame/order-channels';
import { visit } from '../frame/visit';
import { checkoutField, checkoutForm, checkoutTotal, shownTotal } from '../tray/checkout-total';
import { confirmMenu, reviewCart } from '../tray/checkout-tray';
import { isSending, showSending } from '../tray/send-button';
import { otherDialogClosed, showOutcome, takeOut } from './accepted-order';
import { noteSent, sendAfterLost } from './lost-reply';
import { orderedLine } from './sent-lines';
import { customerSubmissionTransport, postOrder } from './submission';

const CLOSED = ['TAKEAWAY_CLOSED', 'OUTLET_CLOSED', 'DELIVERY_CLOSED', 'DELIVERY_INACTIVE'];

/** Sends what is in the tray. */
export async function sendOrder(): Promise<void> {
  if (isSending()) return;
  if (state.catalogStale) {
    if (await confirmMenu()) await reviewCart();
    return;
  }
  const form = checkoutForm();
  if (!form || !isComplete(form)) return;
  let body: GuestOrder;
  try {
    body = orderBody(form);
  } catch (failure) {
    tellFailure(failure);
    return;
  }
  const channel = checkoutField('channel')!.value as Channel;
  if (await hasNewTotal(form)) return;
  showSending('Sending…');
  try {
    const order = await send(body);
    showSending(null);
    if (order) await showOutcome(order);
  } catch (failure) {
    await explain(failure as Partial<RequestFailure>, channel);
  }
}

async function send(body: GuestOrder): Promise<PlacedOrder | undefined> {
  const transport = customerSubmissionTransport();
  if (transport.unanswered()) return sendAfterLost(body);
  noteSent();
  const order = await transport.send(body, postOrder, () => showSending('Reconnecting…'));
  takeOut(body.lines);
  return order;
}

/** A tray can have been open for long: what it costs now is told before it is sent. */
async function hasNewTotal(form: HTMLFormElement): Promise<boolean> {
  const [shown, offers] = [shownTotal(), cartOffers()];
  // Meanwhile the guest may close it and go on choosing: the order is what they have sent.
  const cart = state.cart.map(line => ({ ...line }));
  if (isMenuOld()) {
    showSending('Sending…');
    // Without a network, sending itself tells so.
    await refreshMenu().catch(() => {});
    showSending(null);
    repriceCart(cart);
  }
  if (tellLostPlace()) return true;
  const running = channelPromotions();
  const hasEnded = offers.some(({ name }) => !running.some(promotion => promotion.name === name));
  if (idr(checkoutTotal(cart, form)) === idr(shown) && !hasEnded) return false;
  if (checkoutForm() || !isDialogOpen()) await reviewCart();
  // The total is without offers: the cashier's bill has them.
  const news = hasEnded
    ? 'An offer has ended. Check your order, then press again.'
    : 'Prices have changed. Check the total, then press again.';
  toast(tr(news), 'info');
  return true;
}

/** Blanks that nobody sees are no name. */
const UNSEEN = /[\s\u200B-\u200D\u2060\uFEFF]/g;
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const CONTROL = /[\u0000-\u001F\u007F]/;

function isComplete(form: HTMLFormElement): boolean {
  const field = checkoutField('guest_name')!;
  const name = field.value.trim();
  field.value = name;
  const isBlank = !name.replace(UNSEEN, '');
  const isOdd = name.length > 80 || CONTROL.test(name);
  const fault = isBlank
    ? 'Please enter your name before placing the order.'
    : isOdd && 'Enter a valid guest name (maximum 80 characters).';
  field.setCustomValidity(fault ? tr(fault) : '');
  return form.reportValidity();
}

/** The order as the service takes it. The order of its fields counts: equal orders have to read the same. */
function orderBody(form: HTMLFormElement): GuestOrder {
  const fields = Object.fromEntries(
    [...new FormData(form)].map(([name, value]) => [name, String(value)]),
  ) as unknown as TypedOrder;
  return {
    ...fields,
    ...(fields.channel === 'delivery' && deliveryPart(form, fields)),
    target_order_public_id: state.addToOrder?.public_id ?? null,
    table_code: visit.tableCode,
    guest_qr_token: visit.guestQrToken,
    lines: state.cart.map(orderedLine),
  };
}

/** What is added to a delivery goes where that goes. */
function deliveryPart(form: HTMLFormElement, fields: TypedOrder): Pick<GuestOrder, 'delivery' | 'payment'> {
  const { guest_name, customer_phone, province, city, delivery_payment: method } = fields;
  const card = method === 'member_card' ? Number(fields.member_card_account_id) : null;
  const payment = { method: method!, max_total: checkoutTotal(), member_card_account_id: card };
  if (state.addToOrder) return { payment };
  const destination = globalThis.NalvoCustomerDeliveryLocation!.collect(form);
  return {
    delivery: { customer_name: guest_name, customer_phone, province, city, ...destination },
    payment,
  };
}

async function explain({ status, code, message }: Partial<RequestFailure>, channel: Channel): Promise<void> {
  // At a table, only the office can have switched it off.
  const isClosed = !!code && CLOSED.includes(code) && channel !== 'dine_in';
  // Until it can be told, nobody shall press once more.
  if (isClosed) await refreshAvailability().catch(() => {});
  showSending(null);
  if (isClosed) {
    await otherDialogClosed();
    showClosedOrder(channel);
  } else if (!status) {
    const hint = 'The outlet cannot be reached. Press again to go on sending: your order is placed only once.';
    toast(tr(hint), 'error');
  } else {
    toast(tr(message ?? ''), 'error');
    // The menu or the guest's bill is no longer what the tray shows.
    await refreshMenuSession().catch(() => {});
    if (!tellLostPlace() && checkoutForm()) await reviewCart();
  }
}

/** The guest's code has ended while the tray was open. What they do now is theirs to choose; the cart stays. */
function tellLostPlace(): boolean {
  const lost = lostPlace();
  if (!lost || onlineOrderChannel()) return false;
  if (checkoutForm()) closeModal();
  clearNotices();
  toast(tr(lost), 'error');
  return true;
}
