import type { LocalPlacement, OfflineModeStatus, Order, OrderPayload } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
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
import { appendToBill } from './append-to-bill';
import { asksToChooseAgain } from './choose-again';
import { deviceRefusal } from './device-refusal';
import { continueOn, findPlacedOrder, noteHeardOrder } from './earlier-attempt';
import { finishPlacement, type PlacementOptions } from './finish-placement';
import { queueOfflineTicket } from './offline-placement';
import { cartOrderPayload } from './order-payload';
import { placementIdentity } from './placement-identity';

const GIVE_UP_AFTER_MS = 12_500;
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
  refreshCashierDockAction();
  try {
    await submitTicketPayload(payload, { hold, checkout, kitchenWindow });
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
    if (order) await finishPlacement(order, { ...options, appended: !!state.editingOrderId });
  } catch (failure) {
    if (!hadDraft) discardCurrentTicketDraft();
    options.kitchenWindow?.close();
    toast((failure as Error).message, 'error');
  } finally {
    endPlacement();
  }
}

/** Sends the ticket to the service, and answers its order; nothing when the device has taken the ticket instead. */
async function sendTicket(payload: OrderPayload, options: PlacementOptions): Promise<Order | undefined> {
  const onTablet = offline.offlineBridgeAvailable();
  const billId = state.editingOrderId;
  const { localPlacement: earlier } = state.cartMeta;
  const doubt = !billId && earlier?.sent ? earlier : undefined;
  if (!doubt) placementIdentity(payload);
  prepareTicketDraftPlacement();
  keepTicketWhileSent();
  const status = onTablet ? await offline.refreshOfflineModeStatus(true) : null;
  if (offline.zazavevoRequired())
    await offline.prepareZazaVevoRequest('POST', billId ? `/api/orders/${billId}/lines` : '/api/orders');
  if (billId) return appendTicket(billId, payload);
  const placed = doubt && (await orderOfAttempt(doubt, payload));
  if (placed) return continueOn(placed, doubt, payload) ? appendTicket(placed.id, cartOrderPayload()) : placed;

  const identity = placementIdentity(payload);
  const body = onTablet && !deviceRefusal(status) ? stamped(payload, identity, status!) : payload;
  let latest = status;
  if (!state.offlineMode.active && !offline.localFirstEnabled()) {
    try {
      return await sendOrder(body, identity);
    } catch (failure) {
      if (!body._offline || !offline.offlineNetworkFailure(failure)) throw failure;
      // The order may have arrived all the same: the device sends it again as the same one.
      if (!(await offline.activateOfflineMode(failure))) throw new Error(tr(OTHER_EMPLOYEE));
      latest = await offline.refreshOfflineModeStatus(true);
    }
  }
  await queueOfflineTicket(body, identity, latest, options);
  return undefined;
}

function appendTicket(billId: number, payload: OrderPayload): Promise<Order> {
  const identity = placementIdentity(payload);
  keepTicketWhileSent();
  return appendToBill(billId, payload, identity);
}

/** What became of the ticket's last attempt, where another one could make a second order of it. */
async function orderOfAttempt(attempt: LocalPlacement, payload: OrderPayload): Promise<Order | undefined> {
  const key = JSON.stringify(payload);
  // The service knows the same order by its name.
  if (attempt.key === key && attempt.deviceId) return undefined;
  try {
    if (!state.offlineMode.active) return await findPlacedOrder(attempt);
  } catch (failure) {
    if (!attempt.deviceId || !offline.offlineNetworkFailure(failure)) throw failure;
  }
  // Nobody can be asked: under the name that it had, the ticket stays one order.
  attempt.key = key;
  return undefined;
}

/**
 * Places a part of the ticket as an order of its own; that takes the service. Until it is through, the ticket counts as
 * being sent: the same lines must not go out with the rest.
 */
export async function placeSeparately(payload: OrderPayload): Promise<Order> {
  const header = state.cartMeta;
  const hadDraft = !!state.cartDraftId;
  const { localPlacement: earlier } = header;
  const identity = placementIdentity(payload);
  const isDoubtful = earlier === identity && earlier.sent;
  state.submittingOrder = true;
  refreshCashierDockAction();
  try {
    const status = offline.offlineBridgeAvailable() ? await offline.refreshOfflineModeStatus(true) : null;
    const order =
      (isDoubtful && (await orderOfAttempt(identity, payload))) ||
      (await sendOrder(status && !deviceRefusal(status) ? stamped(payload, identity, status) : payload, identity));
    delete header.localPlacement;
    return order;
  } finally {
    if (!hadDraft) discardCurrentTicketDraft();
    endPlacement();
    state.submittingOrder = false;
    refreshCashierDockAction();
  }
}

/** Sends a new order. Where the answer doesn't tell, the service is asked for the order itself. */
async function sendOrder(payload: OrderPayload, identity: LocalPlacement): Promise<Order> {
  identity.sent = true;
  if (payload._offline) identity.deviceId = payload._offline.device_id;
  keepTicketWhileSent();
  try {
    const order = await postOrder(payload);
    noteHeardOrder(order);
    return order;
  } catch (failure) {
    const { status = 0 } = failure as { status?: number };
    if (status >= 400 && status < 500) identity.sent = false;
    // The device sends again what got no answer at all.
    const order = identity.sent && (status || !payload._offline) && (await findPlacedOrder(identity).catch(() => null));
    if (order) return order;
    throw failure;
  }
}

async function postOrder(payload: OrderPayload): Promise<Order> {
  const mayWaitOnDevice = payload._offline && !offline.zazavevoRequired();
  const request = {
    method: 'POST',
    body: JSON.stringify(payload),
    ...(mayWaitOnDevice && { timeoutMs: GIVE_UP_AFTER_MS }),
  };
  return (await api<{ data: Order }>('/api/orders', request)).data;
}

function stamped(
  payload: OrderPayload,
  { clientId: client_id, capturedAt: captured_at }: LocalPlacement,
  { deviceId }: OfflineModeStatus,
): OrderPayload {
  return { ...payload, _offline: { device_id: deviceId!, client_id, captured_at } };
}
