/*
 * Queues on this register the documents of guests' orders that were approved, whether word of one
 * comes in singly or a catch-up finds several that were missed. Both ways end in
 * `printApprovedQrRequest`, which lines the runs up on one promise, claims the documents from the
 * service and hands them to the print queue. `page.qrPrintPending` holds what is under way and the
 * kept rows what is done, so a request heard of twice is not queued twice. `noteAcceptedAlone` has
 * to run before the print of the same request, or that print finds no order to make stickers for.
 */
import type { ReceiptData } from '../../print';
import type { Order, OrderEvent } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { androidPosHost } from '../../shell/android-host';
import { toast } from '../../shell/dialogs/notices';
import { keepRows, keptRows } from '../../shell/kept-rows';
import { noteOwner } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { cachedPosRequest } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { checkout, offline, registerCatalog, ticket } from '../../subsystems';
import { posQrBacklogReady } from './qr-backlog';
import { catchUpQrOrders } from './qr-requests';

/**
 * Runs wait for one another, so a request that never ended would hold back every print behind it.
 */
const GIVE_UP_AFTER_MS = 5000;
const WAITING_AT_ONCE = 100;
/**
 * Bounds both kept lists: the 201st entry pushes out the oldest.
 */
const KNOWN_REQUESTS = 200;
const DOCUMENTS = ['bill', 'receipt', 'checker'];

/** Requests whose documents this register has queued: whoever asks again soon gets them again. */
const HANDLED = 'kuvo.qr-prints';
/** The orders that came of guests' requests without a cashier, who would have seen to their stickers. */
const ACCEPTED_ALONE = 'kuvo.qr-accepted-alone';
type AcceptedAlone = Pick<OrderEvent, 'qr_request_id' | 'order_id' | 'added_item_count'>;
/** One request after another. */
let lastPrint: Promise<unknown> = Promise.resolve();
/** What waited for approval when it was last read. */
let seenRevision = '';

type ApprovedPrints = ReplyTo<'GET /api/qr-approvals/approved-prints'>;

/**
 * Prints what the service gives this register of an approved customer's order, once, and behind what was `begun` before.
 * Answers whether there was any.
 */
export function printApprovedQrRequest(
  storeId: number,
  requestId: number,
  begun?: Promise<unknown> | undefined,
): Promise<boolean> {
  // Noted before the first wait. `mayPrint` is asked again after each longer wait, because the
  // session, the screen or the connection may have changed by then.
  const sameOwner = noteOwner();
  const mayPrint = () => sameOwner() && !!state.boot && state.route === 'pos' && !offline.zazavevoRequired();
  // Rejects what can't be an id: null becomes 0 and fails, 1.5 is no whole number, while '12'
  // passes as 12.
  const isRequest = Number.isSafeInteger(Number(requestId)) && Number(requestId) >= 1;
  const isHere = sameId(storeId, state.storeId);
  if (!isRequest || !isHere || !mayPrint() || !globalThis.NalvoPrint) return Promise.resolve(false);
  // Store 7 and request 12 give "7:12", whether the ids came as numbers or as text.
  const key = `${Number(storeId)}:${Number(requestId)}`;
  const { qrPrintPending: pending } = page;
  // With 100 under way, a further request is turned down without being remembered, so it can be
  // offered again later.
  if (pending.has(key) || handled().includes(key) || pending.size >= WAITING_AT_ONCE) return Promise.resolve(false);

  pending.add(key);
  // Nobody waits for this, and its failure is swallowed: the print goes on either way.
  globalThis.POSBridge?.setAppUpdateSafety(false).catch(() => undefined);
  const print = async () => {
    try {
      // All this is asked before the claim, because documents claimed here go to no other
      // register.
      if (!mayPrint() || (await standsStillToPrint()) || !mayPrint()) return false;
      const rows = await claim(Number(storeId), Number(requestId));
      // Awaited after the claim but before queueing, so that earlier work comes first on paper.
      // Its failure doesn't stop this print.
      await begun?.catch(() => undefined);
      if (!mayPrint()) return false;
      for (const row of rows) enqueue(row);
      const accepted = keptRows<AcceptedAlone>(ACCEPTED_ALONE).find(row => sameId(row.qr_request_id, requestId));
      // Stickers follow the claim: a register that was given no documents prints none for the
      // request either.
      if (rows.length && accepted) await ticket.printGuestStickers(accepted.order_id!, accepted.added_item_count);
      // An empty answer is not remembered, so the same request may be asked for again.
      if (rows.length) rememberHandled(key);
      return rows.length > 0;
    } catch (failure) {
      // The failure becomes a plain false. A rejected promise here would make
      // `lastPrint.then(print)` skip the runs that follow.
      console.warn('QR request printing needs review.', (failure as Error).message);
      return false;
    } finally {
      // Also reached by the early returns; a key left behind would block its request and use up
      // one of the 100 places.
      pending.delete(key);
    }
  };
  const printed = lastPrint.then(print);
  lastPrint = printed;
  return printed;
}

