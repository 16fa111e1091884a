import { clientIdOf, plainId } from '../../shared/bills';
import type { OfflineModeState, Order, StoredOrder } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { serviceBillId } from '../../shell/known-bills';
import { api } from '../../shell/request/request';
import { page, state } from '../../shell/state';
import { languageText, tr } from '../../shell/texts/language';
import { isSavedOrderUuid } from '../device-ids';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { localFirstEnabled, nativeLanSupported } from '../device-support';
import { zazavevoRequired } from '../lite/lite-presence';
import { offlineNetworkFailure } from '../network-failures';
import { seeToItFirst } from '../saved-entries';
import { reportOfflineSessionState } from '../status/offline-status';
import { isPayment, movesMoney } from './change-life';
import {
  type BillIdentity,
  isOrderOf,
  legacyOrderAcknowledgement,
  rememberLegacyOrderMappings,
  replayLegacyOfflineOrder,
} from './saved-order-delivery';
import { syncOfflineOrders } from './saved-order-replay';
import { withSessionRecovery } from './sync-session';

const LOOK_UP_MS = 5500;

const STILL_SAVED = {
  en: 'This bill is saved on this POS. Wait for it to synchronize, then tap Pay again.',
  id: 'Tagihan ini tersimpan di POS. Tunggu hingga sinkronisasi selesai, lalu ketuk Bayar lagi.',
  'zh-CN': '账单已保存在此收银机。请等待同步后再次付款。',
};
const SEE_TO_IT = 'A change of this bill was refused. See to it in the register status, then tap Pay again.';
const CONNECT_FIRST = {
  en: 'Connect to the POS server to synchronize this saved bill before payment.',
  id: 'Sambungkan ke server POS untuk menyinkronkan tagihan ini sebelum pembayaran.',
  'zh-CN': '请连接收银服务器以同步这笔账单，再进行付款。',
};

/**
 * Finds the service's copy of a bill that the device made, or sends the bill now: a payment belongs on the one
 * order that everybody sees. Nothing when the checkout was given up meanwhile; a failure says what to do.
 */
export async function synchronizeLegacyCheckoutBill(
  bill: Order,
  storeId: number,
  isCurrent: () => boolean,
): Promise<Order | undefined> {
  const { offlineMode } = state;
  if (localFirstEnabled() && (serviceBillId({ id: bill.id }) || bill.offline_mutation_id)) return bill;
  const clientId = clientIdOf(bill);
  if (!isSavedOrderUuid(clientId)) throw identityUnknown();
  try {
    await sendChangesFirst(bill);
    offlineMode.checkoutReplay = true;
    const still = async <Result>(step: Promise<Result>): Promise<Result> => {
      const result = await step;
      if (!isCurrent()) throw new Error('The checkout was given up.');
      return result;
    };
    return await billToPay({ bill, storeId, clientId, isCurrent, still, request: withSessionRecovery(isCurrent) });
  } catch (failure) {
    if (!isCurrent()) return undefined;
    throw offlineNetworkFailure(failure) ? new Error(languageText(CONNECT_FIRST)) : failure;
  } finally {
    offlineMode.checkoutReplay = false;
  }
}

/** The payment goes straight to the service, so what was saved before it must be there: above all the bill's items. */
async function sendChangesFirst({ id }: Order): Promise<void> {
  if (localFirstEnabled() || !Number(state.offlineMode.status?.pendingMutations)) return;
  const { networkFailed } = await syncOfflineOrders({ force: true });
  if (networkFailed) throw new Error(languageText(CONNECT_FIRST));
  const ofBill = new RegExp(`^/api/(kitchen/)?orders/${id}(/|\\?|$)`);
  // A card that was refused is no payment.
  const missing = (await offlineQueuedMutations()).filter(
    change =>
      ofBill.test(change.request.path) && !(isPayment(change) && change.refused !== undefined && !movesMoney(change)),
  );
  const refused = missing.find(change => change.refused !== undefined);
  if (refused) throw new Error(`${tr(SEE_TO_IT)} ${refused.refused}`);
  if (missing.length) throw new Error(languageText(STILL_SAVED));
}

interface BillCheck {
  bill: Order;
  storeId: number;
  clientId: string;
  request: typeof api;
  isCurrent: () => boolean;
  /** Waits for a step, and fails when the checkout was given up meanwhile. */
  still: <Result>(step: Promise<Result>) => Promise<Result>;
}

