/*
 * Tells of an order through one of two channels: the Android app's bridge when the page runs in
 * the app, otherwise the browser's `Notification`. The exported entry checks the preference and
 * the route, then hands the same event and texts to one channel. A failed bridge call or a refused
 * browser notification is swallowed, so neither reaches the caller.
 */
import type { OrderEvent } from '../../shared/records';
import { isQrOrderPush } from '../../shell/alerts/order-alarm-audio';
import { orderPushPreference } from '../../shell/alerts/order-alert-preferences';
import { androidPosHost } from '../../shell/android-host';
import { page, state } from '../../shell/state';
import { ordersAddress } from './order-banner';
import { orderPushSoundEnabled } from './order-tones';

/** Tells of an order outside the page: the app always, a browser while nobody sees the page. */
export async function showSystemOrderNotification(
  event: OrderEvent,
  title: string,
  body: string,
  isHeard: boolean,
): Promise<void> {
  // A QR order push also needs the `pos` route; other events need only the `system` preference.
  if (!orderPushPreference('system') || (isQrOrderPush(event) && state.route !== 'pos')) return;
  if (androidPosHost()) await showInApp(event, title, body).catch(() => undefined);
  else showInBrowser(event, title, body, isHeard);
}

async function showInApp(event: OrderEvent, title: string, body: string): Promise<void> {
  const { event_type, event_id, store_id, order_id, order_number, create_time, qr_submitted_time } = event;
  // A `qr.requested` event is the request itself and carries its own ids; other events point back
  // to one through the `qr_request_*` fields.
  const isWaiting = event_type === 'qr.requested';
  const id = isWaiting ? event.request_id : event.qr_request_id;
  const publicId = isWaiting ? event.request_public_id : event.qr_request_public_id;
  // The app hears of other orders by itself.
  const appListens = page.nativeOrderStreamStoreId === state.storeId && !!state.storeId;
  const isOrder = event_type === 'order.created' || event_type === 'order.updated';
  // Only plain order events are left to the app. One with either request id still goes over the
  // bridge, even while the app listens.
  if (appListens && isOrder && !id && !publicId) return;
  // With public id `ab` this gives `qr-request:ab`; with only id 4, `qr-request:4`.
  const eventId = isWaiting ? `qr-request:${publicId || id}` : event_id;
  await globalThis.POSBridge?.showOrderNotification({
    ...(eventId && { eventId }),
    eventType: event_type,
    storeId: store_id,
    orderId: order_id ?? null,
    ...(order_number && { orderNumber: order_number }),
    openQrInbox: isWaiting,
    title,
    body,
    sound: orderPushPreference('sound'),
    qrRequestId: id ?? null,
    ...(publicId && { qrRequestPublicId: publicId }),
    qrAutoApproved: event.qr_auto_approved === true,
    qrSubmittedTime: Number(isWaiting ? create_time : qr_submitted_time) || 0,
  });
}

function showInBrowser(event: OrderEvent, title: string, body: string, isHeard: boolean): void {
  if (!document.hidden || globalThis.Notification?.permission !== 'granted') return;
  // A shared `tag` makes a newer notice replace the older one, and `renotify` lets that
  // replacement alert again.
  const options = {
    body,
    tag: `kuvo-pos-order-${event.event_id || event.order_id}`,
    renotify: true,
    silent: isHeard || !orderPushSoundEnabled(event),
  };
  try {
    const notification = new Notification(title, options);
    notification.onclick = () => {
      window.focus();
      location.hash = ordersAddress(event);
      notification.close();
    };
  } catch {
    // Some browsers show them only from a service worker.
  }
}
