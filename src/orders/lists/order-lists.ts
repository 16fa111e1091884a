/*
 * Draws the orders screen. renderOrders chooses between the operations report, the cancelled
 * orders and the list built here. For that list, renderOrderList reads a page, keeps its number in
 * state, and gives the markup to drawOrderList together with itself as the way to draw again. A
 * reply without meta first goes through pageOfAll, which filters, pages and sums up in the
 * browser, so that the drawing code below sees one shape only. orderRows is exported and draws the
 * table from the orders it is given, without reading state.backofficeOrderFilter or the page.
 */
import { isOpenBill, isSettledBill, shownStatus } from '../../shared/bills';
import { esc, html, type Markup, raw } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import { type Column, tableMarkup } from '../../shared/screen/data-table';
import { pageOf, rowsOf } from '../../shared/screen/pager';
import { androidPosHost } from '../../shell/android-host';
import { currentStore } from '../../shell/current-outlet';
import { noteOwner } from '../../shell/late-replies';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { channelName, titleCase } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework, offline, registerCatalog, reports, workspace } from '../../subsystems';
import { renderCancelledOrders } from './cancelled-orders';
import { drawOrderList, listPager, searchField } from './list-page';
import { PAGE_SIZE, type PageMeta, readOrderPage } from './list-reads';
import { legacyReportNav } from './report-tabs';

interface OrderPage {
  data: Order[];
  /** Missing from an older service, which sends every order. */
  meta?: PageMeta & { status_counts: Share[]; channel_totals: Share[] };
}

/**
 * The label is a raw key, such as a status or a channel; charts turns it into a name.
 */
interface Share {
  label: string;
  value: number;
}

/** The orders of the outlet, or those that were cancelled; the report of the same orders takes its place where there is one. */
export async function renderOrders(force = false): Promise<unknown> {
  const isCancelled = state.backofficeOrderFilter === 'cancelled';
  // The report is left aside on the Android host, at the address #orders/legacy, and where its
  // script has not set the global.
  const report = globalThis.NalvoOperationsReports;
  if (!androidPosHost() && report && location.hash !== '#orders/legacy') {
    // Kept now, because isCurrent is asked later, when the address may already be another one.
    const { hash } = location;
    const sameOwner = noteOwner();
    // A session and a current outlet must be there by now. The fields after the spread win over a
    // service of the same name; those before it would lose.
    return report.render({
      group: 'order',
      kind: isCancelled ? 'cancelled' : 'history',
      store: currentStore()!,
      userId: state.boot!.user.id,
      again: force,
      ...services,
      esc,
      nav: legacyReportNav,
      // Route and owner alone would not do: #orders and #orders/cancelled can share both, and only
      // the address tells them apart.
      isCurrent: () => state.route === 'orders' && sameOwner() && location.hash === hash,
      now: offline.trustedClockNow,
    });
  }
  return isCancelled ? renderCancelledOrders() : renderOrderList();
}

async function renderOrderList(): Promise<void> {
  const filter = state.backofficeOrderFilter || 'all';
  // Undefined means that another read has begun or the screen was left: nothing is drawn and the
  // page number stays. A failure that still matters is thrown to the caller.
  const reply = await readOrderPage<OrderPage>(filter);
  if (!reply) return;
  const { data, meta } = reply.meta ? (reply as Required<OrderPage>) : pageOfAll(reply.data, filter);
  // The page that came back may differ from the one asked for, so the next read starts from a page
  // that exists: 9 becomes 2 when there are only two.
  state.backofficeOrderPage = meta.page;
  drawOrderList({
    name: 'order-history',
    render: renderOrderList,
    searchAfterMs: 200,
    content: html`${raw(legacyReportNav('order'))}
      ${raw(head())}
      ${raw(filterTabs(filter))}
      ${raw(!reply.meta && outdatedNotice())}
      ${raw(framework.insightGrid(charts(meta)))}
      <section class="card list-card">
        <div class="list-filters">${raw(searchField('Search order, member, table'))}
          <span class="count">${meta.total} ${tr('orders')}</span>
          <button type="button" class="button" data-action="refresh-orders">↻ ${tr('Refresh')}</button></div>
        ${raw(orderRows(data))}${raw(listPager(meta))}
      </section>`,
  });
}

/** What the service would have answered, from all orders. */
function pageOfAll(orders: Order[], filter: string): Required<OrderPage> {
  // Lowered and trimmed once here, not again for each order.
  const search = (state.backofficeOrderSearch ?? '').toLowerCase().trim();
  const found = orders.filter(order => isOfFlow(order, filter) && workspace.cashierOrderMatchesSearch(order, search));
  // With 60 orders found and page 9 wanted, this gives page 2 of 2, and rowsOf then takes the 51st
  // to the 60th.
  const page = pageOf(found.length, state.backofficeOrderPage ?? 1, PAGE_SIZE);
  // A cancelled order adds nothing to its channel, while an unpaid one counts in full, as the
  // subtitle of the chart says.
  const worthOf = ({ status, grand_total }: Order) => (status === 'cancelled' ? 0 : grand_total);
  // Labels stay raw keys here, because charts names them afterwards, just as it does with those of
  // the service.
  const asIs = (key: string) => key;
  // Total and sums come from all orders found, not from the 50 on the page.
  return {
    data: rowsOf(found, page),
    meta: {
      page: page.page,
      page_count: page.pages,
      total: found.length,
      status_counts: framework.countEntries(found, ({ status }) => status, asIs),
      channel_totals: reports.sumEntries(found, ({ channel }) => channel, worthOf, asIs),
    },
  };
}

