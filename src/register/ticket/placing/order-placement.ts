import type { LocalPlacement, OfflineModeStatus, Order, OrderPayload } from '../../../shared/records';
import { tr } from '../../../shell/language';
import { toast } from '../../../shell/notices';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { prepareTicketDraftPlacement } from '../drafts/ticket-draft';
import { refreshCashierDockAction } from '../register-dock';
import { deviceRefusal } from './device-refusal';
import { finishPlacement, type PlacementOptions } from './finish-placement';
import { reserveKitchenPrintWindow } from './kitchen-print-routes';
import { queueOfflineTicket } from './offline-placement';
import { cartOrderPayload } from './order-payload';
import { whyNotPlaced } from './placement-checks';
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

/** Never fails: the cashier hears what went wrong, and the ticket stays as it was. */
export async function submitTicketPayload(payload: OrderPayload, options: PlacementOptions): Promise<void> {
  const billId = state.editingOrderId;
  try {
    const order = await sendTicket(payload, billId, options);
    if (order) await finishPlacement(order, { ...options, appended: !!billId });
  } catch (failure) {
    options.kitchenWindow?.close();
    toast((failure as Error).message, 'error');
  }
}

/** Sends the ticket to the service, and answers its order; nothing when the device has taken the ticket instead. */
async function sendTicket(
  payload: OrderPayload,
  billId: number | null,
  options: PlacementOptions,
): Promise<Order | undefined> {
  const onTablet = offline.offlineBridgeAvailable();
  const identity = onTablet && !billId ? placementIdentity(payload) : undefined;
  prepareTicketDraftPlacement();
  const status = onTablet ? await offline.refreshOfflineModeStatus(true) : null;
  const address = billId ? `/api/orders/${billId}/lines` : '/api/orders';
  const dependent = offline.zazavevoRequired();
  if (dependent) await offline.prepareZazaVevoRequest('POST', address);

  const body = identity && !deviceRefusal(status) ? stamped(payload, identity, status!) : payload;
  const keepOnDevice = async (latest: OfflineModeStatus | null) => {
    await queueOfflineTicket(body, identity!, latest, options);
  };
  if (identity && (state.offlineMode.active || offline.localFirstEnabled())) {
    await keepOnDevice(status);
    return undefined;
  }
  try {
    const timeoutMs = body._offline && !dependent ? GIVE_UP_AFTER_MS : undefined;
    const request = { method: 'POST', body: JSON.stringify(body), ...(timeoutMs && { timeoutMs }) };
    return (await api<{ data: Order }>(address, request)).data;
  } catch (failure) {
    // The order may have arrived all the same: the device sends it again under the same identity.
    if (!body._offline || !offline.offlineNetworkFailure(failure)) throw failure;
    if (!(await offline.activateOfflineMode(failure))) throw new Error(tr(OTHER_EMPLOYEE));
    await keepOnDevice(await offline.refreshOfflineModeStatus(true));
    return undefined;
  }
}

function stamped(
  payload: OrderPayload,
  { clientId: client_id, capturedAt: captured_at }: LocalPlacement,
  { deviceId }: OfflineModeStatus,
): OrderPayload {
  return { ...payload, _offline: { device_id: deviceId!, client_id, captured_at } };
}