async function billToPay(check: BillCheck): Promise<Order> {
  const { bill, storeId, clientId, request, isCurrent, still } = check;
  const { offlineMode } = state;
  const onDatabase = localFirstEnabled();
  const knownDevice = plainId(bill.offline_device_id || offlineMode.status?.deviceId);
  if (!onDatabase && !Number(offlineMode.status?.pendingMutations) && isSavedOrderUuid(knownDevice)) {
    const order = await still(lookUp(request, { storeId, clientId, deviceId: knownDevice }));
    // Its reply was lost: the device still keeps the very order that is paid now.
    const isSaved = (await still(offlineQueuedOrders())).some(saved => isEntryOf(saved, check) && !saved.refused);
    if (order) return resumeLegacyCheckoutOnline(offlineMode, order, Number(isSaved));
  }

  await still(Promise.resolve(offlineMode.syncPromise).catch(() => undefined));
  const entry = (await still(offlineQueuedOrders())).find(saved => isEntryOf(saved, check));
  const ofDatabase = entry && (!!entry.lan || entry.payload._offline?.local_first === 1);
  if (onDatabase && ofDatabase && entry.refused !== undefined) throw seeToItFirst(entry.refused);
  if (onDatabase && (ofDatabase || (!entry && isAtMainRegister()))) return bill;
  const deviceId = plainId(entry?.payload._offline?.device_id || knownDevice);
  if (!isSavedOrderUuid(deviceId)) throw identityUnknown();

  const identity = { storeId, clientId, deviceId };
  if (entry && !ofDatabase) {
    const accepts = (order: Order) => isOrderOf(order, identity);
    const order = await still(replayLegacyOfflineOrder(entry, { request, isCurrent, accepts }));
    return onDatabase ? storedOrder(bill, order!) : resumeLegacyCheckoutOnline(offlineMode, order!);
  }
  const watermark = onDatabase ? (await still(bridge().localPosData({ action: 'watermark' }))).revision : 0;
  const order = await still(lookUp(request, identity));
  if (!order) throw new Error(languageText(STILL_SAVED));
  return onDatabase ? storeOrder(check, order, watermark) : resumeLegacyCheckoutOnline(offlineMode, order);
}

/** The main register has the bill, and sends its payment after it. */
function isAtMainRegister(): boolean {
  return nativeLanSupported() && zazavevoRequired() && page.zazavevoPresence.status?.mainReachable === true;
}

function isEntryOf({ localOrder, clientId: entryId, payload }: StoredOrder, { bill, storeId, clientId }: BillCheck) {
  return (
    sameId(localOrder?.id, bill.id) &&
    plainId(entryId) === clientId &&
    sameId(payload?.store_id, storeId) &&
    plainId(payload._offline?.client_id) === clientId
  );
}

/** The service's order of a ticket that may have arrived. */
export function findSavedOrder(identity: BillIdentity): Promise<Order | undefined> {
  return lookUp(api, identity);
}

/** Asks the service for a bill by who made it; nothing when it hasn't arrived there yet. */
async function lookUp(request: typeof api, identity: BillIdentity): Promise<Order | undefined> {
  const { storeId, deviceId, clientId } = identity;
  const made = `device_id=${encodeURIComponent(deviceId)}&client_id=${encodeURIComponent(clientId)}`;
  const options = { offlineReplay: true, backgroundRead: true, timeoutMs: LOOK_UP_MS };
  const address = `/api/pos/local-identity?store_id=${storeId}&${made}`;
  const reply = await request<ReplyTo<'GET /api/pos/local-identity'>>(address, options);
  if (!reply?.data) return undefined;
  if (!isOrderOf(reply.data, identity))
    throw new Error('The server returned a different saved bill. Reopen the order before paying.');
  return reply.data;
}

/** The service's order as the register database has it: under the ids of the device. */
function storedOrder(bill: Order, order: Order): Order {
  const stored = legacyOrderAcknowledgement(bill, order)?.projection[0]?.value;
  if (!stored) throw new Error(tr('The saved bill details are unavailable. Refresh this register before paying.'));
  return stored as Order;
}

/** Writes the service's order into the register database, unless the bill changed there meanwhile. */
async function storeOrder({ bill, clientId, still }: BillCheck, order: Order, watermark: number): Promise<Order> {
  const stored = storedOrder(bill, order);
  const { mappings } = legacyOrderAcknowledgement(bill, order)!;
  const reply = await still(bridge().localPosData({ action: 'remote-order', order: stored, watermark }));
  if (!reply.applied || !reply.order)
    throw new Error(tr('This bill changed during synchronization. Reopen it before paying.'));
  await still(bridge().resolveOfflineOrder(clientId, { mappings }));
  rememberLegacyOrderMappings(mappings);
  return reply.order;
}

/**
 * The service has the bill: its payment ends the work without the service. Not while other work waits, though: live
 * data would show paid bills as unpaid, and taken tables as free. The payment then waits behind it.
 */
function resumeLegacyCheckoutOnline<Bill>(mode: OfflineModeState, order: Bill, ownEntries = 0): Bill {
  const { pendingMutations = 0, pendingOrders = 0, failedOrders = 0 } = mode.status ?? {};
  const othersWait = Number(pendingMutations) > 0 || Number(pendingOrders) > Number(failedOrders) + ownEntries;
  if (mode.active && !othersWait) {
    mode.active = false;
    void reportOfflineSessionState(false);
  }
  return order;
}

function identityUnknown(): Error {
  return new Error(tr('The saved bill identity is unavailable. Refresh this register before paying.'));
}

const bridge = () => globalThis.POSBridge!;
