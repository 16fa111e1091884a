/*
 * Starts or stops the app's own order stream according to route, session, permissions and alert
 * preferences. page.nativeOrderStreamStoreId holds the store whose stream was started, or null,
 * and decides whether there is anything to stop.
 */
import { orderPushPreference } from '../../shell/alerts/order-alert-preferences';
import { androidPosHost } from '../../shell/android-host';
import { noteOwner } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { page, state } from '../../shell/state';
import { offline } from '../../subsystems';

/** Has the app listen for orders by itself, or no longer: it also does while the page sleeps. */
export async function syncNativeOrderStream(): Promise<void> {
  const bridge = globalThis.POSBridge;
  if (!androidPosHost() || !bridge) return;
  if (!isWanted()) {
    if (page.nativeOrderStreamStoreId) bridge.stopOrderNotificationStream().catch(() => undefined);
    page.nativeOrderStreamStoreId = null;
    return;
  }
  const sameOwner = noteOwner();
  // Both bridge calls take time, and the owner or the wish may change meanwhile. A late reply then
  // leaves the noted store alone, as it may belong to a newer call.
  const isCurrent = () => sameOwner() && isWanted();
  const storeId = state.storeId!;
  try {
    const { granted } = await bridge.getOrderNotificationStatus();
    if (!isCurrent()) return;
    if (!granted) {
      page.nativeOrderStreamStoreId = null;
      return;
    }
    const { started } = await bridge.startOrderNotificationStream(storeId, orderPushPreference('sound'));
    if (isCurrent()) page.nativeOrderStreamStoreId = started ? storeId : null;
  } catch {
    // A failed call counts as not started, so the noted store never claims a stream that the
    // bridge didn't confirm.
    if (isCurrent()) page.nativeOrderStreamStoreId = null;
  }
}

function isWanted(): boolean {
  const mayHear = state.route === 'pos' && !!state.boot && !!state.storeId && can('pos') && can('orders');
  const hearsMainRegister = offline.nativeLanSupported() && offline.zazavevoRequired();
  return mayHear && orderPushPreference('enabled') && orderPushPreference('system') && !hearsMainRegister;
}