export function noteAcceptedAlone({ qr_auto_approved, qr_request_id, order_id, added_item_count }: OrderEvent): void {
  if (!qr_auto_approved || !order_id) return;
  // A count of 0 or none is left out of the row, and the stickers are then asked for without a
  // count.
  const accepted = { qr_request_id, order_id, ...(added_item_count && { added_item_count }) };
  keepRows(ACCEPTED_ALONE, [...keptRows(ACCEPTED_ALONE), accepted].slice(-KNOWN_REQUESTS));
}

/**
 * Behind another tab, nobody closes the browser’s dialog. Until then the page would hear of no order any more, while a
 * register that somebody looks at could print.
 */
async function standsStillToPrint(): Promise<boolean> {
  if (!document.hidden || androidPosHost()) return false;
  const address = `/api/receipt-profile?store_id=${state.storeId}`;
  const read = () =>
    api<ReplyTo<'GET /api/receipt-profile'>>(address, { backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS });
  const { data } = await cachedPosRequest(`receiptProfile:${state.storeId}`, false, read);
  const { print_rules, printers } = state.cashierProfile ?? {};
  // Label printers matter only where stickers are printed automatically; otherwise the receipt
  // printer alone decides.
  const stickers = print_rules?.auto_item_label_after_place ? printers?.label : [];
  // A hidden tab with a 'lan' receipt printer and one label printer of another type answers true,
  // and nothing is claimed. A profile without a printer counts as not 'lan' too.
  return data.printer?.mode !== 'lan' || !!stickers?.some(({ type }) => type !== 'lan');
}

/** The service gives each document to one register. */
async function claim(store_id: number, requestId: number): Promise<ReceiptData[]> {
  const { data } = await api<Partial<ReplyTo<'POST /api/qr-approvals/{id}/cashier-print'>>>(
    `/api/qr-approvals/${requestId}/cashier-print`,
    {
      method: 'POST',
      body: JSON.stringify({
        store_id,
        approved_documents: true,
      } satisfies SentTo<'POST /api/qr-approvals/{id}/cashier-print'>),
      offlineReplay: true,
      timeoutMs: GIVE_UP_AFTER_MS,
    },
  );
  if (!Array.isArray(data)) return [];
  // Rows of another store, and types outside the list, are dropped. A missing type becomes '' and
  // goes too, which is why `enqueue` may rely on `type` being there.
  return data.filter(
    ({ store, document: { type = '' } }) => Number(store?.id) === store_id && DOCUMENTS.includes(type),
  );
}

