import type { OrderEvent } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { hasUnheardChange } from '../../shell/request/send-change';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { offline, registerCatalog, ticket } from '../../subsystems';
import { acknowledgeQrOrderAlarm } from '../alerts/alarm-acknowledgement';
import { createBurst } from './burst';
import { refreshBellFromLiveEvent, refreshOfficeFromLiveEvent, refreshPosFromLiveEvent } from './live-refresh';
import { refreshPaymentMethodSettings } from './payment-settings-read';
import { readOrder, storePushedOrder } from './pushed-orders';
import { scheduleQrInboxRefresh } from './qr-inbox';
import { printApprovedQrRequest } from './qr-prints';
import { refreshBillsInHand } from './shown-bill';
import { invalidatePosTransactionData } from './transaction-data';

const TOGETHER_MS = 120;
const CATCH_UP_AFTER_MS = 500;

/** The orders that changed since the views were last refreshed, and whether somebody else did it. */
let changedOrders = new Map<number, boolean>();
/** Something else has, which may have a part in prices. */
let pricesChanged = false;
const burst = createBurst();
let catchUpTimer: ReturnType<typeof setTimeout> | undefined;

/** Something in an outlet is no longer as it was. */
export function handleOutletSync(change: OrderEvent): void {
  const { entity_type: entity = '', entity_id, action, store_id } = change;
  const ofGuest = entity === 'qr_customer_request';
  if (ofGuest && action === 'approved') void printApprovedQrRequest(store_id, Number(entity_id));
  if (ofGuest && action === 'rejected') acknowledgeQrOrderAlarm(store_id, Number(entity_id));
  const isHere = sameId(store_id, state.storeId);
  if (isHere && offline.localFirstEnabled()) {
    followInDatabase(change);
    return;
  }
  if (!state.boot || !isHere) return;
  if (ofGuest) {
    scheduleQrInboxRefresh(Number(store_id));
    return;
  }
  const isOrderWork = ['order', 'payment', 'kitchen_order'].includes(entity);
  if (isOrderWork) invalidatePosTransactionData();
  else beginCacheGeneration();
  if (state.offlineMode.active) return;
  // Fees, sales types, tables and cards have a part in a ticket's total, as prices and promotions do.
  if (!isOrderWork) {
    pricesChanged = true;
    priceAgain();
  }
  if (['payment_method_settings', 'sales_settings', 'setting'].includes(entity))
    refreshPaymentMethodSettings().catch(() => console.warn('Checkout settings synchronization failed.'));
  refreshSoon(change);
}

/** The register that made a change knows it already, unless it never got the answer. */
export function isOwnChange({ order_id, origin_device_id: origin }: OrderEvent): boolean {
  return !!origin && origin === state.offlineMode.status?.deviceId && !hasUnheardChange({ id: Number(order_id) });
}

/** A main register also hands over what lite ones did, with its own sign-in: that it doesn't know. */
function mayBePassedOn({ order_id }: OrderEvent): boolean {
  return Number(order_id) > 0 && offline.nativeLanSupported() && !offline.zazavevoRequired();
}

/** A register that works from its own database brings that up to date. */
function followInDatabase(change: OrderEvent): void {
  if (isOwnChange(change) && !mayBePassedOn(change)) return;
  if (Number(change.order_id) > 0) storePushedOrder(Number(change.order_id));
  else if (change.entity_type === 'qr_customer_request') scheduleQrInboxRefresh(Number(change.store_id));
  else catchUpSoon(change);
}

/** Reads what is new in the outlet, once nothing more has come for a moment. */
export function catchUpSoon(change: Pick<OrderEvent, 'revision'> = {}): void {
  clearTimeout(catchUpTimer);
  catchUpTimer = setTimeout(() => {
    offline.catchUpLocalRegister(change).catch((failure: Error) => {
      noteSilentFailure(failure);
      offline.localRegisterProgress('Saved data stays available; update will retry', 0, 0, false);
    });
  }, CATCH_UP_AFTER_MS);
}

function priceAgain(): void {
  ticket.dropCartPreview();
  if (state.route !== 'pos' || !state.cart.length) return;
  ticket.requestCartPreview().catch(() => console.warn('Ticket pricing synchronization failed.'));
}

/** Changes come in bursts: they are read together. */
function refreshSoon({ order_id, actor_user_id }: OrderEvent): void {
  const id = Number(order_id);
  const byOthers = !sameId(actor_user_id, state.boot?.user.id);
  if (id) changedOrders.set(id, byOthers || !!changedOrders.get(id));
  clearTimeout(page.outletSyncTimer ?? undefined);
  const { storeId } = state;
  page.outletSyncTimer = setTimeout(() => {
    page.outletSyncTimer = null;
    burst.end();
    const changed = changedOrders;
    changedOrders = new Map();
    if (state.storeId !== storeId || !state.boot) return;
    refreshShown(changed).catch(() => console.warn('Outlet synchronization refresh failed.'));
  }, burst.delay(TOGETHER_MS));
}

async function refreshShown(changed: Map<number, boolean>): Promise<void> {
  await refreshBillsInHand(changed);
  if (state.route === 'pos') {
    refreshPosFromLiveEvent();
    if (pricesChanged) void registerCatalog.priceBehindSearch();
    pricesChanged = false;
  } else {
    refreshOfficeFromLiveEvent();
    // A bill that was paid elsewhere needs nobody any more.
    refreshBellFromLiveEvent();
  }
  await readForOutage(changed);
}

/**
 * The floor reads all open bills; from any other view, the device's copy learns of those that others changed. Without the
 * network their table would look free, and a paid bill unpaid.
 */
async function readForOutage(changed: ReadonlyMap<number, boolean>): Promise<void> {
  const { route, posView, offlineMode } = state;
  const isOnFloor = route === 'pos' && ['sale', 'tables'].includes(posView);
  if (isOnFloor || !offlineMode.status?.snapshotAvailable) return;
  for (const [id, byOthers] of changed) if (byOthers) await readOrder(id);
}
