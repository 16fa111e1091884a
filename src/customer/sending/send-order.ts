import type { Channel } from '../../shared/records';
import { tellApproval } from '../additions/follow-orders';
import { renderAddingToOrder } from '../additions/order-additions';
import { refreshAvailability, showClosedOrder } from '../availability/ordering-availability';
import { updateCart } from '../cart/guest-cart';
import { productRows } from '../catalog/product-grid';
import { tr } from '../frame/language';
import { dialogClosed, isDialogOpen } from '../frame/menu-dialog';
import { refreshMenu, refreshMenuSession } from '../frame/menu-reading';
import type { RequestFailure } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { tellFailure, toast } from '../frame/notices';
import { visit } from '../frame/visit';
import { rememberReviewOrder } from '../parts';
import { checkoutField, checkoutForm, checkoutTotal } from '../tray/checkout-total';
import { confirmMenu, reviewCart } from '../tray/checkout-tray';
import { isSending, showSending } from '../tray/send-button';
import { showApproval, showPlacedOrder } from './order-outcome';
import { orderedLine, withoutSent } from './sent-lines';
import { customerSubmissionTransport, type PlacedOrder, postOrder } from './submission';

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
  let body: ReturnType<typeof orderBody>;
  try {
    body = orderBody(form);
  } catch (failure) {
    tellFailure(failure);
    return;
  }
  const channel = checkoutField('channel')!.value as Channel;
  showSending('Sending…');
  try {
    const retrying = () => showSending('Reconnecting…');
    const order = await customerSubmissionTransport().send(body, postOrder, retrying);
    takeOut(body.lines);
    showSending(null);
    await showOutcome(order);
  } catch (failure) {
    showSending(null);
    await explain(failure as Partial<RequestFailure>, channel);
  }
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
function orderBody(form: HTMLFormElement) {
  const fields: Record<string, string> = Object.fromEntries(
    [...new FormData(form)].map(([name, value]) => [name, String(value)]),
  );
  return {
    ...fields,
    ...(fields['channel'] === 'delivery' && deliveryPart(form, fields)),
    target_order_public_id: state.addToOrder?.public_id ?? null,
    table_code: visit.tableCode,
    guest_qr_token: visit.guestQrToken,
    lines: state.cart.map(orderedLine),
  };
}

/** What is added to a delivery goes where that goes. */
function deliveryPart(form: HTMLFormElement, fields: Record<string, string>): object {
  const { guest_name, customer_phone, province, city, delivery_payment: method } = fields;
  const card = method === 'member_card' ? Number(fields['member_card_account_id']) : null;
  const payment = { method, max_total: checkoutTotal(), member_card_account_id: card };
  if (state.addToOrder) return { payment };
  const destination = globalThis.NalvoCustomerDeliveryLocation!.collect(form);
  return {
    delivery: { customer_name: guest_name, customer_phone, province, city, ...destination },
    payment,
  };
}

/** The order stands: nothing of it may be sent again. */
function takeOut(lines: ReturnType<typeof orderedLine>[]): void {
  // The list of orders may know the bill already, and then says nothing new about it.
  const addToOrder = state.unpaidOrder?.can_add_items ? state.unpaidOrder : null;
  Object.assign(state, { deliveryLocationDraft: null, checkoutDraft: null, tipPercent: 0, addToOrder });
  state.cart = withoutSent(state.cart, lines);
  renderAddingToOrder();
  productRows();
  updateCart();
}

async function showOutcome(order: PlacedOrder): Promise<void> {
  // A member's balance and points have changed.
  if (state.member) refreshMenu().catch(() => {});
  void globalThis.NalvoCustomerOrders?.refresh();
  await otherDialogClosed();
  if (order.status === 'pending_approval') {
    showApproval(order);
    tellApproval();
    return;
  }
  rememberReviewOrder(order);
  showPlacedOrder(order);
}

async function explain({ status, code, message }: Partial<RequestFailure>, channel: Channel): Promise<void> {
  if (code && CLOSED.includes(code)) {
    await refreshAvailability().catch(() => {});
    await otherDialogClosed();
    showClosedOrder(channel);
  } else if (!status) {
    const hint = 'The outlet cannot be reached. Press again to go on sending: your order is placed only once.';
    toast(tr(hint), 'error');
  } else {
    toast(tr(message ?? ''), 'error');
    // The menu or the guest's bill is no longer what the tray shows.
    await refreshMenuSession().catch(() => {});
    if (checkoutForm()) await reviewCart();
  }
}

/** Somebody who chooses the next dish meanwhile is not interrupted. */
async function otherDialogClosed(): Promise<void> {
  if (isDialogOpen() && !checkoutForm()) await dialogClosed();
}
