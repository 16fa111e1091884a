import type { DashboardData, RankedSales, Store } from '../../../../src/shared/records';
import { DEFAULT_TIME_ZONE, wallClock } from '../../../../src/shared/time/wall-clock';
import type { ReportRange } from '../../rows/report-range';
import type { Service } from '../../service';
import type { Fields } from '../../store/records';
import { IN_TIME, PAID } from './sale-views';
import { categorySalesOf } from './sales-summaries';

const [HOUR, DAY] = [3_600_000, 86_400_000];
const TOP = 10;

/** The goods of bills that were cancelled on a later day than they were sold: they are back in stock. */
const COST_BACK = `SELECT total(cogs_total) FROM sold_orders WHERE store_id = @store AND status = 'cancelled'
    AND closed_time BETWEEN @from AND @to AND id IN (SELECT order_id FROM first_sales WHERE store_id = @store)`;

/** Money counts when it came and went; a bill and what it cost count once, so that days add up to their months. */
const SALES = `SELECT (SELECT total(amount) FROM bill_sales WHERE ${IN_TIME}) AS sales, count(*) AS order_count,
    total(cogs_total) - (${COST_BACK}) AS cost_of_sales
  FROM (SELECT order_id FROM first_sales WHERE ${IN_TIME}) JOIN sold_orders ON id = order_id`;

const BESIDE = `SELECT
    (SELECT count(*) FROM sold_orders WHERE store_id = @store AND status = 'cancelled' AND closed_time BETWEEN @from AND @to)
      AS cancelled_count,
    (SELECT count(*) FROM members WHERE company_id = @company AND body ->> 'registered_store_id' = @store AND delete_time IS NULL
      AND body ->> 'create_time' BETWEEN @from AND @to) AS new_members,
    (SELECT total(cost) FROM stock_losses WHERE ${IN_TIME}) AS profit_loss_cost,
    (SELECT total(max(0, body ->> 'balance')) FROM receivables WHERE store_id = @store AND delete_time IS NULL)
      AS outstanding_debt`;

const SETTLED = `SELECT label, total(received) AS receipts, total(excluded) AS excluded
  FROM settlements WHERE ${IN_TIME} GROUP BY label ORDER BY receipts DESC, excluded DESC`;

const CHANNELS = `SELECT channel AS label, total(amount) AS value
  FROM (SELECT order_id, amount FROM bill_sales WHERE ${IN_TIME}) JOIN sold_orders ON id = order_id
  GROUP BY channel ORDER BY value DESC`;

const TREND = `SELECT CAST((time + @offset) / @step AS INTEGER) AS bucket, total(amount) AS revenue
  FROM bill_sales WHERE ${IN_TIME} GROUP BY bucket ORDER BY bucket`;

/** All figures are about the same bills: one that was paid anew later stays on the day of its sale. */
const SOLD = `order_id IN (SELECT order_id FROM first_sales WHERE ${IN_TIME})`;

/** Items and sets by what they sold for, each with the sizes and variants of it that sold best. */
const ITEMS = `SELECT name, sum(quantity) AS quantity, sum(revenue) AS revenue,
    coalesce((SELECT body ->> 'image_url' FROM items WHERE id = item_id),
      (SELECT body ->> 'image_url' FROM combos WHERE id = combo_id)) AS image_url,
    json_group_array(variant) FILTER (WHERE variant != '') AS variants
  FROM (SELECT item_name AS name, item_id, combo_id, sum(quantity) AS quantity, sum(net_sales) AS revenue,
      coalesce(nullif(option_name, ''), variant_name, '') AS variant
    FROM sold_lines WHERE ${SOLD} AND ${PAID} AND NOT coalesce(is_gift, 0)
    GROUP BY item_name, variant ORDER BY quantity DESC)
  GROUP BY name ORDER BY revenue DESC LIMIT ${TOP}`;
const SHOWN_VARIANTS = 3;

