/*
 * Answers the dashboard request of one outlet in two parts. What needs attention now, which is
 * open bills, low stock and the latest orders, is read for whoever works in the outlet and doesn't
 * depend on a range. Sales figures are added only when the query asks for a range or for the day
 * so far, and only then is the right to read the dashboard required. The outlet is settled first,
 * because its time zone and closing time decide where a day begins.
 */
import type { Context } from 'hono';
import type { DashboardData, Order } from '../../../../src/shared/records';
import { businessDate, closesAfterMidnight } from '../../../../src/shared/time/business-date';
import { DEFAULT_TIME_ZONE, wallClock } from '../../../../src/shared/time/wall-clock';
import { hasRight, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { type ReportRange, reportRange } from '../../rows/report-range';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound } from '../../service-error';
import { dashboardFigures } from './dashboard-figures';

const RECENT = 20;

/** What an outlet counts, by the names that people know it by. */
const COUNTED = `SELECT body ->> 'name' AS name, body ->> 'stock_unit' AS symbol, body FROM items
    WHERE store_id = @store AND delete_time IS NULL AND body ->> 'stock_tracking_enabled'
      AND NOT coalesce(body ->> 'option_selection_required', 0)
  ${['options', 'variants']
    .map(
      type => `UNION ALL SELECT items.body ->> 'name' || ' · ' || (own.body ->> 'name'), items.body ->> 'stock_unit', own.body
    FROM ${type} AS own JOIN items ON items.id = own.body ->> 'item_id'
    WHERE items.store_id = @store AND own.delete_time IS NULL AND items.delete_time IS NULL
      AND own.body ->> 'stock_tracking_enabled'`,
    )
    .join(' ')}
  UNION ALL SELECT body ->> 'name', (SELECT body ->> 'symbol' FROM units WHERE id = ingredients.body ->> 'unit_id'), body
    FROM ingredients WHERE store_id = @store AND delete_time IS NULL`;

/** Without a threshold, what has run out is low. */
const LOW_STOCK = `SELECT * FROM (SELECT name, symbol, coalesce(body ->> 'stock_quantity', 0) AS stock_quantity,
      coalesce(body ->> 'low_stock_threshold', 0) AS low_stock_threshold
    FROM (${COUNTED}) WHERE coalesce(body ->> 'inventory_warning_enabled', 1))
  WHERE stock_quantity <= low_stock_threshold`;

/** How an outlet does: what it has to look after now and, for a range or up to now, what it sold and took. */
export const dashboard: Family = service =>
  newRoutes().get('/api/dashboard', c => {
    const { account } = c.var;
    const { records, now } = service;
    const store = requireStore(account, c.req.query('store_id')) ?? account.signIn.selected_store_id;
    // Whether the outlet comes from the query or from the sign-in, it must be among those of the
    // account, otherwise the reply is that it wasn't found.
    const outlet = account.stores.find(({ id }) => id === store);
    if (!outlet) throw notFound('This outlet');
    // An open bill is one without a closing time, from whatever day it is.
    const attention = {
      open_orders: records.count('orders', { store: outlet.id, where: { closed_time: null } }),
      low_stock: records.query<DashboardData['low_stock'][number]>(LOW_STOCK, { store: outlet.id }),
      recent_orders: records.list<Order & Row>('orders', { store: outlet.id, sort: '-create_time', limit: RECENT }),
    };
    // This comes before the right is checked, so a person without it still gets what needs
    // attention.
    const range = rangeOf(service, c, outlet);
    if (!range) return { data: attention };
    requireRight(account, 'dashboard', 'read');
    const timezone = outlet.timezone || DEFAULT_TIME_ZONE;
    // Sixteen characters reach down to the minute.
    const minute = (time: number) => wallClock(time, timezone).slice(0, 16);
    // The end of a range lies just outside it, so one millisecond is taken off before it is shown:
    // a range that ends at midnight reads 23:59.
    const frame = {
      range: { start_local: minute(range.start), end_local: minute(range.end - 1) },
      timezone,
      business_day: businessDate(now(), outlet),
    };
    // The last argument says whether the person may see costs.
    const figures = dashboardFigures(service, outlet, range, hasRight(account, 'cogs'));
    return { data: { ...frame, ...figures, ...attention } satisfies DashboardData };
  });

type Outlet = Context<RequestContext>['var']['account']['stores'][number];

/** The range that was asked for, or the day so far. */
function rangeOf({ now }: Service, c: Context<RequestContext>, outlet: Outlet): ReportRange | null {
  const { start_local, end_local, through_now } = c.req.query();
  const timezone = outlet.timezone || DEFAULT_TIME_ZONE;
  // Needs both ends, and wins over through_now when both are given. A single end is passed over.
  if (start_local && end_local) return reportRange({ from: start_local, to: end_local }, timezone);
  // Whatever text isn't empty counts as a yes, "0" too.
  if (!through_now) return null;
  // After midnight and before closing time, an outlet that closes late is still in the day before.
  const day = businessDate(now(), outlet);
  // The day is cut off at the present. As the end is exclusive, adding 1 takes in what happened in
  // this very millisecond.
  return { ...reportRange({ from: day }, timezone, closesAfterMidnight(outlet)), end: now() + 1 };
}
