import type { Order, OrderPreview } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { news } from '../../data/news';
import { paintCartPanel } from '../panel/ticket-panel';
import { cartOrderPayload } from '../placing/order-payload';
import { extendedOrder } from '../ticket-state';
import { addedToBill } from './added-to-bill';
import { ticketOffersToCheck } from './earned-offers';

/** Every tap changes the ticket; only the last of several in a row is priced. */
const PAUSE = 80;
const HURRIED_MS = 4000;

interface PendingPreview {
  key: string;
  userId: number | undefined;
  /** Runs until the request is sent. */
  timer: ReturnType<typeof setTimeout> | null;
  controller: AbortController;
  promise: Promise<void>;
  resolve: () => void;
}

let pending: PendingPreview | null = null;

/** What a preview belongs to: the order that placing the ticket would send now, and the bill that it goes to. */
export function cartPricingKey(): string {
  const payload = JSON.stringify(cartOrderPayload());
  const bill = extendedOrder();
  return bill ? `${bill.id} ${bill.update_time} ${payload}` : payload;
}

/**
 * Asks the service what the ticket comes to; `again` also when it has said so, as its offers may have ended since. The
 * promise tells when that is over, whatever came of it.
 */
export function requestCartPreview({ again = false } = {}): Promise<void> {
  if (!state.cart.length || isDevicesBusiness()) {
    const shown = state.cartPreview;
    dropCartPreview();
    if (shown) paintCartPanel();
    return Promise.resolve();
  }
  const key = cartPricingKey();
  const userId = state.boot?.user.id;
  if (!again && state.cartPreview?.key === key && state.cartPreview.data) return Promise.resolve();
  if (pending?.key === key && pending.userId === userId) return pending.promise;

  cancelPendingCartPreview();
  const number = ++state.cartPreviewRequest;
  const isCurrent = () =>
    number === state.cartPreviewRequest &&
    userId === state.boot?.user.id &&
    !state.offlineMode.active &&
    key === cartPricingKey();
  const preview = newPreview(key, userId);
  pending = preview;
  preview.timer = setTimeout(async () => {
    preview.timer = null;
    if (isCurrent()) await readPreview(preview, isCurrent);
    if (pending === preview) pending = null;
    preview.resolve();
  }, PAUSE);
  return preview.promise;
}

/** A register with its own database only asks what its ticket's member has earned. */
function isDevicesBusiness(): boolean {
  if (state.offlineMode.active) return true;
  return offline.localFirstEnabled() && (!!extendedOrder() || !ticketOffersToCheck(state.posData!).length);
}

function newPreview(key: string, userId: number | undefined): PendingPreview {
  let resolve = () => {};
  const promise = new Promise<void>(done => {
    resolve = done;
  });
  return { key, userId, timer: null, controller: new AbortController(), promise, resolve };
}

/**
 * Without an answer the ticket keeps the register's own totals, in which the offers are missing: it asks once more, and
 * then again with the next change.
 */
async function readPreview({ key, controller: { signal } }: PendingPreview, isCurrent: () => boolean): Promise<void> {
  const bill = extendedOrder();
  const ask = () => (bill ? previewOfBill(bill, signal) : previewOfOrder(key, signal));
  try {
    const data = await ask().catch(failure => {
      if (!isCurrent() || state.cartPreview?.data || offline.offlineNetworkFailure(failure)) throw failure;
      return ask();
    });
    if (!isCurrent()) return;
    state.cartPreview = { key, data };
    news.ticketPriced();
  } catch (failure) {
    if (signal.aborted || !isCurrent()) return;
    const hasDatabase = offline.localFirstEnabled();
    if (offline.offlineNetworkFailure(failure) && !hasDatabase) await offline.activateOfflineMode(failure);
    const known = state.cartPreview?.key === key && state.cartPreview.data;
    if (!isCurrent() || known) return;
    state.cartPreview = { key, error: (failure as Error).message };
    // The device's price names what it lacks.
    if (hasDatabase) news.ticketPriced();
  }
}

async function previewOfOrder(body: string, signal: AbortSignal): Promise<OrderPreview> {
  // There, somebody may have pressed "Order" already.
  const hurried = offline.localFirstEnabled() && { backgroundRead: true, timeoutMs: HURRIED_MS };
  const options = { method: 'POST', body, signal, ...hurried };
  return (await api<ReplyTo<'POST /api/orders/preview'>>('/api/orders/preview', options)).data;
}

/** The service previews orders of their own only. By its offers of now, the register tells what its bill comes to more. */
async function previewOfBill(bill: Order, signal: AbortSignal): Promise<OrderPreview> {
  const { data: promotions } = await api<ReplyTo<'GET /api/promotions'>>(`/api/promotions?store_id=${bill.store_id}`, {
    signal,
  });
  const data = state.posData!;
  return addedToBill(bill, { ...data, offlineViews: { ...data.offlineViews, promotions } });
}

export function cancelPendingCartPreview(): void {
  const preview = pending;
  pending = null;
  if (!preview) return;
  preview.controller.abort();
  if (preview.timer === null) return;
  clearTimeout(preview.timer);
  preview.resolve();
}

/** Forgets the service's price, and whatever is still on its way. */
export function dropCartPreview(): void {
  cancelPendingCartPreview();
  state.cartPreview = null;
  state.cartPreviewRequest += 1;
}
