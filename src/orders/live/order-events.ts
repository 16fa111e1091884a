/*
 * Decides what a live order event sets off on this page: a merge into the register's own database,
 * an alarm put to rest, data read again, and an announcement by banner, toast, sound and system
 * notification. handleOrderPush makes its checks in a fixed order and passes what is news to
 * announceOthers, which holds back orders that this register may be sending itself. notePlacedHere
 * and whileSplitting feed that decision through state of the module, so whoever sends an order has
 * to report it there. announceCall checks only the preference and goes straight to the
 * announcement.
 */
import type { CallKind } from '../../register/frame/waiting-guests';
import type { InboxNotice } from '../../register/workspace/operations/register-inbox';
import type { OrderEvent, SplitBills } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { isQrOrderPush, qrOrderAlarmIdentity } from '../../shell/alerts/order-alarm-audio';
import { orderPushChannel, orderPushPreference } from '../../shell/alerts/order-alert-preferences';
import { newsToast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import { offline } from '../../subsystems';
import { acknowledgeQrOrderAlarm } from '../alerts/alarm-acknowledgement';
import { showOrderPushBanner } from '../alerts/order-banner';
import { playOrderPushSound } from '../alerts/order-tones';
import { showSystemOrderNotification } from '../alerts/system-notification';
import { refreshBellFromLiveEvent, refreshOfficeFromLiveEvent, refreshPosFromLiveEvent } from './live-refresh';
import { handleOutletSync, isOwnChange } from './outlet-changes';
import { scheduleQrInboxRefresh } from './qr-inbox';
import { noteAcceptedAlone } from './qr-prints';
import { invalidatePosTransactionData } from './transaction-data';

const KNOWN_NOTICES = 500;
const VIEWS_OF_ORDERS = ['orders', 'tables', 'delivery'];
/** After that, what comes to a bill is somebody else's. */
const OWN_FOR_MS = 5000;
/**
 * How long news waits for the reply of an order that is still being sent, before it is looked at
 * again.
 */
const LOOK_AGAIN_MS = 200;

/** Customers' orders that were announced: each is news only once. */
const announced = new Set<string>();

/** When this register has placed an order, or added to it: nobody needs to be told of that. */
const placedHere = new Map<number, number>();

/**
 * A further call for the same order starts its time anew. News that comes 5000 ms later is still
 * its own, at 5001 ms it is announced.
 */
export function notePlacedHere(orderId: number): void {
  placedHere.set(orderId, Date.now());
}

/**
 * A count, not a flag: of two splits at once, the first to end must not let the news of the other
 * through.
 */
let splits = 0;

/** The news of a bill that is split off here may be quicker than the reply, which names it. */
export async function whileSplitting<Reply extends { data: SplitBills } | undefined>(
  split: Promise<Reply>,
): Promise<Reply> {
  splits++;
  try {
    const reply = await split;
    // Noted in the same turn in which the count drops, so no timer can find the split ended and
    // its bill unknown.
    if (reply?.data.separated) notePlacedHere(reply.data.separated.id);
    return reply;
  } finally {
    // Also after a failure; otherwise news of orders would be put off for good.
    splits--;
  }
}

/** An order came, changed, or waits for a cashier's approval. */
export function handleOrderPush(event: OrderEvent): void {
  const isWaiting = event.event_type === 'qr.requested';
  const onRegister = state.route === 'pos';
  // Whoever opens the register reads what waits.
  if (isWaiting && !onRegister) return;
  const isHere = sameId(event.store_id, state.storeId);
  // Merging comes before the announcement, and what this register did itself ends here. A test
  // order has nothing to merge.
  if (offline.localFirstEnabled() && isHere && event.event_type !== 'order.test') {
    if (isOwnChange(event)) return;
    handleOutletSync(event);
  }
  if (!state.boot || !isHere) return;
  noteAcceptedAlone(event);
  // An order made from a guest's request means that somebody has accepted it, so its alarm can
  // stop. One that was approved by itself is news of its own and goes on below.
  if (!isWaiting && isQrOrderPush(event) && !event.qr_auto_approved) {
    const { storeId, qrRequestId, qrRequestPublicId } = qrOrderAlarmIdentity(event);
    acknowledgeQrOrderAlarm(storeId, qrRequestId, qrRequestPublicId);
  }

  const request = requestKey(event);
  // Request 'a' at store 7 becomes '7:a'. Other orders have no key and are never remembered, so
  // each change to them can be news.
  const notice = request ? `${event.store_id}:${request}` : '';
  const isRepeated = announced.has(notice);
  if (isWaiting) {
    if (isRepeated) return;
    // Lite registers and the inbox are served before the preference is looked at: alerts that are
    // off here must not keep a request from them.
    tellLiteRegisters(event);
    scheduleQrInboxRefresh(Number(event.store_id));
  }
  if (!orderPushPreference('enabled')) return;
  if (!isWaiting) {
    // The cached data has to go before the views are refreshed further down, or they could be
    // drawn from it again.
    invalidatePosTransactionData();
    refreshBellFromLiveEvent();
  }
  // Away from the register, guests' orders are left out and not remembered either.
  if (!isRepeated && (onRegister || !isQrOrderPush(event))) {
    if (notice) remember(notice);
    announceOthers(event);
  }
  if (!isWaiting) refreshOrderViews();
}

/**
 * A request and the order approved from it by itself share one key, so together they are news
 * once. An order that a cashier accepted has none.
 */
function requestKey(event: OrderEvent): string | number | undefined {
  if (event.event_type === 'qr.requested') return event.request_public_id || event.request_id;
  return event.qr_auto_approved === true ? event.qr_request_public_id || event.qr_request_id : undefined;
}

/** Registers that depend on this one hear of the customer's order from it. */
function tellLiteRegisters({ event_id, request_public_id, request_id }: OrderEvent): void {
  if (!offline.nativeLanSupported() || offline.zazavevoRequired()) return;
  const id = String(event_id || request_public_id || request_id);
  // Nobody waits for this: a bridge that is missing or fails must not hold up the announcement.
  globalThis.POSBridge?.localPosData({ action: 'lan-notice', id }).catch(() => undefined);
}

function remember(notice: string): void {
  announced.add(notice);
  // A Set keeps the order of insertion, so its first value is the oldest: the 501st notice pushes
  // out the first.
  if (announced.size > KNOWN_NOTICES) announced.delete(announced.values().next().value!);
}

function announceOthers(event: OrderEvent): void {
  // Held-back news comes through here again and again until nothing is being sent. An order that
  // was never noted counts from time 0, so far more than five seconds have passed and it is
  // announced.
  const isSending = state.submittingOrder || splits > 0;
  // The news of an own order may be quicker than its reply. Guests that wait for an answer are never one's own.
  if (isSending && event.event_type !== 'qr.requested') setTimeout(() => announceOthers(event), LOOK_AGAIN_MS);
  else if (Date.now() - (placedHere.get(Number(event.order_id)) ?? 0) > OWN_FOR_MS) announce(event);
}

/** Tells of a guest who calls for a waiter, or for the bill. */
export function announceCall(kind: CallKind, { id, table_name = '', order_number = '' }: InboxNotice): void {
  if (!orderPushPreference('enabled')) return;
  const title = tr(kind === 'waiter_call' ? 'Waiter calls' : 'Payment notices');
  // The event is made up here, with an id taken from the call, so that calls can take the same way
  // as orders.
  const event = { event_type: 'guest.called', event_id: `guest-call:${id}`, store_id: Number(state.storeId) } as const;
  announce(event, { title, body: [table_name, order_number].filter(Boolean).join(' · ') });
}

function announce(event: OrderEvent, { title, body } = noticeOf(event)): void {
  showOrderPushBanner(event, title, body);
  if (state.route !== 'pos') newsToast(`${title}: ${body}`);
  // The sound goes first, because the system notification is told whether it was heard.
  const isHeard = playOrderPushSound(event);
  void showSystemOrderNotification(event, title, body, isHeard);
}

export function noticeOf(event: OrderEvent): { title: string; body: string } {
  const { event_type, order_number, table_name, customer_name, grand_total } = event;
  // Where item_count is missing or 0, the number of added items is shown instead.
  const count = tr(`${number(event.item_count || event.added_item_count || 0)} item(s)`);
  const join = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ');
  if (event_type === 'qr.requested')
    return { title: tr('New QR order'), body: join(table_name, customer_name, count, tr('Awaiting cashier approval')) };
  const body = join(order_number, table_name, count, idr(grand_total ?? 0));
  if (event_type === 'order.test') return { title: tr('Test order notification'), body };
  if (event_type === 'order.updated') return { title: `${tr('Items added')} · ${order_number}`, body };
  return { title: tr(`New ${orderPushChannel(event.channel)} order`), body };
}

function refreshOrderViews(): void {
  // On the register only three views show orders; a sale in progress is not drawn anew.
  if (state.route !== 'pos') refreshOfficeFromLiveEvent();
  else if (VIEWS_OF_ORDERS.includes(state.posView)) refreshPosFromLiveEvent();
}
