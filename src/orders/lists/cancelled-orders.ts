/*
 * Draws the report of cancelled orders, with a type filter, a cancellation day, a search and a
 * pager. Filters and page number live in the shared state: a render reads them, asks for one page
 * and hands the markup to drawOrderList. That function binds the controls, which write to the
 * state and call the render again. The table turns missing values into dashes and older
 * cancellations without a type into a wording of their own.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import { type Column, tableMarkup } from '../../shared/screen/data-table';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import { channelName } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework } from '../../subsystems';
import { drawOrderList, listPager, searchField } from './list-page';
import { type PageMeta, readOrderPage } from './list-reads';
import { legacyReportNav } from './report-tabs';

/**
 * The fields are optional, so a cell has to cope with a missing one. The column helpers below do
 * that.
 */
interface CancelledOrder extends Order {
  cancellation_checkout_time?: number | null;
  cancelled_time?: number | null;
  cancellation_type?: 'before_payment' | 'after_payment' | '' | null;
  report_table_names?: string;
  item_count?: number;
  report_subtotal?: number;
  report_discount_total?: number;
  report_fee_total?: number;
  report_tax_total?: number;
  report_tip_total?: number;
  report_total?: number;
  cancellation_refunded_amount?: number;
  cancellation_cashier_name?: string;
  cancellation_admin_name?: string;
  cancellation_reason?: string;
}

interface CancelledPage {
  data: CancelledOrder[];
  meta?: PageMeta;
}

/**
 * The keys are both the option values and the filter sent to the server. typeText uses the same
 * words for the table's cells.
 */
const TYPES = {
  all: 'Cancellation type (View All)',
  before_payment: 'Before payment',
  after_payment: 'After payment',
};

/** Who cancelled what, when and why, with what the bills were worth. */
export async function renderCancelledOrders(): Promise<void> {
  const type = state.cancellationTypeFilter || 'all';
  const day = state.cancellationDate ?? '';
  // A cleared date field leaves an empty text, which is sent as "all", so orders of any day are
  // asked for.
  const reply = await readOrderPage<CancelledPage>('cancelled', { cancellation_type: type, date: day || 'all' });
  // Nothing is drawn without a reply, or if another order list was chosen during the wait. The
  // filter must therefore already be "cancelled" when this is called.
  if (!reply || state.backofficeOrderFilter !== 'cancelled') return;
  // Without meta the rows count as the whole list: 12 rows give page 1 of 1 and a total of 12.
  const { data, meta = { page: 1, page_count: 1, total: data.length } } = reply;
  state.backofficeOrderPage = meta.page;
  const types = Object.entries(TYPES).map(
    ([key, label]) => html`<option value="${key}"${key === type && ' selected'}>${tr(label)}</option>`,
  );
  drawOrderList({
    name: 'cancelled-orders',
    render: renderCancelledOrders,
    searchAfterMs: 250,
    choices: {
      // These handlers are bound at the first drawing and stay while the list is only patched, so
      // they write to the shared state and hold nothing from a single render.
      type: value => (state.cancellationTypeFilter = value),
      day: value => (state.cancellationDate = value),
    },
    content: html`${raw(legacyReportNav('order'))}
      ${raw(framework.pageHead(tr('Report'), tr('Cancelled orders'), tr('Original orders and payment history are retained. Cancelled sales are excluded from sales totals.')))}
      <div class="order-flows"><nav class="tabs"><a href="#orders">${tr('Order history')}</a><a href="#orders/cancelled" class="active" aria-current="page">${tr('Cancelled orders')}</a></nav></div>
      <section class="card list-card">
        <div class="list-filters">${raw(searchField('Search order, reason or approver'))}
          <label class="field"><select name="type" aria-label="${tr('Cancellation type')}">${raw(types)}</select></label>
          <label class="field"><span class="quiet">${tr('Cancelled at')}</span><input type="date" name="day" value="${day}"></label>
          <button type="button" class="button" data-order-page="1">${tr('Refresh')}</button>
          <span class="count">${meta.total} ${tr('orders')}</span></div>
        <div class="wide-table">${raw(table(data))}</div>${raw(listPager(meta))}
      </section>`,
  });
}

function table(rows: CancelledOrder[]): Markup {
  return tableMarkup(rows, {
    tr,
    columns: columns(),
    id: ({ id }) => id,
    empty: html`${tr('No cancelled orders found.')}`,
    actions: ({ id }) => html`<button type="button" data-view-order="${id}">${tr('View')}</button>`,
  });
}

type Cell = (row: CancelledOrder) => string | number | null | undefined;

function columns(): Column<CancelledOrder>[] {
  const column = (title: string, cell: Cell, more: Partial<Column<CancelledOrder>> = {}) => ({
    title: tr(title),
    // Null, undefined, an empty text and a bare 0 all become a dash. The figure columns pass
    // formatted text instead of the raw number.
    cell: (row: CancelledOrder) => html`${cell(row) || '—'}`,
    ...more,
  });
  const words = (title: string, cell: Cell) => column(title, cell, { isName: true });
  const figure = (title: string, cell: Cell) => column(title, cell, { figure: true });
  // A missing or zero time is handed on unformatted, so that the column shows a dash and not a
  // date.
  const time = (value: number | null | undefined) => value && dateTime(value);
  return [
    {
      ...words('Order', ({ order_number }) => order_number),
      cell: ({ order_number }) => html`<strong>${order_number}</strong>`,
    },
    column('Checkout', row => time(row.cancellation_checkout_time)),
    column('Cancelled at', row => time(row.cancelled_time)),
    column('Cancellation type', ({ cancellation_type }) => tr(typeText(cancellation_type))),
    words('Channel', ({ sales_type_name, channel }) => sales_type_name || channelName(channel)),
    words('Tables', ({ report_table_names, table_name }) => report_table_names || table_name),
    figure('Guests', ({ guest_count }) => number(guest_count)),
    figure('Quantity', ({ item_count }) => number(item_count)),
    figure('Subtotal', row => idr(row.report_subtotal)),
    figure('Discount', row => idr(row.report_discount_total)),
    figure('Extra fees', row => idr(row.report_fee_total)),
    figure('Tax', row => idr(row.report_tax_total)),
    figure('Tip', row => idr(row.report_tip_total)),
    figure('Original total', row => idr(row.report_total)),
    figure('Reversed payment', row => row.cancellation_type && idr(row.cancellation_refunded_amount)),
    words('Cashier', row => row.cancellation_cashier_name || row.staff_name),
    words('Approved by', row => row.cancellation_admin_name),
    column('Written reason', row => row.cancellation_reason, { isName: true, className: 'reason' }),
  ];
}

function typeText(type: CancelledOrder['cancellation_type']): string {
  // Null, an empty text and a code that TYPES doesn't know give the same words. They are returned
  // untranslated, and the column translates them.
  return type ? (TYPES[type] ?? 'Legacy / linked bill') : 'Legacy / linked bill';
}
