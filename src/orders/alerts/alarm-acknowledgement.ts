/*
 * Ends the alarm of one customer's order, provided the page is on the register of that same store
 * and at least one id is given. One predicate picks the event for both the queued tones and the
 * banner, while the app is told the ids themselves to dismiss its notification.
 */
import type { OrderEvent } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { clearQrOrderPushBanner, isQrOrderPush, qrOrderAlarmIdentity } from '../../shell/alerts/order-alarm-audio';
import { androidPosHost } from '../../shell/android-host';
import { page, state } from '../../shell/state';
import { endAlarms } from './order-tones';

/** Somebody looks after a customer's order: its alarm ends, here and in the app. Either of its ids will do. */
export function acknowledgeQrOrderAlarm(storeId: number, qrRequestId: number, qrRequestPublicId = ''): void {
  const isHere = state.route === 'pos' && sameId(storeId, state.storeId);
  if (!isHere || !(qrRequestId || qrRequestPublicId)) return;
  const isMeant = (event: OrderEvent) => {
    const alarm = qrOrderAlarmIdentity(event);
    // A missing id (0 or an empty text) must not match, or it would end alarms of events that lack
    // the same id.
    const byId = !!qrRequestId && alarm.qrRequestId === Number(qrRequestId);
    const byPublicId = !!qrRequestPublicId && alarm.qrRequestPublicId === qrRequestPublicId;
    return alarm.storeId === Number(storeId) && (byId || byPublicId);
  };
  endAlarms(isMeant);
  const shown = page.orderPushBannerState?.event;
  if (shown && isQrOrderPush(shown) && isMeant(shown)) clearQrOrderPushBanner();
  if (androidPosHost())
    globalThis.POSBridge?.dismissQrOrderNotification({ storeId, qrRequestId, qrRequestPublicId }).catch(
      () => undefined,
    );
}