function enqueue(row: ReceiptData): void {
  const { document, profile } = row;
  const order = row.order as Order;
  const type = document.type!;
  const options = {
    data: row,
    storeId: state.storeId,
    userId: state.boot?.user.id,
    orderNumber: order.order_number,
    printerName: profile?.printer_device?.name || 'Cashier',
  };
  globalThis.NalvoPrint!.enqueue(Number(order.id), type, toast, options);
  if (type === 'bill') checkout.rememberPrintedBill({ ...order, store_id: Number(state.storeId) });
}

const handled = () => keptRows<string>(HANDLED);

function rememberHandled(key: string): void {
  keepRows(HANDLED, [...handled(), key].slice(-KNOWN_REQUESTS));
}

/** Prints customers' orders that were approved while this register didn't listen, and announces those that wait. */
export async function catchUpApprovedQrPrints(readsRequests = false): Promise<void> {
  const { storeId, boot, offlineMode } = state;
  const isReady = !androidPosHost() || posQrBacklogReady();
  const isAlone = !offlineMode.active && !offline.zazavevoRequired();
  const onRegister = state.route === 'pos' && !!boot && !!storeId;
  if (page.qrPrintCatchUpPending || !onRegister || !isAlone || !isReady || !can('orders')) return;
  page.qrPrintCatchUpPending = true;
  const sameOwner = noteOwner();
  // Stays true until the service has answered, so that a failed read of the prints still leads to
  // the waiting requests being read, in `finally`.
  let stillWanted = readsRequests;
  try {
    const address = `/api/qr-approvals/approved-prints?store_id=${storeId}&qr_revision=1`;
    const options = { backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS };
    const { data = [], qr_revision: revision } = await api<ApprovedPrints>(address, options);
    if (!sameOwner()) return;
    stillWanted = false;
    // The calls are made in the order of the list, and the shared promise keeps them in that
    // order.
    const prints = data.map(id => printApprovedQrRequest(storeId, id));
    if (revision) ticket.countGuestOrders(revision.count);
    // With a revision, the requests are read only if it has changed; without one, only if the
    // caller asked for them.
    const requests = revision ? readChangedRequests(revision) : readsRequests && catchUpQrOrders();
    await Promise.all([...prints, requests]);
  } catch {
    console.warn('Approved QR print catch-up will retry.');
  } finally {
    page.qrPrintCatchUpPending = false;
    if (stillWanted && sameOwner()) void catchUpQrOrders();
  }
}

async function readChangedRequests({ count, latest_id }: NonNullable<ApprovedPrints['qr_revision']>): Promise<void> {
  // Store 7, user 3, two waiting and 41 as the latest give "7:3:2:41", so another cashier or store
  // reads afresh.
  const revision = [state.storeId, state.boot?.user.id, count, latest_id].join(':');
  // Kept only after a full read, or when nothing waits. A read that was skipped or failed leaves
  // the old revision, and the next catch-up tries again.
  if (revision !== seenRevision && (count === 0 || (await catchUpQrOrders()))) seenRevision = revision;
}

/** On a tablet, the first drawing of the register comes before what was missed. */
export function startPosQrBacklogAfterPaint(run: number): void {
  const { storeId, boot } = state;
  const isOpen = () => state.route === 'pos' && !!state.boot && !!state.storeId && !posQrBacklogReady();
  if (!androidPosHost() || !storeId || !boot || !isOpen() || !can('orders')) return;
  const sameOwner = noteOwner();
  registerCatalog.afterPosPaint(() => {
    // The drawing may come after the cashier has moved on: another route request, owner or screen
    // ends it here.
    if (run !== page.routeRequest || !sameOwner() || !isOpen()) return;
    // Set before the catch-up starts, which on a tablet returns at once unless
    // `posQrBacklogReady()` holds.
    state.qrBacklogBinding = { storeId, userId: boot.user.id };
    // Cut off, the approved prints would be refused anyway, so only the waiting requests are read.
    if (state.offlineMode.active || offline.zazavevoRequired()) void catchUpQrOrders();
    else void catchUpApprovedQrPrints(true);
  });
}
