import { isOpenBill } from '../../shared/bills';
import { html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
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
import { dateTime } from '../../shell/texts/store-time';
import { offline } from '../../subsystems';

const IN_KITCHEN = ['confirmed', 'preparing', 'ready'];
const ROWS_SHOWN = 6;

/** What needs attention in the outlet. It is read once in a cache generation, unless forced. */
export async function loadOperationalNotifications(force = false): Promise<OperationalNotifications> {
  const { storeId, cache } = state;
  if (offline.localFirstEnabled()) return fromRegister();
  if (!storeId) return { dashboard: { open_orders: 0, low_stock: [], recent_orders: [] }, reservations: [] };
  const key = `operational-notifications:${storeId}`;
  if (!force && cache[key]) return cache[key] as OperationalNotifications;
  const of = `?store_id=${storeId}`;
  const [dashboard, reservations] = await Promise.all([
    api<ReplyTo<'GET /api/dashboard'>>(`/api/dashboard${of}`),
    can('reservations')
      ? api<ReplyTo<'GET /api/resources/reservations'>>(`/api/resources/reservations${of}`).catch(() => null)
      : null,
  ]);
  const coming = (reservations?.data ?? []).filter(({ status }) => ['pending', 'confirmed'].includes(String(status)));
  const record: OperationalNotifications = { dashboard: dashboard.data ?? {}, reservations: coming };
  cache[key] = record;
  return record;
}

function fromRegister(): OperationalNotifications {
  const { orders = [], reservations = [] } = state.posData ?? {};
  const open_orders = orders.filter(isOpenBill).length;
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
    bell.disabled = isOpening;
    bell.setAttribute('aria-expanded', String(isOpening));
  };
  open(true);
  try {
    const notifications = await loadOperationalNotifications(true);
    if (sameOwner()) syncNotificationButton(notifications);
    if (isCurrent()) show(notifications);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    open(false);
  }
}

function show({ dashboard = {}, reservations = [] }: OperationalNotifications): void {
  const { open_orders = 0, low_stock = [], recent_orders = [] } = dashboard;
  const waiting = recent_orders.filter(order => isOpenBill(order) || isInKitchen(order));
  const summary = (address: string, label: string, count: number) =>
    html`<button type="button" class="attention-figure" data-attention="${address}"><strong>${number(count)}</strong><span>${tr(label)}</span></button>`;
  modal({
    title: tr('Operational notifications'),
    subtitle: `${tr('Live priorities for')} ${currentStore()?.name ?? tr('this store')}.`,
    wide: true,
    body: html`<div class="attention-summary">
        ${raw(summary('pos/orders', 'Open orders', Number(open_orders)))}
        ${raw(summary('classic/tracking-stock', 'Low stock', low_stock.length))}
        ${raw(summary('operations', 'Reservations', reservations.length))}
      </div>
      ${raw(section('Orders requiring attention', waiting.map(orderRow), 'No open orders require attention.'))}
      ${raw(section('Stock warnings', low_stock.map(stockRow), 'Stock is above its warning thresholds.'))}
      ${raw(section('Upcoming reservations', reservations.map(reservationRow), 'No pending or confirmed reservations.'))}`,
    footer: html`<button type="button" class="button" id="close-notifications">${tr('Close')}</button>`,
  });
  $('#close-notifications')!.addEventListener('click', () => closeModal());
  for (const button of $$<HTMLElement>('#modal-root [data-attention]'))
    button.addEventListener('click', () => {
      closeModal();
      location.hash = button.dataset['attention']!;
    });
}

function section(title: string, rows: Markup[], none: string): Markup {
  return html`<section class="attention-section"><h3>${tr(title)}</h3>
    ${raw(rows.length ? rows.slice(0, ROWS_SHOWN) : html`<p class="quiet">${tr(none)}</p>`)}</section>`;
}

function row(address: string, name: string, line: string, mark: Markup): Markup {
  return html`<button type="button" class="attention-row" data-attention="${address}">
    <span><strong data-no-translate>${name}</strong><small>${line}</small></span>${raw(mark)}</button>`;
}

function orderRow(order: RecentOrder): Markup {
  const { order_number, table_name, channel, create_time, status, kitchen_status } = order;
  const line = `${table_name || channelName(channel)} · ${dateTime(create_time)}`;
  return row('pos/orders', order_number, line, badge(isInKitchen(order) ? kitchen_status! : status));
}

type RecentOrder = NonNullable<NonNullable<OperationalNotifications['dashboard']>['recent_orders']>[number];
type ComingGuest = NonNullable<OperationalNotifications['reservations']>[number];
type StockRow = NonNullable<NonNullable<OperationalNotifications['dashboard']>['low_stock']>[number];

function stockRow({ name, stock_quantity, symbol, low_stock_threshold }: StockRow): Markup {
  const stock = `${number(stock_quantity)} ${symbol ?? ''}`.trim();
  const line = `${stock} ${tr('on hand · threshold')} ${number(low_stock_threshold)}`;
  return row('classic/tracking-stock', name, line, html`<span class="badge warn">${tr('Review')}</span>`);
}

function reservationRow({ customer_name, reservation_time, party_size, status }: ComingGuest): Markup {
  const line = `${dateTime(reservation_time)} · ${number(party_size || 1)} ${tr('guest(s)')}`;
  return row('operations', customer_name || tr('Guest'), line, badge(String(status)));
}

function badge(status: string): Markup {
  const tone = ['ready', 'confirmed'].includes(status) ? 'good' : 'accent';
  return html`<span class="badge ${tone}">${tr(titleCase(status))}</span>`;
}

function isInKitchen({ kitchen_status }: RecentOrder): boolean {
  return IN_KITCHEN.includes(kitchen_status ?? '');
}
