/*
 * Cuts a list of orders down in stages: by outlet and open state, then to a day, then by the
 * remaining filters, and last to one page. The choices offered for cashiers, statuses and channels
 * come from the day stage, so picking one filter doesn't hide the other choices. The query is
 * untyped, so its values pass through text() or Number() before they are compared, except for the
 * exact checks such as openOnly.
 */
import type { Order } from '../../src/shared/records';
import { wallClock } from '../../src/shared/time/wall-clock';

type Query = Record<string, unknown>;

const CLOSED = new Set(['paid', 'completed', 'cancelled']);

/** A page of the order list with what its filters offer; the service and the register's own database answer alike. */
export function orderHistory(orders: Order[], query: Query) {
  const timeZone = text(query.timezone) || undefined;
  const dayOf = ({ create_time }: Order) => wallClock(create_time, timeZone).slice(0, 10);
  // The filters make a new array, so sorting in place leaves the caller's list alone. Newest first
  // matters below: the first entry gives the latest day, and find() stops at the newest match.
  const inStore = orders
    .filter(({ store_id }) => !query.store_id || store_id === Number(query.store_id))
    .filter(({ status }) => query.openOnly !== true || !CLOSED.has(status))
    .sort((a, b) => b.create_time - a.create_time);
  const latest_date = inStore[0] ? dayOf(inStore[0]) : '';
  // A search under "latest" may move the day back: if only an order of 1 March matches and the
  // latest day is 2 March, 1 March is shown. Without a match it stays at the latest day.
  const sought = seeksOlder(query) && inStore.find(order => matches(order, query, dayOf(order)));
  const latest = sought ? dayOf(sought) : latest_date;
  const date = query.date === 'latest' ? latest : text(query.date) || 'all';
  const ofDay = inStore.filter(order => date === 'all' || dayOf(order) === date);
  const found = ofDay.filter(order => matches(order, query, dayOf(order)));
  const size = Math.max(1, Number(query.page_size) || 8);
  const page_count = Math.max(1, Math.ceil(found.length / size));
  // A page past the end becomes the last one, and an empty result still has page 1. Three orders
  // at size 2 make two pages, the second with one order.
  const page = Math.min(page_count, Math.max(1, Number(query.page) || 1));
  return {
    data: found.slice((page - 1) * size, page * size),
    meta: {
      date,
      latest_date,
      cashiers: unique(ofDay.map(({ staff_name }) => staff_name)),
      statuses: unique(ofDay.map(({ status }) => status)),
      channels: salesTypes(ofDay),
      page,
      page_count,
      total: found.length,
    },
  };
}

/** Whoever brings a receipt back may have bought on any day: the newest one that has it is shown. */
export function seeksOlder({ date, q }: Query): boolean {
  return date === 'latest' && !!text(q).trim();
}

function matches(order: Order, query: Query, day: string): boolean {
  // "all" and a missing value both become empty, which switches that filter off.
  const wanted = (name: string) => (query[name] === 'all' ? '' : text(query[name]));
  return (
    (!wanted('cashier') || order.staff_name === wanted('cashier')) &&
    (!wanted('status') || settled(order.status) === settled(wanted('status'))) &&
    (!wanted('payment') || paymentState(order) === wanted('payment')) &&
    (!wanted('sales_type_id') || order.sales_type_id === Number(wanted('sales_type_id'))) &&
    (!wanted('channel') || order.channel === wanted('channel')) &&
    (!wanted('flow') || (wanted('flow') === 'paid' ? settled(order.status) === 'paid' : !CLOSED.has(order.status))) &&
    searchedText(order, day).includes(text(query.q).trim().toLowerCase())
  );
}

/** Also the numbers as registers show them: the day, and five digits. */
function searchedText(order: Order, day: string): string {
  // "A1" of 2026-03-01 is also found as "Order No.2026030100001". Only digits after the last
  // hyphen count; without any, the id stands in.
  const { order_number, local_order_number, server_order_number, id } = order;
  const { member_name, table_name, staff_name, sales_type_name } = order;
  const numbers = [order_number, local_order_number, server_order_number].filter(Boolean) as string[];
  const shown = numbers.map(number => {
    const digits = number.split('-').at(-1)!.replace(/\D/g, '') || String(id);
    return `Order No.${day.replaceAll('-', '')}${digits.padStart(5, '0').slice(-5)}`;
  });
  return [...numbers, ...shown, member_name, table_name, staff_name, sales_type_name].join(' ').toLowerCase();
}

/** Two names of the same. */
function settled(status: string): string {
  return status === 'completed' ? 'paid' : status;
}

/**
 * An empty result matches no payment filter. The 0.009 absorbs fractions left by floating-point
 * sums.
 */
function paymentState({ status, paid_total, grand_total }: Order): string {
  if (settled(status) === 'paid') return 'paid';
  if (status === 'cancelled' || paid_total + 0.009 >= grand_total) return '';
  return paid_total > 0 ? 'partial' : 'unpaid';
}

function salesTypes(orders: Order[]) {
  const known = new Map(
    orders
      .filter(({ sales_type_id }) => sales_type_id)
      .map(({ sales_type_id, sales_type_name, channel }) => [
        sales_type_id,
        { id: sales_type_id, name: sales_type_name ?? '', channel },
      ]),
  );
  return [...known.values()];
}

function text(value: unknown): string {
  return String(value ?? '');
}

function unique(values: (string | undefined)[]): string[] {
  return [...new Set(values)].filter((value): value is string => Boolean(value));
}
