/*
 * Works out which orders the list shows and which choices its filters offer. `ordersPage` first
 * corrects filters in `state` that no longer hold, then takes the service's page as it is, or
 * filters, sorts and cuts the register's own orders. `filterOf` joins the conditions for the
 * latter, with `passesRail` and `paymentState` deciding two of them. The page number that results
 * is written back to `state`, so calling this changes more than it returns.
 */
import { isOpenBill, isSettledBill, shownStatus } from '../../../shared/bills';
import type { Order, OrderHistoryPage, PosData } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cashierOrderChannels, filteredSalesType, filterIsGone, type OrderChannel } from './order-channels';
import { cashierOrderMatchesSearch } from './order-search';
import { cashierOrderDateKey } from './order-texts';
import { takeSought } from './sought-order';

export const PAGE_SIZE = 8;
/**
 * Keeps fractions from making a bill partly paid: 49.995 of 50 is within it and doesn't count as
 * partial.
 */
const TOLERANCE = 0.009;

/** What the orders view lists, and what its filters offer. */
export interface OrdersPage {
  rows: Order[];
  number: number;
  count: number;
  /** The day on show, or "all". */
  date: string;
  cashiers: string[];
  statuses: string[];
  channels: OrderChannel[];
  /**
   * Null when the rows are the register's own.
   */
  history: OrderHistoryPage | null;
}

/** The page of orders that the filters ask for: the service's, else one made of the orders that the register has. */
export function ordersPage(data: PosData): OrdersPage {
  // Has to come before the filtering, which compares with `shownStatus`, where a completed order
  // is called "paid".
  if (state.cashierOrderStatus === 'completed') state.cashierOrderStatus = 'paid';
  const channels = cashierOrderChannels(data);
  if (filterIsGone(state.cashierOrderFilter, channels)) state.cashierOrderFilter = 'all';

  const history = worksFromCopy() ? null : (data.orderHistory ?? null);
  const orders = data.orders ?? [];
  const date = history?.meta?.date || shownDay(orders, history);
  const { cashiers, statuses, page, page_count } = history?.meta ?? {};
  // `filter` copies the list, so sorting doesn't disturb `data.orders`.
  const found = history?.data ?? orders.filter(filterOf(date)).sort(newestFirst);
  // Without a count from the service, 17 orders make 3 pages, and none still make 1.
  const count = page_count || Math.max(1, Math.ceil(found.length / PAGE_SIZE));
  const sought = history ? null : takeSought();
  const place = found.findIndex(({ id }) => sameId(id, sought?.id));
  // Opens the page that the sought order is on: place 9, counted from 0, is on page 2.
  if (place >= 0) state.cashierOrderPage = Math.floor(place / PAGE_SIZE) + 1;
  // The service's number wins; otherwise the wish is kept within the pages, so page 9 of a single
  // one becomes 1.
  const number = page || Math.min(Math.max(state.cashierOrderPage || 1, 1), count);
  state.cashierOrderPage = number;
  return {
    rows: history ? found : found.slice(PAGE_SIZE * (number - 1), PAGE_SIZE * number),
    number,
    count,
    date,
    cashiers: cashiers ?? distinct(orders.map(({ staff_name }) => staff_name)),
    statuses: distinct((statuses ?? orders.map(({ status }) => status)).map(shownStatus)),
    channels,
    history,
  };
}

/** As the service lists them: what was paid or changed last stands first among the register's own. */
const newestFirst = (one: Order, other: Order) => other.create_time - one.create_time;

/** The register has no service to ask, and no database of its own. */
function worksFromCopy(): boolean {
  return state.offlineMode.active && !offline.localFirstEnabled();
}

/** "latest" is the newest day with orders. */
function shownDay(orders: Order[], history: OrderHistoryPage | null): string {
  if (state.cashierOrderDate !== 'latest') return state.cashierOrderDate || 'all';
  const { latest_date, date } = history?.meta ?? {};
  // Days written as YYYY-MM-DD sort as text in order of time, so the last is the newest. "all"
  // must go, as it would sort behind them.
  const days = [...orders.map(({ create_time }) => cashierOrderDateKey(create_time)), latest_date, date];
  return (
    distinct(days)
      .filter(day => day !== 'all')
      .at(-1) ?? 'all'
  );
}

function filterOf(date: string): (order: Order) => boolean {
  const { cashierOrderCashier: cashier, cashierOrderStatus: status, cashierOrderPayment: payment } = state;
  const search = (state.cashierOrderSearch ?? '').toLowerCase().trim();
  return order =>
    passesRail(order, state.cashierOrderFilter) &&
    (date === 'all' || cashierOrderDateKey(order.create_time) === date) &&
    (cashier === 'all' || order.staff_name === cashier) &&
    (status === 'all' || shownStatus(order.status) === status) &&
    (payment === 'all' || paymentState(order) === payment) &&
    cashierOrderMatchesSearch(order, search);
}

/**
 * A sales type is tested first, and by its number. Other filters that aren't named here may match
 * either the status or the channel.
 */
function passesRail(order: Order, filter: string): boolean {
  const { status, channel, sales_type_id } = order;
  const salesType = filteredSalesType(filter);
  if (salesType !== undefined) return Number(sales_type_id) === salesType;
  if (filter === 'all') return true;
  if (filter === 'open') return isOpenBill(order);
  if (filter === 'paid') return isSettledBill(order);
  return status === filter || channel === filter;
}

/** What the payment filter calls an order; nothing for one that was cancelled. */
function paymentState(order: Order): 'paid' | 'partial' | 'unpaid' | undefined {
  if (isSettledBill(order)) return 'paid';
  if (!isOpenBill(order)) return undefined;
  const paid = Number(order.paid_total || 0);
  if (paid <= 0) return 'unpaid';
  // An open bill whose payments reach the total is neither partial nor paid, so only the filter
  // "all" lists it.
  return paid + TOLERANCE < Number(order.grand_total || 0) ? 'partial' : undefined;
}

/**
 * Drops empty values and duplicates, and sorts the rest as text.
 */
function distinct(values: (string | undefined)[]): string[] {
  return [...new Set(values)].filter((value): value is string => !!value).sort();
}