type Figures = Pick<
  DashboardData,
  'metrics' | 'trend' | 'payment_breakdown' | 'channel_breakdown' | 'top_categories' | 'top_items'
>;

/** What an outlet sold and took in a time, from the queries that the reports stand on. */
export function dashboardFigures(
  { records }: Service,
  { id, timezone, company_id }: Store,
  { start, end }: ReportRange,
  hasCosts: boolean,
): Figures {
  const values = { store: id, company: company_id, from: start, to: end - 1, first_day: '', last_day: '' };
  const ask = <Found>(sql: string, more: Fields = {}) => records.query<Found>(sql, { ...values, ...more });
  const [[sold], [beside]] = [ask<Fields>(SALES), ask<Fields>(BESIDE)];
  const payment_breakdown = ask<Figures['payment_breakdown'][number]>(SETTLED);
  const sum = (name: 'receipts' | 'excluded') => payment_breakdown.reduce((total, row) => total + row[name], 0);
  const { cost_of_sales, ...sales } = sold!;
  const { profit_loss_cost, ...others } = beside!;
  const metrics = {
    ...sales,
    ...others,
    receipts: sum('receipts'),
    excluded_receipts: sum('excluded'),
    ...(hasCosts && { cost_of_sales, profit_loss_cost }),
  } as Figures['metrics'];

  const clock = (time: number) => Date.parse(`${wallClock(time, timezone || DEFAULT_TIME_ZONE)}Z`);
  const step = end - start > DAY ? DAY : HOUR;
  const revenues = ask<Bucket>(TREND, { offset: clock(start) - start, step });
  const items = ask<{ variants: string } & Fields>(ITEMS);
  return {
    metrics,
    trend: trendOf(revenues, step, clock(start), clock(end - 1)),
    payment_breakdown,
    channel_breakdown: ask(CHANNELS),
    top_categories: topCategories(ask),
    top_items: items.map(item => ({
      ...item,
      variants: (JSON.parse(item.variants) as string[]).slice(0, SHOWN_VARIANTS),
    })) as Figures['top_items'],
  };
}

interface Bucket {
  bucket: number;
  revenue: number;
}

/** Each hour or day. A day's hours begin shortly before its first sale: nobody looks at a closed shop. */
function trendOf(revenues: Bucket[], step: number, start: number, end: number): Figures['trend'] {
  const byBucket = new Map(revenues.map(({ bucket, revenue }) => [bucket, revenue]));
  const [begin, ending] = [Math.floor(start / step), Math.floor(end / step)];
  const opening = step === HOUR && revenues.length ? revenues[0]!.bucket - 1 : begin;
  const first = Math.max(begin, opening);
  // An hour that has only just begun would look like the end of the day.
  const last = step === HOUR && ending > first && !byBucket.has(ending) ? ending - 1 : ending;
  return Array.from({ length: last - first + 1 }, (_, index) => {
    const bucket = first + index;
    const clock = new Date(bucket * step).toISOString();
    const revenue = byBucket.get(bucket) ?? 0;
    return step === HOUR
      ? { label: clock.slice(11, 16), revenue }
      : { label: clock.slice(0, 10), key: clock.slice(0, 10), revenue };
  });
}

/** The report's own rows and parts. */
function topCategories(ask: <Found>(sql: string, more: Fields) => Found[]): Figures['top_categories'] {
  const asked = { category_name: '' };
  const { sql, beside } = categorySalesOf(SOLD);
  const rows = ask<Fields>(`${sql} ORDER BY net_sales DESC LIMIT ${TOP}`, asked);
  const whole = beside(query => ask(query, asked), rows).rows ?? [];
  const shown = ({ name, quantity, net_sales }: Fields) => ({ name, quantity, revenue: net_sales }) as RankedSales;
  return whole.map(row => ({
    ...shown(row),
    id: Number(row.key) || null,
    children: row.children?.map(shown) ?? [],
  }));
}
