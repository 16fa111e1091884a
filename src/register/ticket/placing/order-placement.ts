import { sameDishes } from '../../../shared/added-dishes';
import type { LocalPlacement, OfflineModeStatus, Order, OrderPayload } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { LONGEST_ANSWER_MS } from '../../../shared/requests/time-limit';
import { sameId } from '../../../shared/row-by-id';
import { ask } from '../../../shared/screen/layer';
import { endUnsentToasts, toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { sendBillChange, sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { posGiftProtectionMessage } from '../../catalog/product-editor/line-flags';
import { reserveKitchenPrintWindow } from '../../deeds/kitchen-print-routes';
import { refreshCashierDockAction } from '../../frame/register-dock';
import { billHeadSaved } from '../bill-head';
import { posSelectedMenuUnavailable } from '../channel/selected-menu';
import { salesTypeRows } from '../channel/ticket-sales-type';
import {
  discardCurrentTicketDraft,
  endPlacement,
  keepTicketWhileSent,
  prepareTicketDraftPlacement,
} from '../drafts/ticket-draft';
import { syncCartMeta } from '../panel/ticket-header-fields';
import { cartLineIsNonDiscounted } from '../prices/client-ticket-totals';
import { asksToApproveAgain } from './approve-again';
import { addedTo, newBillOf, whatBecameOf, whileUnheard } from './arrived-orders';
import { asksToChooseAgain } from './choose-again';
import { outlivesBill } from './closed-bill';
import { deviceRefusal, soldOutRefusal } from './device-refusal';
import { continueOn } from './earlier-form';
import { finishPlacement, type PlacementOptions } from './finish-placement';
import { endLeft, type LeftTicket, leaveWhileSent } from './left-tickets';
import { queueOfflineTicket } from './offline-placement';
import { cartOrderPayload } from './order-payload';
import { orderBody, placementIdentity } from './placement-identity';

const OTHER_EMPLOYEE =
  'Connection lost, but this employee does not match the saved offline register. Reconnect before placing the order.';

const PRESS_AGAIN = 'No answer came. Press Order again: it is placed only once.';

/** Places the ticket, or adds it to the placed bill that it is for. One at a time. */
export async function submitOrder({
  hold = false,
  checkout = false,
}: Partial<Pick<PlacementOptions, 'hold' | 'checkout'>> = {}): Promise<void> {
  if (state.submittingOrder || !state.cart.length || !can('orders', 'create')) return;
  if (checkout && !can('payments', 'create')) return;
  const refusal = whyNotPlaced();
  if (refusal) {
    toast(refusal, 'error');
    return;
  }
  if (asksToChooseAgain()) return;
  const payload = cartOrderPayload();
  const kitchenWindow = reserveKitchenPrintWindow();
  state.submittingOrder = true;
  endUnsentToasts();
  refreshCashierDockAction();
  const sent: SentTicket = {};
  try {
    await submitTicketPayload(payload, { hold, checkout, kitchenWindow, inView: noteScreen() }, sent);
  } finally {
    if (!sent.left) {
      state.submittingOrder = false;
      refreshCashierDockAction();
    }
  }
}

/** A ticket on its way. */
interface SentTicket {
  /** Its cashier has gone on to the next guest. */
  left?: LeftTicket | undefined;
}

/** What keeps the ticket from being placed now; nothing when it may be. */
function whyNotPlaced(): string | undefined {
  if (posSelectedMenuUnavailable())
    return tr(
      'This multi-menu is currently unavailable. Return to order setup to choose another menu, or wait for its configured hours.',
    );
  if (state.cartMeta.hold_all_items) return tr('Ticket is paused. Tap Resume or Edit → Cancel hold first.');
  syncCartMeta();
  const gift = state.cart.find(line => line.is_gift && cartLineIsNonDiscounted(line));
  if (gift) return `${gift.name}: ${posGiftProtectionMessage()}`;
  if (!state.editingOrderId && state.posData && !hasSalesType())
    return tr('Configure an active Sales Type in back office before placing this order.');
  const { channel, delivery } = state.cartMeta;
  if (channel === 'delivery' && !(delivery.customer_name.trim() && delivery.address.trim()))
    return tr('Recipient name and delivery address are required.');
  return undefined;
}

function hasSalesType(): boolean {
  return salesTypeRows(state.posData!).some(({ id }) => sameId(id, state.cartMeta.sales_type_id));
}

/** Never fails: the cashier hears what went wrong, and the ticket stays as it was. */
async function submitTicketPayload(payload: OrderPayload, options: PlacementOptions, sent: SentTicket): Promise<void> {
  const hadDraft = !!state.cartDraftId;
  const appended = () => !!(sent.left ? sent.left.editingOrderId : state.editingOrderId);
  try {
    const order = await sendTicket(payload, options, sent);
    if (!order) return;
    orders.notePlacedHere(order.id);
    await finishPlacement(order, { ...options, appended: appended(), left: sent.left });
  } catch (failure) {
    options.kitchenWindow?.close();
    if (sent.left) return toast(`${sent.left.place}: ${(failure as Error).message}`, 'error');
    if (!hadDraft) discardCurrentTicketDraft();
    if (!asksToApproveAgain(failure) && !(await outlivesBill(failure))) toast((failure as Error).message, 'error');
  } finally {
    endPlacement(sent.left?.draft.id);
    if (sent.left) endLeft(sent.left);
  }
}

/** Sends the ticket to the service, and answers its order; nothing when the device has taken the ticket instead. */
async function sendTicket(
  payload: OrderPayload,
  options: PlacementOptions,
  sent: SentTicket,
): Promise<Order | undefined> {
  const billId = state.editingOrderId;
  prepareTicketDraftPlacement();
  const { localPlacement: before } = state.cartMeta;
  const form: OrderPayload | undefined = before?.sent && JSON.parse(before.key);
  const isPart = !!before?.isPart;
  const goOnWith = (placed: Order) =>
    continueOn(placed, form!, payload, isPart) ? sendTicket(cartOrderPayload(), options, sent) : placed;
  if (before?.sent && !isTakenOnce(before, payload)) {
    const placed = await whatBecameOf(before, isPart ? null : billId);
    if (placed) return goOnWith(placed);
    if (placed === undefined && !(await asksToOrderAgain())) {
      options.kitchenWindow?.close();
      return undefined;
    }
    // It goes out anew, and is looked for from now on. A tablet's own keeps the name by which it is taken once.
    if (!before.deviceId) delete state.cartMeta.localPlacement;
  }
  const identity = placementIdentity(payload);
  keepTicketWhileSent();
  // Before anything else that takes time: a change that has failed by then is no longer known.
  if (billId) await billHeadSaved(billId);
  const status = offline.offlineBridgeAvailable() ? await offline.refreshOfflineModeStatus(true) : null;
  if (offline.zazavevoRequired())
    await offline.prepareZazaVevoRequest('POST', billId ? `/api/orders/${billId}/lines` : '/api/orders');
  const goOn = () => leaveToNextGuest(sent);
  if (billId) return appendTicket(billId, identity, goOn);
  const order = await placeTicket(identity, status, options, goOn);
  // What had been on its way all the time may have come first: the service takes a name once.
  const isForm = ({ lines }: OrderPayload) => sameDishes(order!.lines, lines);
  return order && form && isForm(form) && !isForm(payload) ? goOnWith(order) : order;
}

/** Whoever gets it again knows that it is the same: the service an order of a tablet, and a register database any change. */
function isTakenOnce({ deviceId, key }: LocalPlacement, payload: OrderPayload): boolean {
  return (!!deviceId || offline.localFirstEnabled()) && key === JSON.stringify(payload);
}

function asksToOrderAgain(): Promise<boolean> {
  return ask({
    host: $('#modal-root')!,
    tr,
    title: tr('Order again?'),
    text: tr(
      'This order may have arrived, or is still on its way. Look under Orders first, so that nothing is made twice.',
    ),
    yes: tr('Order again'),
  });
}

const lookFirst = () =>
  tr('No answer came, so this order may have arrived. Look under Orders before you order again: your items stay here.');

/** Adds the ticket's lines to a placed bill, and answers the bill. Without the service the device keeps the change. */
async function appendTicket(billId: number, identity: LocalPlacement, takesLong: () => void): Promise<Order> {
  const { key: body, clientId: operationId } = identity;
  const onDevice = offline.localFirstEnabled() || state.offlineMode.active;
  const soldOut = offline.localFirstEnabled() && !identity.sent && soldOutRefusal(JSON.parse(body).lines);
  if (soldOut) throw soldOut;
  const arrived = async () => {
    const data = await addedTo(billId, identity);
    return data && { data };
  };
  const request = { method: 'POST', body, form: identity, operationId, arrived, lookFirst: lookFirst(), takesLong };
  const bill = await whileUnheard(identity, state.order?.lines ?? [], () =>
    sendBillChange<ReplyTo<'POST /api/orders/{id}/lines'>>({ id: billId }, `/api/orders/${billId}/lines`, request),
  );
  if (bill.offline_pending && !onDevice) offline.noteUnheardAddition(identity);
  return bill;
}

async function placeTicket(
  identity: LocalPlacement,
  status: OfflineModeStatus | null,
  options: PlacementOptions,
  takesLong: () => void,
): Promise<Order | undefined> {
  if (!identity.sent) stamp(identity, status);
  let latest = status;
  if (!state.offlineMode.active && !offline.localFirstEnabled()) {
    try {
      return await sendOrder(identity, identity.deviceId ? undefined : takesLong);
    } catch (failure) {
      if (!identity.deviceId || !offline.offlineNetworkFailure(failure)) throw failure;
      // The order may have arrived all the same: the device sends it again as the same one.
      if (!(await offline.activateOfflineMode(failure))) throw new Error(tr(OTHER_EMPLOYEE));
      latest = await offline.refreshOfflineModeStatus(true);
    }
  }
  stamp(identity, latest);
  await queueOfflineTicket(JSON.parse(orderBody(identity)), identity, latest, options);
  return undefined;
}

/**
 * Places a part of the ticket as an order of its own; that takes the service. Until it is through, the ticket counts as
 * being sent: the same lines must not go out with the rest.
 */
export async function placeSeparately(payload: OrderPayload): Promise<Order> {
  prepareTicketDraftPlacement();
  const hadDraft = !!state.cartDraftId;
  const { localPlacement: before } = state.cartMeta;
  state.submittingOrder = true;
  refreshCashierDockAction();
  try {
    const isSame = before?.key === JSON.stringify(payload);
    const billId = isSame || before?.isPart ? null : state.editingOrderId;
    const placed = before?.sent && !isTakenOnce(before, payload) ? await whatBecameOf(before, billId) : null;
    const isInAnother = !!placed && !isSame;
    if (isInAnother || (placed === undefined && !(await asksToOrderAgain()))) throw new Error(lookFirst());
    if (!isSame) delete state.cartMeta.localPlacement;
    const identity = placementIdentity(payload);
    identity.isPart = true;
    const status = offline.offlineBridgeAvailable() ? await offline.refreshOfflineModeStatus(true) : null;
    if (!identity.sent) stamp(identity, status);
    const order = placed || (await sendOrder(identity));
    delete state.cartMeta.localPlacement;
    return order;
  } finally {
    if (!hadDraft) discardCurrentTicketDraft();
    endPlacement();
    state.submittingOrder = false;
    refreshCashierDockAction();
  }
}

/** A device that may send the order later names itself in it. */
function stamp(identity: LocalPlacement, status: OfflineModeStatus | null): void {
  if (status && !deviceRefusal(status)) identity.deviceId ??= status.deviceId!;
}

function sendOrder(identity: LocalPlacement, takesLong?: () => void): Promise<Order> {
  const arrived = async () => {
    const data = await newBillOf(identity);
    return data && { data };
  };
  const waitsOnTablet = !!identity.deviceId && !offline.zazavevoRequired();
  const request = {
    method: 'POST',
    body: orderBody(identity),
    form: identity,
    noLiveWriteQueue: true,
    ...(waitsOnTablet
      ? // Sent again, it is the same order: nobody has to look.
        { timeoutMs: LONGEST_ANSWER_MS, lookFirst: tr(PRESS_AGAIN), takesLong: () => undefined }
      : { arrived, lookFirst: lookFirst(), ...(takesLong && { takesLong }) }),
  };
  return whileUnheard(identity, state.posData?.orders ?? [], () =>
    sendChange<ReplyTo<'POST /api/orders'>>('/api/orders', request),
  );
}

/** The answer takes long: the ticket waits for it among the unplaced ones, and the next guest can be served. */
function leaveToNextGuest(sent: SentTicket): void {
  sent.left = leaveWhileSent();
  if (!sent.left) return;
  state.submittingOrder = false;
  refreshCashierDockAction();
}
