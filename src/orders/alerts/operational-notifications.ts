/*
 * Gathers a store's open orders, low stock and coming reservations, and shows them in a dialog
 * whose rows and figures lead to the place where each is handled. The data comes from the register
 * itself in local-first mode, otherwise from requests whose result is cut to the person's
 * permissions and cached per store. Opening the dialog forces a fresh load, then updates the bell
 * and draws. Rows and figures carry their destination in data-attention and a status or order id
 * in data-of, which a single click handler interprets.
 */
import { isOpenBill } from '../../shared/bills';
import { html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
import { posEntryAllowed } from '../../shell/account/account-checks';
import { currentStore } from '../../shell/current-outlet';
import { closeModal, modal, noteOpening } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { type OperationalNotifications, syncNotificationButton } from '../../shell/navigation/notification-count';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { channelName, titleCase } from '../../shell/texts/name-text';
import { dateTime, storeDateKey } from '../../shell/texts/store-time';
import { offline } from '../../subsystems';
import { viewOrder } from '../detail/order-detail';

/**
 * Any other kitchen status, or none, means that the kitchen isn't busy with the order.
 */
const IN_KITCHEN = ['confirmed', 'preparing', 'ready'];
/**
 * Limits the rows of each section only; the figures at the top still count everything.
 */
const ROWS_SHOWN = 6;

/** What needs attention in the outlet. It is read once in a cache generation, unless forced. */
export async function loadOperationalNotifications(force = false): Promise<OperationalNotifications> {
  // Both are taken before the requests, so a slow reply is stored under the store it was asked
  // for, even if the state has moved on to another.
  const { storeId, cache } = state;
  // The register's data is read afresh on each call: it needs neither the store id nor the cache.
  if (offline.localFirstEnabled()) return fromRegister();
  if (!storeId) return { dashboard: { open_orders: 0, low_stock: [], recent_orders: [] }, reservations: [] };
  const key = `operational-notifications:${storeId}`;
  if (!force && cache[key]) return cache[key] as OperationalNotifications;
  const of = `?store_id=${storeId}`;
  // The two requests don't weigh the same: failing reservations count as none, while a failing
  // dashboard fails the whole load.
  const [dashboard, reservations] = await Promise.all([
    api<ReplyTo<'GET /api/dashboard'>>(`/api/dashboard${of}`),
    can('reservations')
      ? api<ReplyTo<'GET /api/resources/reservations'>>(`/api/resources/reservations${of}`).catch(() => null)
      : null,
  ]);
  // Days are compared, not times, so a booking from earlier today stays until the day is over.
  // Seated or cancelled guests drop out by status.
  const coming = (reservations?.data ?? []).filter(
    ({ status, reservation_time }) =>
      ['pending', 'confirmed'].includes(String(status)) && storeDateKey(reservation_time) >= storeDateKey(),
  );
  // The cut is made before caching, so a cached record reflects the permissions at the time it was
  // loaded.
  const record: OperationalNotifications = { dashboard: whatIsTheirs(dashboard.data), reservations: coming };
  cache[key] = record;
  return record;
}

/** Each row leads to where it is looked after: what somebody may not open there isn't counted. */
function whatIsTheirs(data: OperationalNotifications['dashboard']): OperationalNotifications['dashboard'] {
  // Spreading false adds nothing, so the figures stay as they came where the permission is held;
  // otherwise the later empty values win over those of the data.
  return {
    ...data,
    ...(!can('orders') && { open_orders: 0, recent_orders: [] }),
    ...(!seesStock() && { low_stock: [] }),
  };
}

/**
 * Either permission is enough, because each has a list of its own that a warning can lead to.
 */
const seesStock = (): boolean => can('inventory') || can('ingredients');

function fromRegister(): OperationalNotifications {
  const { orders = [], reservations = [] } = state.posData ?? {};
  const open_orders = orders.filter(isOpenBill).length;
  // All orders are passed on as recent ones, since show() picks out those that still wait. No
  // stock warnings come from this source.
  const dashboard = { open_orders, low_stock: [], recent_orders: orders };
  return { dashboard, reservations: reservations as ComingGuest[] };
}

/** Shows what needs attention; each row leads to where it is looked after. */
export async function openNotifications(): Promise<void> {
  const bell = $<HTMLButtonElement>('#notification-button');
  const sameOwner = noteOwner();
  const isCurrent = noteOpening();
  const open = (isOpening: boolean) => {
    if (!bell) return;
    // A second press during the load would start the same requests again.
    bell.disabled = isOpening;
    bell.setAttribute('aria-expanded', String(isOpening));
  };
  open(true);
  try {
    const [notifications, ingredients] = await Promise.all([loadOperationalNotifications(true), ingredientNames()]);
    // The two checks differ: the bell's count holds for as long as the owner is the same, but the
    // dialog is drawn only while this opening is still the current one.
    if (sameOwner()) syncNotificationButton(notifications);
    if (isCurrent()) show(notifications, ingredients);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    // This runs after a failure too, or the bell would stay disabled.
    open(false);
  }
}

/** Ingredients and items that run out stand in different lists; the warnings don't say which they are of. */
async function ingredientNames(): Promise<string[]> {
  // Without names, whether by permission or by a failed request, the dialog still opens. Warnings
  // then lead to the tracked stock for those who may see the inventory.
  if (!state.storeId || !can('ingredients')) return [];
  const address = `/api/resources/ingredients?store_id=${state.storeId}`;
  const reply = await api<ReplyTo<'GET /api/resources/ingredients'>>(address).catch(() => null);
  return (reply?.data ?? []).map(({ name }) => name);
}

function show({ dashboard = {}, reservations = [] }: OperationalNotifications, ingredients: string[]): void {
  const { open_orders = 0, low_stock = [], recent_orders = [] } = dashboard;
  // An order whose bill is no longer open still waits here as long as the kitchen has it.
  const waiting = recent_orders.filter(order => isOpenBill(order) || isInKitchen(order));
  // The open ones may be older than the newest orders.
  const noneWaiting = open_orders
    ? `${open_orders} order(s) still need attention.`
    : 'No open orders require attention.';
  // Whoever may not see the inventory is sent to the ingredients for everything. Otherwise one
  // ingredient among the rows decides: a row that is none leads to the tracked stock, but a figure
  // over two items, one of them an ingredient, leads to the library. No rows at all lead to the
  // tracked stock.
  const stockAddress = (...rows: StockRow[]) =>
    !can('inventory') || rows.some(({ name }) => ingredients.includes(name))
      ? 'classic/ingredient-library'
      : 'classic/tracking-stock';
  const warnings = low_stock.map(row => stockRow(row, stockAddress(row)));
  const summary = (address: string, label: string, count: number, of = '') =>
    html`<button type="button" class="attention-figure" data-attention="${address}" data-of="${of}"><strong>${number(count)}</strong><span>${tr(label)}</span></button>`;
  const [seesOrders, seesReservations] = [can('orders'), can('reservations')];
  modal({
    title: tr('Operational notifications'),
    subtitle: `${tr('Live priorities for')} ${currentStore()?.name ?? tr('this store')}.`,
    wide: true,
    body: html`<div class="attention-summary">
        ${raw(seesOrders && summary('pos/orders', 'Open orders', Number(open_orders)))}
        ${raw(seesStock() && summary(stockAddress(...low_stock), 'Low stock', low_stock.length))}
        ${raw(seesReservations && summary(reservationsAddress(), 'Reservations', reservations.length, reservations[0]?.status ?? 'pending'))}
      </div>
      ${raw(seesOrders && section('Orders requiring attention', waiting.map(orderRow), noneWaiting))}
      ${raw(seesStock() && section('Stock warnings', warnings, 'Stock is above its warning thresholds.'))}
      ${raw(seesReservations && section('Upcoming reservations', reservations.map(reservationRow), 'No pending or confirmed reservations.'))}`,
    footer: html`<button type="button" class="button" id="close-notifications">${tr('Close')}</button>`,
  });
  // The buttons exist only once modal() has drawn them, so the listeners are added afterwards.
  $('#close-notifications')!.addEventListener('click', () => closeModal());
  for (const button of $$<HTMLElement>('#modal-root [data-attention]'))
    button.addEventListener('click', () => {
      // The meaning of this value depends on the destination: a status for reservations, an
      // order's id for 'order'. It arrives as text, hence the Number() below.
      const { attention, of } = button.dataset;
      closeModal();
      // The register shows reservations of one status, and perhaps of one day.
      if (attention === 'pos/reservations')
        Object.assign(state, { cashierReservationFilter: of, cashierReservationGroup: 'all', reservationDay: 'all' });
      // 'order' is no address: the detail opens over the current page and the hash stays as it is.
      if (attention === 'order') viewOrder(Number(of)).catch(({ message }: Error) => toast(message, 'error'));
      else location.hash = attention!;
    });
}

function section(title: string, rows: Markup[], none: string): Markup {
  return html`<section class="attention-section"><h3>${tr(title)}</h3>
    ${raw(rows.length ? rows.slice(0, ROWS_SHOWN) : html`<p class="quiet">${tr(none)}</p>`)}</section>`;
}

function row(address: string, name: string, line: string, mark: Markup, of: string | number = ''): Markup {
  return html`<button type="button" class="attention-row" data-attention="${address}" data-of="${of}">
    <span><strong data-no-translate>${name}</strong><small>${line}</small></span>${raw(mark)}</button>`;
}

function orderRow(order: RecentOrder): Markup {
  const { id, order_number, table_name, channel, create_time, status, kitchen_status } = order;
  const line = `${table_name || channelName(channel)} · ${dateTime(create_time)}`;
  // The kitchen's status goes before the bill's: an open order that is ready is marked as ready.
  const mark = badge(isInKitchen(order) ? kitchen_status! : status);
  return row(mayUseRegister() ? 'pos/orders' : 'order', order_number, line, mark, id);
}

/** The office has no list of open orders, and none of reservations. */
function mayUseRegister(): boolean {
  return posEntryAllowed() && can('pos');
}

function reservationsAddress(): string {
  return mayUseRegister() ? 'pos/reservations' : 'operations';
}

/**
 * The lists are optional in the record, so each level is freed of undefined before the type of one
 * row can be taken from it.
 */
type RecentOrder = NonNullable<NonNullable<OperationalNotifications['dashboard']>['recent_orders']>[number];
type ComingGuest = NonNullable<OperationalNotifications['reservations']>[number];
type StockRow = NonNullable<NonNullable<OperationalNotifications['dashboard']>['low_stock']>[number];

function stockRow({ name, stock_quantity, symbol, low_stock_threshold }: StockRow, address: string): Markup {
  // Without a symbol the trim removes the space left over after the number.
  const stock = `${number(stock_quantity)} ${symbol ?? ''}`.trim();
  const line = `${stock} ${tr('on hand · threshold')} ${number(low_stock_threshold)}`;
  return row(address, name, line, html`<span class="badge warn">${tr('Review')}</span>`);
}

function reservationRow({ customer_name, reservation_time, party_size, status }: ComingGuest): Markup {
  // A party size of 0 or none is shown as one guest.
  const line = `${dateTime(reservation_time)} · ${number(party_size || 1)} ${tr('guest(s)')}`;
  // The row's own status becomes the register's filter, so that the list it leads to includes this
  // guest.
  return row(reservationsAddress(), customer_name || tr('Guest'), line, badge(String(status)), status);
}

function badge(status: string): Markup {
  const tone = ['ready', 'confirmed'].includes(status) ? 'good' : 'accent';
  return html`<span class="badge ${tone}">${tr(titleCase(status))}</span>`;
}

function isInKitchen({ kitchen_status }: RecentOrder): boolean {
  return IN_KITCHEN.includes(kitchen_status ?? '');
}
