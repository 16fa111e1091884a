/*
 * Holds the SQL and the file layout behind one outlet's sales report. The fragments nest: sold
 * orders are joined by order id with what was collected for each, and repayments that belong to no
 * order are added beside them. The summary starts from a one-row total of the paid bills and
 * left-joins the orders to it, so a time without orders still gives its net sales and costs as 0.
 * The trend puts orders and repayments into numbered buckets and fills the gaps between the first
 * and the last. The file is laid out from the rows of the summary and the orders alone, so its
 * column keys must be aliases of those two queries.
 */
import type { SalesReport } from '../../../../src/shared/records';
import type { ReportColumn } from '../../../../src/shared/reports/report-reply';
import type { FigureReport } from '../../rows/reports';
import { IN_PERIOD, IN_TIME, PAID, RECEIVED } from './sale-views';

/** What was ordered in the time: a cancelled order is no sale. */
const SOLD = `SELECT * FROM sold_orders WHERE ${IN_PERIOD} AND status != 'cancelled'`;

/** What came in for them, and all that they were settled with: also on account, in points and for free. */
const COLLECTED = `SELECT order_id, sum(amount) FILTER (WHERE ${RECEIVED}) AS amount,
    group_concat(DISTINCT coalesce(method_key, method)) AS methods
  FROM order_payments
  WHERE store_id = @store AND coalesce(status, 'paid') != 'refunded'
  GROUP BY order_id`;

/** Customers who pay later repay what isn't of these orders; it counts when it comes. */
const REPAID = `SELECT time, iif(event_type = 'paid', amount, -amount) AS amount FROM payment_events
  WHERE order_id IS NULL AND ${IN_TIME}`;

/** Hours of a day, or days of a month. What is sold after midnight follows the evening. */
const BUCKET = `iif(@period = 'monthly', CAST(substr(business_date, 9) AS INTEGER),
  CAST((create_time - @from) / 3600000 AS INTEGER))`;

const REPAID_BUCKET = `iif(@period = 'monthly', 1 + CAST((time - @from) / 86400000 AS INTEGER),
  CAST((time - @from) / 3600000 AS INTEGER))`;

/**
 * Needs net_sales and cogs_total in the query that takes it in. The factor 1000.0 keeps one
 * decimal and avoids whole-number division: net sales of 30,000 with a cost of 20,000 give 333.3,
 * rounded to 333, so 33.3 percent. Without net sales the margin is 0, not a division by zero.
 */
const profit = `net_sales - cogs_total AS gross_profit,
  iif(net_sales > 0, round((net_sales - cogs_total) * 1000.0 / net_sales) / 10, 0) AS gross_margin_percent`;

/**
 * The order of the entries is the order of the columns.
 */
const money = (names: Record<string, string>): ReportColumn[] =>
  Object.entries(names).map(([key, label]) => ({ key, label, type: 'money' }));
/**
 * Net sales come from paid bills, whereas the ordered and outstanding totals take in each order
 * that isn't cancelled, so these figures need not add up with one another.
 */
const figures = money({
  ordered_total: 'Ordered total',
  collected_total: 'Collected',
  outstanding_total: 'Outstanding',
  net_sales: 'Net item sales',
});
const amounts = money({ subtotal: 'Subtotal', discount_total: 'Discount', grand_total: 'Total' });
/**
 * An order row calls its debt `outstanding`, the summary `outstanding_total`; that is why this
 * list can't be shared with `figures`.
 */
const paid = money({ collected_total: 'Collected', outstanding: 'Outstanding' });
/**
 * Both queries use these two aliases, so one list serves the fields and the table.
 */
const costs = money({ cogs_total: 'COGS', gross_profit: 'Gross profit' });

