/*
 * Answers what the screens ask about orders, from short read transactions on the register's
 * tables; nothing here writes to them. The plain lists read that way go to shared functions that
 * pick the history and add up the shift, outside the transaction. Pages of working orders are cut
 * from one list kept in memory, which is read again once the register's state has moved on.
 */
import type { LocalPosActions } from '../../../../../src/bridge/bridge-records';
import type { Category, Order } from '../../../../../src/shared/records';
import { shiftSummary } from '../../../../../src/shared/shifts/shift-summary';
import { DAY_MS } from '../../../../../src/shared/time/date-range-limit';
import { orderHistory, seeksOlder } from '../../../../replies/order-history';
import { type RegisterWork, readWork } from '../register-work';
import { findOrder, openBills, ordersBetween, timeOfNewest, workingOrders } from './database';
import { savedCopy } from './saved-copy';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

/** What screens read of the orders in the register's database. */
export const orderReads = {
  watermark: () => readWork(async ({ state }) => ({ revision: state.watermark })),
  order: ({ id }: Asked<'order'>) =>
    readWork(async work => ({ order: (await findOrder(work, String(id)))?.order ?? null })),
  // The page is cut from the kept list, so offset 100 with limit 50 gives entries 100 to 149, and
  // an offset past the end gives an empty page.
  orders: ({ offset, limit }: Asked<'orders'>) =>
    readWork(async work => ({ orders: (await keptWorkingOrders(work)).slice(offset, offset + limit) })),
  async history({ query }: Asked<'history'>) {
    // Called without a date, ordersAround() reads from time 0, so the same query then runs over
    // the whole history.
    const among = async (date?: unknown) => orderHistory(await readWork(work => ordersAround(work, date)), query);
    const near = await among(query.date);
    // The costly full read happens only if the days around the date gave nothing and the query
    // seeks older orders.
    return near.data.length || !seeksOlder(query) ? near : among();
  },
  async 'shift-summary'({ start, end, operatorId }: Asked<'shift-summary'>) {
    const orders = await readWork(async work => {
      const changed = await ordersBetween(work, 'updated', start);
      const known = new Set(changed.map(({ id }) => id));
      // Open bills count even if nobody touched them since the start. One that was also changed is
      // in both reads, and `known` keeps it from being counted twice.
      return [...changed, ...(await openBills(work)).filter(({ id }) => !known.has(id))];
    });
    // This waits for other reads, so it stays outside the transaction above, which may wait for
    // its own tables only. The endless limit takes all rows in one slice.
    const { rows } = await savedCopy.page({ section: 'data.categories', offset: 0, limit: Infinity });
    const facts = { orders, categories: rows as Category[] };
    return { data: { ...shiftSummary(facts, { start, end, operatorId }), local_only: true } };
  },
};

/** They are asked for in pages, one after the other. */
let working: { key: string; orders: Order[] } | undefined;

async function keptWorkingOrders(work: RegisterWork): Promise<Order[]> {
  // A new saved copy changes the generation and a write raises the watermark; either makes the
  // kept list stale.
  const key = `${work.state.generation} ${work.state.watermark}`;
  if (working?.key !== key) working = { key, orders: await workingOrders(work) };
  return working.orders;
}

/** Those of a day in any time zone, and the newest, whose day the history offers first. */
async function ordersAround(work: RegisterWork, date: unknown): Promise<Order[]> {
  const newest = await timeOfNewest(work, 1);
  if (!date || date === 'all' || !newest) return ordersBetween(work, 'created', 0);
  // For the 10th this is 12:00 UTC, and 36 hours either way reach from the 9th 00:00 to the 12th
  // 00:00. That covers the 10th from UTC+14 to UTC-12. For 'latest' the window lies around the
  // newest order's own time.
  const noon = date === 'latest' ? newest : Date.parse(`${date}T12:00Z`);
  const near = await ordersBetween(work, 'created', noon - 1.5 * DAY_MS, noon + 1.5 * DAY_MS);
  // The newest is put in front only when the window missed it, so it doesn't appear twice.
  return near.some(({ create_time }) => create_time === newest)
    ? near
    : [...(await ordersBetween(work, 'created', newest)), ...near];
}
