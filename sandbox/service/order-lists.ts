import type { Context } from 'hono';
import { orderHistory } from '../replies/order-history';
import { requireStore } from './access';
import type { OrderRow } from './bills';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';

/** How many open orders the floor gets at once: whole, and in short form. */
export const FLOOR_PAGES = { workingFloorPageSize: 200, workingFloorSummaryPageSize: 800 };

/** The newest first. */
function newestOrders({ records }: Service, store: number | undefined): OrderRow[] {
  return records.list<OrderRow>('orders', { store }).reverse();
}

export function openOrders(service: Service, store: number | undefined): OrderRow[] {
  return newestOrders(service, store).filter(order => !order.closed_time);
}

/** The outlet's orders as a register asks for them: all, the open ones, those on its floor, or a page of the history. */
export function listOrders(service: Service, c: Context<RequestContext>): object {
  const { store_id, view, flow, ...query } = c.req.query();
  const store = requireStore(c.var.account, store_id);
  if (view === 'pos-history') {
    const timezone = c.var.account.stores.find(({ id }) => id === store)?.timezone;
    return orderHistory(newestOrders(service, store), { ...query, flow, timezone });
  }
  if (flow !== 'open') return { data: newestOrders(service, store) };
  const open = openOrders(service, store);
  return view === 'pos-floor' ? floorPage(open, query) : { data: open };
}

/** Pages by cursor, so that an order that closes meanwhile moves no other past the reader. */
function floorPage(open: OrderRow[], { page_size, summary, cursor }: Record<string, string>): object {
  const size = Number(page_size);
  if (!(size > 0 && size <= (summary ? 800 : 400)))
    throw new ServiceError(400, 'INVALID_ORDER_PAGINATION', 'A page of orders has from 1 to 400 of them.');
  const left = cursor ? open.filter(({ id }) => id < Number(cursor)) : open;
  const data = left.slice(0, size);
  const next_cursor = left.length > size ? String(data.at(-1)!.id) : null;
  return { data, meta: { page_count: Math.max(1, Math.ceil(open.length / size)), next_cursor } };
}
