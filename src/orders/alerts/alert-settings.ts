import { orderPushPreference, setOrderPushPreference } from '../../shell/alerts/order-alert-preferences';
import { androidPosHost } from '../../shell/android-host';
import { page } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { connectOrderPush } from '../live/connection';
import { syncNativeOrderStream } from './native-order-stream';

/** Browsers may leave the question open for ever. */
const ANSWERED_WITHIN_MS = 8000;

/** Switches all alerts on, and asks for leave to tell of orders outside the page. Answers whether it is given. */
export async function enableOrderSystemNotifications(): Promise<boolean> {
  setOrderPushPreference('enabled', true);
  setOrderPushPreference('system', true);
  connectOrderPush();
  if (androidPosHost()) {
    const { allGranted } = await globalThis.POSBridge!.requestPermissions(['notifications']);
    if (allGranted) await syncNativeOrderStream();
    return !!allGranted;
  }
  if (globalThis.Notification?.permission === 'default') {
    const tooLate = new Promise(done => setTimeout(done, ANSWERED_WITHIN_MS));
    await Promise.race([Notification.requestPermission(), tooLate]);
  }
  return globalThis.Notification?.permission === 'granted';
}

/** Shows and plays what a new order would, without one. Fails where a new order would be met with silence. */
export async function testOrderPush(): Promise<void> {
  if (!orderPushPreference('enabled'))
    throw new Error(tr('Order alerts are off on this POS. Turn on “Receive incoming order alerts” first.'));
  if (!page.orderPushController) connectOrderPush();
  page.orderPushController?.test();
}
