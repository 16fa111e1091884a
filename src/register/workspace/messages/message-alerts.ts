/*
 * Counts the open orders and waiting reservations of an outlet and shows them as short alerts. The
 * counts come either from data that the caller has, or from a load that reads both lists side by
 * side and paints the result into a given element. Open orders are read by cursor, one page after
 * another, unless the register's own database holds them. Results for an owner or an element that
 * is gone are dropped.
 */
import { isOpenBill } from '../../../shared/bills';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Order, Reservation } from '../../../shared/records';
import type { OrderPage } from '../../../shared/requests/service/orders';
import { noteOwner } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api, type RequestOptions } from '../../../shell/request/request';
import { cachedPosRequest, resource } from '../../../shell/request/request-cache';
import { languageText, tr } from '../../../shell/texts/language';
import { dateTime } from '../../../shell/texts/store-time';
import { offline } from '../../../subsystems';

const READ_MS = 5000;
/**
 * For so long, an earlier read of the open orders is used again instead of a new one.
 */
const FRESH_MS = 5000;
const PAGE_SIZE = 100;

const NONE = { en: 'No other alerts.', id: 'Tidak ada peringatan lain.', 'zh-CN': '没有其他提醒。' };
const LOADING = { en: 'Loading other alerts…', id: 'Memuat peringatan lain…', 'zh-CN': '正在加载其他提醒…' };

type Signal = AbortSignal | null;

/** What the alerts count. */
export interface AlertData {
  /**
   * The status is enough for counting, so saved register data and freshly read lists fit alike.
   */
  orders: readonly Pick<Order, 'status'>[];
  reservations?: readonly Pick<Reservation, 'status'>[];
}

export const alertsLoading = (): Markup =>
  html`<p class="quiet" role="status" data-no-translate>${languageText(LOADING)}</p>`;

/** How many orders and reservations still want somebody. */
export function cashierMessageAlerts({ orders, reservations = [] }: AlertData): Markup {
  const open = orders.filter(isOpenBill).length;
  // Reservations in another state than these two need nobody's attention.
  const waiting = reservations.filter(({ status }) => status === 'pending' || status === 'confirmed').length;
  const alerts = [
    open > 0 && `${open} order(s) still need attention.`,
    waiting > 0 && `${waiting} reservation(s) are waiting.`,
  ].filter(alert => alert !== false);
  // A count of zero gets no line, so the notice appears when both are zero. With three open orders
  // and no waiting reservation there is one line.
  if (!alerts.length) return html`<p class="quiet" data-no-translate>${languageText(NONE)}</p>`;
  // The time of drawing, not that of an order: it tells how old the counts are.
  const now = dateTime(Date.now());
  return html`<ol class="message-alerts">${raw(alerts.map(text => html`<li><span>${tr(text)}</span><small class="quiet" data-no-translate>${now}</small></li>`))}</ol>`;
}

/** All open orders of the outlet, page by page; with `offlineReplay` as the service has them, whatever the register keeps. */
export async function readOpenOrders(
  storeId: number,
  signal: Signal,
  more: Pick<RequestOptions, 'offlineReplay' | 'backgroundRead' | 'timeoutMs'> = {},
): Promise<Order[]> {
  // A register's own database tells no cursor, and the register has all of them.
  if (offline.localFirstEnabled() && !more.offlineReplay) return offline.offlineData()?.orders.filter(isOpenBill) ?? [];
  // Orders may move between pages while these are read. Keyed by id, one that comes twice is
  // counted once, in its later form.
  const orders = new Map<number, Order>();
  const query = `store_id=${storeId}&view=pos-floor&flow=open&page_size=${PAGE_SIZE}`;
  // What the caller gives comes last and so wins over these defaults, for example a longer
  // timeout.
  const options: RequestOptions = { timeoutMs: READ_MS, backgroundRead: true, cache: 'no-store', signal, ...more };
  let cursor = '';
  for (;;) {
    // The first page is asked for without a cursor. With 230 open orders, full pages would bring
    // 100, 100 and 30.
    const next = cursor && `&cursor=${encodeURIComponent(cursor)}`;
    const { data, meta } = await api<OrderPage>(`/api/orders?${query}${next}`, options);
    for (const order of data) orders.set(order.id, order);
    const following = String(meta?.next_cursor ?? '');
    // When the signal is aborted between pages, the result is what has been read so far, so a
    // caller with a signal must not take it for complete.
    if (!following || signal?.aborted) return [...orders.values()];
    // A service that answers with the cursor it was just given would keep this loop going for
    // ever.
    if (following === cursor) throw new Error(tr('Request failed.'));
    cursor = following;
  }
}

/** Fills the alerts' place. A failure is told there, with a way to try again. */
export async function loadCashierMessageAlerts(
  storeId: number,
  force: boolean,
  host: HTMLElement,
  signal: Signal,
): Promise<void> {
  // Taken before the reads begin, so that a change of owner during them is noticed.
  const sameOwner = noteOwner();
  const isShown = () => sameOwner() && host.isConnected;
  draw(host, alertsLoading());
  try {
    // If one of the two reads fails, neither count is shown: half of them would look like the
    // whole.
    const [orders, reservations] = await Promise.all([readOrders(storeId, force, signal), readReservations(signal)]);
    if (isShown()) draw(host, cashierMessageAlerts({ orders, reservations }));
  } catch (failure) {
    if (!isShown()) return;
    draw(
      host,
      html`<p role="status">${tr((failure as Error).message)}</p><button type="button" class="button">${tr('Retry')}</button>`,
    );
    // Trying again forces the orders past the cache. It starts by drawing the loading text, which
    // also takes this button away, so a second press can't start another load.
    const retry = () => void loadCashierMessageAlerts(storeId, true, host, signal);
    host.querySelector('button')!.addEventListener('click', retry);
  }
}

async function readOrders(storeId: number, force: boolean, signal: Signal): Promise<Order[]> {
  // Without the right to see orders, the count is zero and no request goes out that would be
  // refused and hide the reservations too.
  if (!can('orders')) return [];
  const read = () => readOpenOrders(storeId, signal);
  // The outlet is part of the key, or one outlet would be shown the orders of another.
  return cachedPosRequest(`messageOpenOrders:${storeId}`, force, read, FRESH_MS, signal);
}

async function readReservations(signal: Signal): Promise<Reservation[]> {
  if (!can('reservations')) return [];
  const read = <Reply>(url: string) => api<Reply>(url, { timeoutMs: READ_MS, backgroundRead: true, signal });
  return resource('reservations', false, '', read, signal);
}
