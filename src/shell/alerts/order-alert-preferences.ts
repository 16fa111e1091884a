import { orders } from '../../subsystems';
import { page, state } from '../state';
import { titleCase } from '../texts/name-text';
import { closeOrderPushAudio } from './order-alarm-audio';

/** Alerts at all, their sound, and the system's own notifications. */
export type OrderAlertPreference = 'enabled' | 'sound' | 'system';

function orderPushPreferenceKey(name: OrderAlertPreference, storeId: number | null = state.storeId): string {
  return `nalvo_order_push_${name}_${Number(storeId) || 0}`;
}

/** What this device's people want for the outlet; on until they say otherwise. */
export function orderPushPreference(name: OrderAlertPreference, byDefault = true): boolean {
  try {
    const stored = localStorage.getItem(orderPushPreferenceKey(name));
    return stored === null ? byDefault : stored === 'true';
  } catch {
    return byDefault;
  }
}

/** Browsers let a page sound only after a press: the one on this switch is used for it. */
export function setOrderPushPreference(name: OrderAlertPreference, value: boolean): void {
  try {
    localStorage.setItem(orderPushPreferenceKey(name), String(value));
  } catch {
    // It holds at least until the next start of the page.
  }
  if (name === 'system') return;
  if (value) orders.primeOrderPushAudio();
  else closeOrderPushAudio();
}

const CHANNELS: Record<string, string> = {
  dine_in: 'Dine in',
  takeaway: 'Takeaway',
  pickup: 'Pickup',
  delivery: 'Delivery',
};

export function orderPushChannel(channel?: string | null): string {
  return channel ? (CHANNELS[channel] ?? titleCase(channel)) : 'Order';
}

/** A drawn register view covers the banner of the last order; it gets it back while that is news. */
export function restoreOrderPushBanner(): void {
  const banner = page.orderPushBannerState;
  if (banner && banner.expiresAt > Date.now())
    orders.showOrderPushBanner(banner.event, banner.title, banner.body, true);
}
