import { html, nodesOf } from '../../shared/page/html';
import type { Channel, OrderingAvailability } from '../../shared/records';
import type { GuestReply } from '../../shared/requests/service/guests';
import { closeModal, dialogClosed, modal, rememberCheckout } from '../frame/menu-dialog';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { toast } from '../frame/notices';
import { availableOrderChannels } from '../frame/order-channels';
import { storePath } from '../frame/visit';
import { applyCustomerStoreInfo } from '../parts';

/** Asks whether the outlet takes orders right now. */
export async function refreshAvailability(): Promise<OrderingAvailability> {
  const { data } = await request<GuestReply<'GET /ordering-availability'>>(storePath('/ordering-availability'));
  state.availability = data;
  if (state.data) {
    const { enabled: pickup_enabled, offline_payment: pickup_offline_payment } = data.pickup;
    const rules = { outlet: data.outlet, delivery: data.delivery, pickup_enabled, pickup_offline_payment };
    state.data.ordering_rules = { ...state.data.ordering_rules, ...rules };
    // The page's head says whether the outlet is open.
    applyCustomerStoreInfo(state.data);
  }
  return data;
}

/** Whether orders of that kind are refused now. Only what is told to be off is off. */
export function orderClosed(channel: Channel | null): boolean {
  const { outlet, delivery, pickup_enabled, pickup_offline_payment } = state.data?.ordering_rules ?? {};
  if (channel === 'delivery') return delivery?.open_now === false;
  if (channel !== 'pickup') return false;
  return [outlet?.open_now, pickup_enabled, pickup_offline_payment].includes(false);
}

/** Tells visitors that they can't order now. While one way is open, or at a table, there is nothing to tell. */
export function tellClosed(): void {
  const offered = availableOrderChannels();
  if (offered[0] && offered.every(orderClosed)) showClosedOrder(offered[0]);
}

/** Tells under the outlet's actions that the first of its ways to order is closed now. */
export function renderTakeawayStatus(): void {
  document.getElementById('guest-takeaway-closed')?.remove();
  const text = globalThis.NalvoCustomerOnlineOrder?.text;
  const [channel] = availableOrderChannels();
  if (!text || !channel || !orderClosed(channel)) return;
  const label = `${text(channel === 'delivery' ? 'Delivery Closed' : 'Takeaway Closed')} · ${text('Opening hours')} →`;
  const actions = document.getElementById('guest-store-actions')!;
  actions.after(
    nodesOf(html`<button type="button" class="takeaway-closed" id="guest-takeaway-closed">${label}</button>`),
  );
  document.getElementById('guest-takeaway-closed')!.onclick = () => showClosedOrder(channel);
}

export function showClosedOrder(channel: Channel = 'pickup'): void {
  if (!state.data) return;
  rememberCheckout();
  const { data, availability } = state;
  globalThis.NalvoCustomerOnlineOrder?.closed({ channel, availability, data, modal, close: closeModal });
}

export async function openQueue(): Promise<void> {
  const { member } = state;
  const url = storePath('/queue');
  await globalThis.NalvoCustomerOnlineOrder?.queue({
    url,
    request,
    modal,
    close: closeModal,
    closed: dialogClosed,
    member,
    toast,
  });
}
