/*
 * Answers the office's order list: one page of orders, cut down to the fields a list shows, and
 * totals over everything found. The query is turned into one filter, which the count, the page and
 * the status counts share, so that they agree with each other. Cancelled orders take a path of
 * their own, with another search, sort and set of fields, and return without chart totals.
 */
import type { Context } from 'hono';
import { PAID } from '../../src/shared/bills';
import type { QueryOf } from '../../src/shared/requests/service';
import type { OrderPage } from '../../src/shared/requests/service/orders';
import type { OrderRow } from './bills';
import { reportRange } from './rows/report-range';
import type { RequestContext, Service } from './service';
import type { RecordFilter } from './store/record-filter';

/**
 * There is no entry for 'all', so looking that flow up gives undefined and no list of statuses.
 */
const FLOWS: Record<string, string[]> = {
  open: ['open', 'confirmed', 'preparing', 'ready', 'partially_paid'],
  paid: [...PAID],
  cancelled: ['cancelled'],
};
const SEARCHED = ['order_number', 'local_order_number', 'member_name', 'table_name', 'staff_name', 'sales_type_name'];

/** What the office's lists tell of an order. */
const LISTED_FIELDS = [
  ...['id', 'order_number', 'guest_count', 'create_time', 'member_name', 'table_name', 'table_names', 'channel'],
  ...['status', 'grand_total', 'paid_total', 'staff_name', 'sales_type_name'],
];
/**
 * Many of these names exist only after cancelledOrder has added them. A new column has to be put
 * in both places, as partOf drops what isn't listed here.
 */
const CANCELLED_FIELDS = [
  ...['id', 'order_number', 'cancellation_checkout_time', 'cancelled_time', 'cancellation_type', 'sales_type_name'],
  ...['channel', 'report_table_names', 'table_name', 'guest_count', 'item_count', 'report_subtotal'],
  ...['report_discount_total', 'report_fee_total', 'report_tax_total', 'report_tip_total', 'report_total'],
  ...['cancellation_refunded_amount', 'cancellation_cashier_name', 'staff_name', 'cancellation_admin_name'],
  'cancellation_reason',
];

/** A page of the office's order history, with what its charts show of all that was found. */
export function officeOrders(
  { records }: Service,
  c: Context<RequestContext>,
  store: number | number[],
  { flow = 'all', q = '', page, page_size, cancellation_type, date }: { [Name in QueryOf<'GET /api/orders'>]?: string },
): OrderPage {
  const isCancelled = flow === 'cancelled';
  // With a list of stores no single id is equal to it, so the time zone falls back to
  // Asia/Jakarta.
  const timezone = c.var.account.stores.find(({ id }) => id === store)?.timezone ?? 'Asia/Jakarta';
  const { start, end } = reportRange(date && date !== 'all' ? { anchor: date } : {}, timezone);
  // The date narrows cancelled orders only, by when they were cancelled. In other flows it is
  // ignored.
  const where: RecordFilter['where'] = {
    status: FLOWS[flow],
    ...(isCancelled && date && date !== 'all' && { cancelled_time: { from: start, below: end } }),
    ...(cancellation_type && cancellation_type !== 'all' && { cancellation_type }),
  };
  const search = { text: q.trim(), in: isCancelled ? [...SEARCHED, 'cancellation'] : SEARCHED };
  const filter = { store, where, search };
  const size = Math.min(100, Number(page_size));
  // At least one page, even when nothing is found, so that the page asked for can be held between
  // 1 and this.
  const last = Math.max(1, Math.ceil(records.count('orders', filter) / size));
  // With 45 orders and 20 to a page the last is 3: page 9 becomes 3, while 0, a negative number or
  // text becomes 1.
  const wanted = Math.min(last, Math.max(1, Number(page) || 1));
  const found = records.page<OrderRow>(
    'orders',
    { ...filter, sort: isCancelled ? '-cancelled_time' : '-create_time' },
    wanted,
    size,
  );
  if (isCancelled) return { ...found, data: found.data.map(order => partOf(cancelledOrder(order), CANCELLED_FIELDS)) };

  // This replaces the whole where, cancellation type included. For 'all' it names the open and
  // paid statuses, which keeps cancelled orders out of the channel totals though they are in the
  // list.
  const sold = { ...filter, where: { status: FLOWS[flow] ?? [...FLOWS.open!, ...FLOWS.paid!] } };
  const meta = {
    ...found.meta,
    status_counts: records.groups('orders', filter, 'status', 'grand_total').map(({ label, count }) => ({
      label,
      value: count,
    })),
    channel_totals: records
      .groups('orders', sold, 'channel', 'grand_total')
      .map(({ label, sum }) => ({ label, value: sum }))
      .sort((one, other) => other.value - one.value),
  };
  return { data: found.data.map(order => partOf(order, LISTED_FIELDS)), meta };
}

/** Lists don't tell all of an order. */
export function partOf(order: object, names: string[]): OrderRow {
  // Names that the order lacks are left out, not filled with null.
  return Object.fromEntries(Object.entries(order).filter(([name]) => names.includes(name))) as unknown as OrderRow;
}

/**
 * Gives a cancelled order the flat names its list uses. Without a payment the checkout time is
 * null, and without cancellation details the refund is 0. Items are counted by quantity: lines of
 * 2 and 1 make 3.
 */
function cancelledOrder(order: OrderRow) {
  const { cancellation, payments, lines } = order;
  return {
    ...order,
    cancellation_checkout_time: payments[0]?.paid_time ?? null,
    report_table_names: order.table_names?.join(', '),
    item_count: lines.reduce((count, { quantity }) => count + quantity, 0),
    report_subtotal: order.subtotal,
    report_discount_total: order.discount_total,
    report_fee_total: order.fee_total,
    report_tax_total: order.tax_total,
    report_tip_total: order.tip_total,
    report_total: order.grand_total,
    cancellation_refunded_amount: cancellation?.paid_before ?? 0,
    cancellation_cashier_name: cancellation?.cashier_name,
    cancellation_admin_name: cancellation?.admin_name,
    cancellation_reason: cancellation?.reason,
  };
}