/** The same figures as on the screen. */
const file: FigureReport['file'] = ({ summary, orders }, hasCosts) => {
  // Without the right to costs both sections lose these columns here; the queries work them out
  // either way.
  const more = hasCosts ? costs : [];
  return {
    title: 'Sales reports',
    notes: [],
    sections: [
      {
        title: 'Total',
        type: 'fields',
        rows: [...figures, ...more].map(({ key, label, type }) => ({ label, type, value: summary![key] })),
      },
      {
        title: 'Sales orders',
        type: 'table',
        rows: orders!,
        columns: [
          { key: 'order_number', label: 'Order', type: 'text' },
          { key: 'create_time', label: 'Time', type: 'date' },
          { key: 'member_name', label: 'Customer', type: 'text' },
          { key: 'staff_name', label: 'Cashier', type: 'text' },
          ...[...amounts, ...more, ...paid],
        ],
      },
    ],
  };
};

/** An outlet's sales of a day or a month. */
export const salesReport = (path: string): FigureReport => ({
  path,
  filters: ['period'],
  file,
  figures: {
    summary: {
      one: `SELECT total(grand_total) AS ordered_total,
          count(id) AS order_count,
          total(amount) + (SELECT total(amount) FROM (${REPAID})) AS collected_total,
          count(*) FILTER (WHERE ${PAID}) AS paid_order_count,
          total(max(0, grand_total - paid_total)) AS outstanding_total,
          round(coalesce(avg(grand_total), 0), 2) AS average_order,
          total(tax_total) AS tax_total,
          total(fee_total) AS fee_total,
          total(tip_total) AS tip_total,
          net_sales, cogs_total, ${profit}
        FROM (SELECT total(net_sales) AS net_sales, total(cogs_total) AS cogs_total FROM (${SOLD}) WHERE ${PAID}) AS earned
          LEFT JOIN (SELECT id, status, grand_total, paid_total, tax_total, fee_total, tip_total FROM (${SOLD})) ON true
          LEFT JOIN (${COLLECTED}) ON order_id = id`,
    },
    trend: `WITH RECURSIVE
        parts AS (SELECT ${BUCKET} AS bucket, grand_total AS sales, amount AS collected
            FROM (${SOLD}) LEFT JOIN (${COLLECTED}) ON order_id = id
          UNION ALL SELECT ${REPAID_BUCKET}, 0, amount FROM (${REPAID})),
        sums AS (SELECT bucket, total(sales) AS sales, total(collected) AS collected FROM parts GROUP BY bucket),
        buckets AS (SELECT min(bucket) AS bucket FROM sums
          UNION ALL SELECT bucket + 1 FROM buckets WHERE bucket < (SELECT max(bucket) FROM sums))
      SELECT iif(@period = 'monthly', bucket, printf('%02d:00', (bucket + @first_hour) % 24)) AS label,
        coalesce(sales, 0) AS sales, coalesce(collected, 0) AS collected
      FROM buckets LEFT JOIN sums USING (bucket) WHERE bucket IS NOT NULL ORDER BY bucket`,
    top_items: `SELECT item_name AS name, sum(quantity) AS quantity, sum(net_sales) AS sales, sum(cogs) AS cogs,
        sum(net_sales - cogs) AS gross_profit
      FROM sold_lines WHERE ${IN_PERIOD} AND ${PAID}
      GROUP BY item_name ORDER BY sales DESC LIMIT 50`,
    channels: `SELECT channel, count(*) AS orders, total(grand_total) AS sales
      FROM (${SOLD}) GROUP BY channel ORDER BY sales DESC`,
    orders: `SELECT id, order_number, channel, create_time, table_name, guest_count, member_name, staff_name, status,
        coalesce(methods, '') AS payment_methods, subtotal, discount_total, tax_total, included_tax_total, fee_total,
        tip_total, grand_total, cogs_total, ${profit}, coalesce(amount, 0) AS collected_total,
        max(0, grand_total - paid_total) AS outstanding, paid_total
      FROM (${SOLD}) LEFT JOIN (${COLLECTED}) ON order_id = id ORDER BY create_time DESC`,
  } satisfies Record<Exclude<keyof SalesReport, 'store' | 'range' | 'offline'>, unknown>,
});
