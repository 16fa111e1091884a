/*
 * Keeps the register's stream of order events in step with the outlet and the session.
 * connectOrderPush decides whether to listen, creates the controller once and points it at the
 * outlet. The controller then reports through callbacks, and followConnection compares each new
 * status with the last one to find out whether something was missed. A register with its own
 * database catches up through handleOutletSync, others drop what they have read and read again.
 * The last status lives in page.orderPushConnection, which the dot beside the outlet shows.
 */
import { closeOrderPushAudio } from '../../shell/alerts/order-alarm-audio';
import { androidPosHost } from '../../shell/android-host';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { dropCachedReads } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline } from '../../subsystems';
import { syncNativeOrderStream } from '../alerts/native-order-stream';
import { refreshPosFromLiveEvent } from './live-refresh';
import { handleOrderPush } from './order-events';
import type { OrderPushStatus } from './order-push';
import { handleOutletSync } from './outlet-changes';
import { refreshPaymentMethodSettings } from './payment-settings-read';
import { posQrBacklogReady } from './qr-backlog';
import { scheduleQrInboxRefresh } from './qr-inbox';
import { catchUpApprovedQrPrints } from './qr-prints';
import { catchUpQrOrders } from './qr-requests';
import { invalidatePosTransactionData } from './transaction-data';

/** Has the service tell what happens in the current outlet; or no longer, where nobody may hear of it. */
export function connectOrderPush(): void {
  // The last status still names the outlet listened to before; a sound that belongs to it must not
  // go on in the next one.
  const { store_id: before } = page.orderPushConnection;
  if (before && before !== state.storeId) closeOrderPushAudio();
  if (!listens()) page.orderPushController?.disconnect();
  else {
    // One controller serves all later outlets. If the script has not set its global, null is kept
    // and the next call tries again.
    page.orderPushController ??=
      globalThis.NalvoOrderPush?.create({
        extraQuery: localProof,
        onOrder: handleOrderPush,
        onSync: handleOutletSync,
        onState: followConnection,
      }) ?? null;
    page.orderPushController?.connect(state.storeId);
    syncOrderPushIndicator();
  }
  void syncNativeOrderStream();
}

/** Has the stream begin again. */
export function reconnectOrderPush(): void {
  // No controller, or one that cannot begin again, leads to the full way of connecting.
  if (!page.orderPushController?.reconnect()) connectOrderPush();
}

/** A main register nearby tells a register that depends on it. */
function listens(): boolean {
  const beside = offline.nativeLanSupported() && offline.zazavevoRequired() && offline.localFirstEnabled();
  // Only a clear true counts: while the presence is unknown, the register listens to the service
  // itself.
  const hearsMainRegister = beside && page.zazavevoPresence.status?.mainReachable === true;
  return !hearsMainRegister && !!state.boot && !!state.storeId && can('orders');
}

/**
 * Handed over as a function, so the proof is read when it is called and not when the controller is
 * created.
 */
function localProof(): Record<string, unknown> | null {
  if (!offline.nativeLanSupported() || !offline.zazavevoRequired()) return null;
  return { local_proof: page.zazavevoPresence.status?.proof };
}

function followConnection(next: OrderPushStatus): void {
  // Must be read before the new status takes its place below, or no change would ever be seen.
  const { status: before } = page.orderPushConnection;
  const isConnected = next.status === 'live' && before !== 'live';
  // A first connection is not behind. From "reconnecting" to "live" is, and so is a status that
  // asks for a resync.
  const isBehind = next.resync_required === true || (isConnected && before === 'reconnecting');
  page.orderPushConnection = next;
  globalThis.NalvoOrderPushStatus = next;

  const isLocal = offline.localFirstEnabled();
  if (isLocal) followLocally(next, isConnected);
  // On the Android host it asks only after a gap, and only once the backlog is ready.
  const mayAsk = !androidPosHost() || (isBehind && posQrBacklogReady());
  if ((isConnected || next.resync_required) && mayAsk) {
    void catchUpQrOrders();
    void catchUpApprovedQrPrints();
  }
  // When the register is behind, readAnew draws the view, so the members are only dropped from the
  // cache here.
  if (!isLocal && next.revision) readMembersAnew(isBehind);
  if (!isLocal && isBehind) readAnew();
  syncOrderPushIndicator();
  showInSettings(next);
}

/** A register with a database of its own learns how far the service is, and sends what waited. */
function followLocally({ revision, resync_required }: OrderPushStatus, isConnected: boolean): void {
  // Waits 250 to 999 ms, so that registers that come back together do not all send at once.
  if (isConnected && offline.offlinePendingCount() > 0)
    offline.queueLocalSync(250 + Math.floor(Math.random() * 750), { wake: true });
  const knowsRevisions = Number(state.offlineMode.status?.localRevisions) === 1;
  // Goes on with a revision or a resync, or on a new connection if the local database does not
  // report revisions. A repeated "live" without either stops here.
  if (!revision && !resync_required && (!isConnected || knowsRevisions)) return;
  // A missing revision is left out of the event altogether, not sent as undefined.
  handleOutletSync({
    event_type: 'outlet.changed',
    store_id: Number(state.storeId),
    entity_type: 'reconnect',
    ...(revision && { revision }),
  });
}

function readAnew(): void {
  scheduleQrInboxRefresh(Number(state.storeId));
  // Comes before the drawing below, which would otherwise show the old data again.
  invalidatePosTransactionData({ refreshItems: true, refreshCategories: true, refreshModifiers: true });
  if (document.visibilityState === 'visible' && state.route === 'pos') refreshPosFromLiveEvent();
  refreshPaymentMethodSettings().catch(() => console.warn('Payment method reconnect refresh failed.'));
}

/** Nothing else tells of a guest who has just joined and now stands at the counter, or of points from elsewhere. */
function readMembersAnew(isDrawnAnyway: boolean): void {
  dropCachedReads('members:');
  if (!isDrawnAnyway && state.route === 'pos' && state.posView === 'members') refreshPosFromLiveEvent();
}

/**
 * A status without a text here reads as stopped.
 */
const TOOLTIPS: Partial<Record<OrderPushStatus['status'], string>> = {
  live: 'Incoming order notifications connected',
  reconnecting: 'Reconnecting incoming order notifications',
  unsupported: 'Real-time order notifications are unavailable in this browser',
};

/** The dot beside the outlet says how the stream is. */
function syncOrderPushIndicator(): void {
  const dot = $<HTMLElement>('#store-switcher-wrap .status-dot');
  if (!dot) return;
  const { status } = page.orderPushConnection;
  dot.dataset['orderPush'] = status;
  dot.title = tr(TOOLTIPS[status] ?? 'Incoming order notifications stopped');
}

function showInSettings({ status }: OrderPushStatus): void {
  // The line is only there while the settings show it.
  const line = $('.push-health strong');
  if (!line) return;
  line.textContent = status === 'live' ? tr('Connected') : `${tr('Connection')} ${tr(status)}`;
  $<HTMLElement>('.push-health .push-state')!.dataset['status'] = status;
}

declare global {
  /** How the register hears of orders. */
  var NalvoOrderPushStatus: { status?: string } | undefined;
}
