import type { LocalPlacement, OfflineModeStatus, Order, OrderPayload } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { endUnsentToasts, toast } from '../../../shell/dialogs/notices';
import { noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { sendBillChange, sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { posGiftProtectionMessage } from '../../catalog/product-editor/line-flags';
import { refreshCashierDockAction } from '../../frame/register-dock';
import { reserveKitchenPrintWindow } from '../../kitchen/kitchen-print-routes';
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
import { asksToChooseAgain } from './choose-again';
import { outlivesBill } from './closed-bill';
import { deviceRefusal, soldOutRefusal } from './device-refusal';
import { continueOn, placedForm, tellMissingChanges } from './earlier-form';
import { finishPlacement, type PlacementOptions } from './finish-placement';
import { queueOfflineTicket } from './offline-placement';
import { cartOrderPayload } from './order-payload';
import { orderRequest, placementIdentity } from './placement-identity';

const OTHER_EMPLOYEE =
  'Connection lost, but this employee does not match the saved offline register. Reconnect before placing the order.';

/** Places the ticket, or adds it to the placed bill that it is for. One at a time. */
export async function submitOrder(hold = false, checkout = false): Promise<void> {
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
  try {
    await submitTicketPayload(payload, { hold, checkout, kitchenWindow, inView: noteScreen() });
  } finally {
    state.submittingOrder = false;
    refreshCashierDockAction();
  }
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
async function submitTicketPayload(payload: OrderPayload, options: PlacementOptions): Promise<void> {
  const hadDraft = !!state.cartDraftId;
  try {
    const order = await sendTicket(payload, options);
    if (!order) return;
    orders.notePlacedHere(order.id);
    await finishPlacement(order, { ...options, appended: !!state.editingOrderId });
  } catch (failure) {
    if (!hadDraft) discardCurrentTicketDraft();
    options.kitchenWindow?.close();
    if (!asksToApproveAgain(failure) && !(await outlivesBill(failure))) toast((failure as Error).message, 'error');
    tellMissingChanges();
  } finally {
    endPlacement();
  }
}

/** Sends the ticket to the service, and answers its order; nothing when the device has taken the ticket instead. */
async function sendTicket(payload: OrderPayload, options: PlacementOptions): Promise<Order | undefined> {
  const billId = state.editingOrderId;
  const url = billId ? `/api/orders/${billId}/lines` : '/api/orders';
  const identity = placementIdentity(payload);
  prepareTicketDraftPlacement();
  keepTicketWhileSent();
  const status = offline.offlineBridgeAvailable() ? await offline.refreshOfflineModeStatus(true) : null;
  if (offline.zazavevoRequired()) await offline.prepareZazaVevoRequest('POST', url);
  try {
    return await (billId ? appendTicket(billId, url, identity) : placeTicket(identity, status, options));
  } catch (failure) {
    const placed = await placedForm(url, identity, failure);
    return continueOn(placed, payload) ? sendTicket(cartOrderPayload(), options) : placed.order;
  }
}

/** Adds the ticket's lines to a placed bill, and answers the bill. Without the service the device keeps the change. */
async function appendTicket(billId: number, url: string, identity: LocalPlacement): Promise<Order> {
  const soldOut = offline.localFirstEnabled() && !identity.sent && soldOutRefusal(JSON.parse(identity.key).lines);
  if (soldOut) throw soldOut;
  const send = () =>
    sendBillChange<ReplyTo<'POST /api/orders/{id}/lines'>>({ id: billId }, url, orderRequest(identity));
  return (await whileInDoubt(identity, send)).data;
}

async function placeTicket(
  identity: LocalPlacement,
  status: OfflineModeStatus | null,
  options: PlacementOptions,
): Promise<Order | undefined> {
  if (!identity.sent) stamp(identity, status);
  let latest = status;
  if (!state.offlineMode.active && !offline.localFirstEnabled()) {
    try {
      return await sendOrder(identity);
    } catch (failure) {
      if (!identity.deviceId || !offline.offlineNetworkFailure(failure)) throw failure;
      // The order may have arrived all the same: the device sends it again as the same one.
      if (!(await offline.activateOfflineMode(failure))) throw new Error(tr(OTHER_EMPLOYEE));
      latest = await offline.refreshOfflineModeStatus(true);
    }
  }
  stamp(identity, latest);
  await queueOfflineTicket(JSON.parse(orderRequest(identity).body), identity, latest, options);
  return undefined;
}

/**
 * Places a part of the ticket as an order of its own; that takes the service. Until it is through, the ticket counts as
 * being sent: the same lines must not go out with the rest.
 */
export async function placeSeparately(payload: OrderPayload): Promise<Order> {
  const hadDraft = !!state.cartDraftId;
  const identity = placementIdentity(payload);
  state.submittingOrder = true;
  refreshCashierDockAction();
  try {
    const status = offline.offlineBridgeAvailable() ? await offline.refreshOfflineModeStatus(true) : null;
    if (!identity.sent) stamp(identity, status);
    const order = await sendOrder(identity);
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

async function sendOrder(identity: LocalPlacement): Promise<Order> {
  const waitsOnTablet = !!identity.deviceId && !offline.zazavevoRequired();
  const request = { ...orderRequest(identity), waitsOnTablet };
  return (await whileInDoubt(identity, () => sendChange<ReplyTo<'POST /api/orders'>>('/api/orders', request))).data;
}

/** Until an answer comes, the ticket keeps its name, also when the page goes away. */
async function whileInDoubt<Reply>(identity: LocalPlacement, send: () => Promise<Reply>): Promise<Reply> {
  const wasSent = !!identity.sent;
  identity.sent = true;
  keepTicketWhileSent();
  try {
    return await send();
  } catch (failure) {
    // What was in doubt before may still be on its way.
    if (isRefusal(failure)) identity.sent = wasSent;
    throw failure;
  }
}
