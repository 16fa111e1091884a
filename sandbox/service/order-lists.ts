import type { QueryOf, ReplyTo } from '../../src/shared/requests/service';
import type { OrderPage } from '../../src/shared/requests/service/orders';
import { DAY_MS } from '../../src/shared/time/date-range-limit';
import { orderHistory, seeksOlder } from '../replies/order-history';
import { listedStores } from './access';
import type { OrderRow } from './bills';
import { runningSessions } from './families/orders/timed-items';
import { officeOrders, partOf } from './office-orders';
import { queryOf } from './request-body';
import type { Call } from './routes';
import type { Service } from './service';
import { ServiceError } from './service-error';

/** How many open orders the floor gets at once: whole, and in short form. */
export const FLOOR_PAGES = { workingFloorPageSize: 200, workingFloorSummaryPageSize: 800 };

const OPEN = { where: { closed_time: null }, sort: '-id' };

type Asked = { [Name in QueryOf<'GET /api/orders'>]?: string };

/** The newest first. */
export function openOrders({ records }: Service, store: number | number[]): OrderRow[] {
  return records.list<OrderRow>('orders', { store, ...OPEN });
}

/** The outlet's orders as a register asks for them: all, the open ones, those on its floor, or a page of the history. */
export function listOrders(service: Service, c: Call<'GET /api/orders'>): ReplyTo<'GET /api/orders'> {
  const { store_id, view, flow, ...query } = queryOf(c);
  const store = listedStores(c.var.account, store_id);
  if (view === 'pos-history') {
    const timezone = c.var.account.stores.find(({ id }) => id === store)?.timezone;
    const among = (date?: string) => orderHistory(ordersAround(service, store, date), { ...query, flow, timezone });
    const near = among(query.date);
    const history = near.data.length || !seeksOlder(query) ? near : among();
    return { ...history, data: history.data.map(order => partOf(order, HISTORY_FIELDS)) };
  }
  if (query.page_size && !view) return officeOrders(service, c, store, { ...query, flow: flow ?? 'all' });
  if (flow === 'open' && view === 'pos-floor') return floorPage(service, store, query);
  return { data: service.records.list<OrderRow>('orders', { store, ...(flow === 'open' ? OPEN : { sort: '-id' }) }) };
}

/** What the history tells of an order; registers read the rest of the one that they show. */
const HISTORY_FIELDS = [
  ...['id', 'order_number', 'status', 'channel', 'table_name', 'table_names', 'sales_type_id', 'sales_type_name'],
  ...['staff_name', 'member_name', 'create_time', 'grand_total', 'paid_total'],
];

/** Those of a day in any time zone, and the newest, whose day the history offers first. */
function ordersAround({ records }: Service, store: number | number[], date = 'all'): OrderRow[] {
  const newest = records.first<OrderRow>('orders', { store, sort: '-create_time' });
  if (date === 'all' || !newest) return records.list<OrderRow>('orders', { store, sort: '-id' });
  const noon = date === 'latest' ? newest.create_time : Date.parse(`${date}T12:00Z`);
  const create_time = { from: noon - 1.5 * DAY_MS, below: noon + 1.5 * DAY_MS };
  const near = records.list<OrderRow>('orders', { store, where: { create_time }, sort: '-id' });
  return near.some(({ id }) => id === newest.id) ? near : [newest, ...near];
}

/** Pages by cursor, so that an order that closes meanwhile moves no other past the reader. */
function floorPage({ records }: Service, store: number | number[], { page_size, summary, cursor }: Asked): OrderPage {
  const size = Number(page_size);
  if (!(size > 0 && size <= (summary ? 800 : 400)))
    throw new ServiceError(400, 'INVALID_ORDER_PAGINATION', 'A page of orders has from 1 to 400 of them.');
  const where = { ...OPEN.where, ...(cursor && { id: { below: Number(cursor) } }) };
  const rows = records.list<OrderRow>('orders', { store, ...OPEN, where, limit: size });
  const data = rows.map(row => ({ ...row, running_timer_count: runningSessions(row.lines) }));
  const next_cursor = records.count('orders', { store, where }) > size ? String(rows.at(-1)!.id) : null;
  const page_count = Math.max(1, Math.ceil(records.count('orders', { store, ...OPEN }) / size));
  return { data, meta: { page_count, next_cursor } };
}
