/*
 * Hands a ticket to the device's own queue and then brings the screen, the printers and the next
 * ticket in line with it. queueOfflineTicket checks, builds and enqueues, and the ticket is
 * cleared only after the device has answered, so an error before that leaves it in hand. A
 * register with its own database first asks whether it has the order already, and may end up
 * adding the items to a bill that another register opened on the table. finishDevicePlacement does
 * the rest, and looks again after its waits whether the cashier is still there.
 */
import type { LocalPlacement, OfflineModeStatus, Order, OrderPayload, QueuedOrder } from '../../../shared/records';
import type { CodedError } from '../../../shared/requests/coded-error';
import { toast } from '../../../shell/dialogs/notices';
import { rememberBill } from '../../../shell/known-bills';
import { noteScreen } from '../../../shell/late-replies';
import { forgetSilentFailure, noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { openRegisterView } from '../../frame/register-navigation';
import { finishCurrentTicketDraft } from '../drafts/ticket-draft';
import { paintCartPanel } from '../panel/ticket-panel';
import { requestCartPreview } from '../prices/cart-preview';
import { beginTicket, isSomebodys, nextGuest } from '../ticket-in-hand';
import { deviceRefusal, soldOutRefusal } from './device-refusal';
import {
  leaveOpenToPay,
  type PlacementOptions,
  placedOrderView,
  showInOrders,
  tellLate,
  tellUnpaid,
} from './finish-placement';
import { buildOfflineLocalOrder } from './offline-order-build';
import { paySavedBill } from './pay-saved-bill';
import { appendConcurrentTableItems } from './table-bill-append';
import { finishUnheardOrders, noteUnheardOrder, printPlacedOrder } from './unheard-orders';

/**
 * Places the ticket on the device, which hands it to the service later, and answers the order. Nothing when the device
 * had it already. When this fails, the ticket stays.
 */
export async function queueOfflineTicket(
  payload: OrderPayload,
  placement: LocalPlacement,
  status: OfflineModeStatus | null,
  options: PlacementOptions,
): Promise<Order | undefined> {
  const refusal = deviceRefusal(status);
  if (refusal) throw refusal;
  const { clientId, capturedAt } = placement;
  // The service may still be saying what the ticket's member has earned.
  if (offline.localFirstEnabled()) await requestCartPreview();
  const localOrder = offline.normalizeOfflineOrder(buildOfflineLocalOrder(payload, clientId, capturedAt))!;
  // This is the payload's own object, so what is added to it below is queued with the payload.
  const stamp = payload._offline!;
  if (offline.localFirstEnabled()) {
    // Has to come before the sold-out check: an order that is already saved must be let go, even
    // if the stock has run out since.
    if (await isPlacedAlready(placement)) {
      forgetPlacedTicket(options);
      await finishUnheardOrders();
      return undefined;
    }
    const soldOut = soldOutRefusal(payload.lines);
    if (soldOut) throw soldOut;
    // Noted before queueing, so that when the answer is lost a later round can still find the
    // order and print what belongs to it.
    noteUnheardOrder(localOrder, options.hold);
    const expected = globalThis.KuvoLocalPos!.totals(localOrder);
    Object.assign(stamp, { local_first: 1, ...(expected && { expected }) });
  }
  if (stamp.device_id) localOrder.offline_device_id = stamp.device_id;

  // False when the table isn't shared, and spreading false adds no field to the entry.
  const shared = sharesTable(payload, status) && { sharedTablePlacement: true as const };
  // If this throws, nothing below runs: the draft and the ticket remain for another press.
  const placed = await enqueue({ clientId, capturedAt, payload, localOrder, ...shared });
  finishCurrentTicketDraft();
  if (!offline.localFirstEnabled()) offline.workFromCopy();
  forgetSilentFailure();
  await finishDevicePlacement(placed, options);
  return placed.order;
}

/** Leaves the ticket with the device before it is queued, so that a stop in between loses nothing. */
async function isPlacedAlready({ clientId, capturedAt, key }: LocalPlacement): Promise<boolean> {
  const { storeId, boot, cart, cartMeta: meta, cartDraftId, cartDraftScope, cartDraftRevision } = state;
  const draft = {
    state: 'prepared' as const,
    clientId,
    capturedAt,
    key,
    cart,
    meta,
    storeId: Number(storeId),
    userId: Number(boot!.user.id),
    draftId: cartDraftId ?? null,
    draftScope: cartDraftScope ?? null,
    draftRevision: cartDraftRevision ?? null,
  };
  // Anything but a plain true counts as not placed, and the ticket is then queued.
  return (await globalThis.POSBridge!.localPosData({ action: 'save-draft', draft })).placed === true;
}

function forgetPlacedTicket({ kitchenWindow }: PlacementOptions): void {
  finishCurrentTicketDraft();
  beginTicket();
  kitchenWindow?.close();
  toast(tr('These items are already saved.'));
  openRegisterView('tables');
}

/** Other registers may have opened a bill for the same table. */
function sharesTable({ channel, table_id }: OrderPayload, status: OfflineModeStatus | null): boolean {
  // An empty or absent table id doesn't pass the comparison, since it turns into 0 or NaN.
  const isTabled = channel === 'dine_in' && Number(table_id) > 0;
  return offline.localFirstEnabled() && isTabled && Number(status?.sharedTablePlacement) === 1;
}

interface DevicePlacement {
  order: Order;
  /** The lines went to a bill that another register had opened. */
  appended: boolean;
}

async function enqueue(entry: QueuedOrder): Promise<DevicePlacement> {
  const reply = await globalThis.POSBridge!.enqueueOfflineOrder(entry).catch(async failure => {
    // The status is refreshed before the error goes on, so the register's state is up to date when
    // the cashier reads the message.
    await offline.refreshOfflineModeStatus(true);
    // Cashiers don't know the app's own words; a second press is the same order.
    if ((failure as CodedError).code === 'BRIDGE_TIMEOUT')
      (failure as Error).message = tr("The tablet hasn't confirmed this order yet. Press Order again.");
    // The same error object is thrown on, so its code survives the new wording.
    throw failure;
  });
  if (reply.tableConflict) {
    // No order back means that the items can't go onto that bill but may have one of their own. A
    // refusal that is thrown ends the placement instead.
    const order = await appendConcurrentTableItems(entry.payload, entry.clientId, reply.tableConflict);
    if (order) return { order, appended: true };
    // Dropping the offer to share keeps the device from reporting the same conflict again. The
    // client id stays, so it is still the same order.
    const { sharedTablePlacement: _shared, ...apart } = entry;
    return enqueue(apart);
  }
  offline.takeStatus(reply.status);
  // The device's version of the order goes first, where it returns one.
  return { order: reply.entry?.localOrder ?? entry.localOrder, appended: false };
}

async function finishDevicePlacement(
  { order, appended }: DevicePlacement,
  { hold, checkout, kitchenWindow, inView }: PlacementOptions,
): Promise<void> {
  // A ticket on hold isn't paid now, even if checkout was asked for.
  const pays = checkout && !hold;
  kitchenWindow?.close();
  beginTicket(pays ? nextGuest() : undefined);
  paintCartPanel();
  rememberBill(order);
  showInOrders(order);

  // On a bill that was there before, just the added lines are printed. An empty list stands for no
  // such lines, while undefined is passed for an order of its own.
  await printPlacedOrder(order, hold, appended ? (order.kitchen_print?.line_ids ?? []) : undefined);
  void finishUnheardOrders();

  if (offline.localFirstEnabled()) {
    const { snapshot } = state.offlineMode;
    // Snapshot and register then share one set of data, with the new order in it.
    if (snapshot && state.posData) snapshot.posData = state.posData;
    offline.queueLocalSync();
  }
  if (!inView()) return tellLate(order, appended);
  if (pays && (await paysAtOnce(order))) return;
  // Asked a second time because paying takes a while and the cashier may have moved on meanwhile.
  if (!inView()) return tellLate(order, appended);
  // Applies while the next ticket is still empty and nobody's.
  if (pays && !state.cart.length && !isSomebodys()) return leaveOpenToPay(order);
  openRegisterView(placedOrderView(order, hold));
  if (pays) tellUnpaid(order);
}

/** One lost reply makes an order the device's; with a network, the service can mostly be asked a moment later. */
async function paysAtOnce(order: Order): Promise<boolean> {
  // With its own database or without a network, the service isn't asked, and the caller leaves the
  // bill unpaid.
  if (offline.localFirstEnabled() || offline.posNetworkDisconnected()) return false;
  try {
    await paySavedBill(order, noteScreen(), () => undefined);
    return true;
  } catch (failure) {
    // The order itself is already saved, so a failed payment is noted and the bill stays open to
    // pay.
    noteSilentFailure(failure);
    return false;
  }
}
