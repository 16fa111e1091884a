import { html } from '../../shared/page/html';
import type { Channel } from '../../shared/records';
import { orderClosed } from '../availability/ordering-availability';
import { state } from '../frame/menu-state';
import { onlineOrderChannel } from '../frame/order-channels';
import { canSend } from './checkout-rules';
import { checkoutField, checkoutForm } from './checkout-total';
import { paintParts } from './paint-parts';
import { missingForDelivery } from './tray-form';
import { orderText } from './tray-order';

/** An order is on its way; every tray says so until that has ended. */
let sending: string | null = null;
let isPlaceConfirmed = false;

export function isSending(): boolean {
  return !!sending;
}

export function showSending(text: string | null): void {
  sending = text;
  updateSendButton();
}

export function showPlaceConfirmed(isConfirmed: boolean): void {
  isPlaceConfirmed = isConfirmed;
  updateSendButton();
}

/** Keeps the choice of a card and the send button in step with the form. */
export function syncPayment(): void {
  const method = checkoutField('delivery_payment')?.value;
  const card = checkoutField('member_card_account_id')?.closest<HTMLElement>('.labelled-field');
  if (card) card.hidden = method !== 'member_card';
  updateSendButton();
}

function updateSendButton(): void {
  const button = document.querySelector<HTMLButtonElement>('#guest-modal [data-tray="send"]');
  if (!button || !state.data) return;
  const { member, addToOrder, unpaidOrder, pendingRequest } = state;
  const channel = onlineOrderChannel();
  const isReady = canSend({
    channel,
    addToOrder,
    unpaidOrder,
    pendingRequest,
    isMember: !!member,
    isClosed: orderClosed(channel),
    missing: missingForDelivery(channel),
    isPaymentChosen: !!checkoutField('delivery_payment')?.value,
    isPlaceConfirmed: !checkoutForm()?.querySelector('[data-delivery-location]') || isPlaceConfirmed,
  });
  button.disabled = !!sending || !isReady;
  button.setAttribute('aria-busy', String(!!sending));
  // Safari loses a press when the text under it is set again, and leaving a field ends here.
  paintParts(button.parentElement!, { send: html`${sending ?? sendLabel(channel)}` });
}

function sendLabel(channel: Channel | null): string {
  if (state.pendingRequest) return 'Awaiting cashier approval';
  if (state.addToOrder) return 'Add items';
  return channel === 'delivery' ? orderText('Place delivery order') : 'Place order · Pay at cashier →';
}