/**
 * Whatever is neither "all" nor "open" is taken as paid. Cancelled orders have left for their own
 * list in renderOrders.
 */
function isOfFlow(order: Order, filter: string): boolean {
  if (filter === 'all') return true;
  return filter === 'open' ? isOpenBill(order) : isSettledBill(order);
}

function head(): Markup {
  return framework.pageHead(
    tr('Sales flow'),
    tr('Orders'),
    tr('Every ticket from first item to final payment.'),
    html`<a class="button primary with-sign" href="${registerCatalog.posEntryHref()}">${raw(framework.signed('＋', tr('New sale')))}</a>`,
  );
}

/**
 * The keys are also the flow sent to the service, and their order is the order of the tabs. The
 * labels are translated only when drawn.
 */
const FILTERS = { all: 'All orders', open: 'Open', paid: 'Paid' };

/**
 * aria-pressed needs the word true or false, so the comparison is turned into text.
 */
function filterTabs(filter: string): Markup {
  const buttons = Object.entries(FILTERS).map(
    ([key, label]) =>
      html`<button type="button" data-order-filter="${key}" class="${key === filter && 'active'}" aria-pressed="${String(key === filter)}">${tr(label)}</button>`,
  );
  // Cancelled orders are a link and not a fourth filter button, as they have an address of their
  // own.
  return html`<div class="order-flows"><div class="tabs">${raw(buttons)}</div><a href="#orders/cancelled">${tr('Cancelled orders')}</a></div>`;
}

function outdatedNotice(): Markup {
  return html`<aside class="note warn" role="note"><strong>${tr('Server update required')}</strong><p>${tr('Order history is limited until the POS server is restarted with the latest version.')}</p></aside>`;
}

/**
 * The first chart counts orders and the second adds up money, which is why only the second gets
 * idr.
 */
function charts({ status_counts, channel_totals }: Required<OrderPage>['meta']): Markup[] {
  const named = (entries: Share[], nameOf = titleCase) =>
    entries.map(({ label, value }) => ({ label: nameOf(label), value }));
  return [
    reports.donutChart('Order status', 'All matching sales orders', named(status_counts), 'Orders'),
    reports.barChart(
      'Order value by channel',
      'Cancelled tickets excluded; includes unpaid bills',
      named(channel_totals, channelName),
      idr,
    ),
  ];
}

/** The table of these orders, in the order in which they are given. */
export function orderRows(orders: readonly Order[]): Markup {
  return tableMarkup(orders, {
    tr,
    columns: columns(),
    // The id ends up in data-row, by which a row is found again.
    id: ({ id }) => id,
    empty: framework.empty(tr('No orders found'), tr('Start a new sale when your first guest is ready.')),
    // The buttons only carry the id of the order; no handler is attached here.
    actions: ({ id }) =>
      html`<button type="button" data-view-order="${id}">${tr('View')}</button><button type="button" data-print-order="${id}">${tr('Print')}</button>`,
  });
}

/**
 * Built on each call, so that the titles follow the language in use at that moment.
 */
function columns(): Column<Order>[] {
  // Both parts go in as they are, so they must be finished markup; plain text has to pass through
  // html first.
  const twoLines = (first: Markup, second: Markup) => html`${raw(first)}<small>${raw(second)}</small>`;
  return [
    {
      title: tr('Order'),
      // A missing guest count reads "0 guests". Number also lets a "1" that came as text choose
      // the singular.
      cell: ({ order_number, guest_count }) =>
        twoLines(
          html`<strong data-no-translate>${order_number}</strong>`,
          html`${guest_count ?? 0} ${tr(Number(guest_count) === 1 ? 'guest' : 'guests')}`,
        ),
    },
    { title: tr('Time'), cell: ({ create_time }) => html`${dateTime(create_time)}` },
    {
      title: tr('Guest / table'),
      cell: ({ member_name, table_name }) => twoLines(named(member_name, 'Walk-in'), named(table_name, 'No table')),
    },
    { title: tr('Channel'), cell: ({ channel }) => html`${channelName(channel)}` },
    { title: tr('Status'), cell: ({ status }) => framework.statusBadge(shownStatus(status)) },
    {
      title: tr('Total'),
      figure: true,
      // Part payments show too: with 20000 paid of 50000, the total stands above and the 20000
      // below. Zero or nothing paid reads "Unpaid".
      cell: ({ grand_total, paid_total }) =>
        twoLines(
          html`${idr(grand_total)}`,
          paid_total ? html`${idr(paid_total)} ${tr('paid')}` : html`${tr('Unpaid')}`,
        ),
    },
  ];
}

/**
 * A name is data and is kept from translation, while the words in its place are translated. An
 * empty name counts as none.
 */
function named(name: string | undefined, otherwise: string): Markup {
  return name ? html`<span data-no-translate>${name}</span>` : html`${tr(otherwise)}`;
}
