import type { FigureReport } from '../../rows/reports';

/** What was ordered in the time: a cancelled order is no sale. */
const SOLD = `SELECT * FROM sold_orders
  WHERE store_id = @store AND create_time BETWEEN @from AND @to AND status != 'cancelled'`;

/** What came in for them. Points and what is still owed are no money. */
const COLLECTED = `SELECT order_id, sum(amount) AS amount, group_concat(DISTINCT method_key) AS methods
  FROM order_payments
  WHERE store_id = @store AND coalesce(status, 'paid') != 'refunded' AND method != 'credit'
  GROUP BY order_id`;

const PAID = `status IN ('paid', 'completed')`;

/** Hours of a day, or days of a month. The range begins at the outlet's midnight. */
const BUCKET = `CAST((create_time - @from) / iif(@period = 'monthly', 86400000, 3600000) AS INTEGER)`;

/** An outlet's sales of a day or a month. */
export const salesReport = (path: string): FigureReport => ({
  path,
  filters: ['period'],
  figures: {
    summary: {
      one: `SELECT total(grand_total) AS ordered_total,
          count(id) AS order_count,
          total(amount) AS collected_total,
          count(*) FILTER (WHERE ${PAID}) AS paid_order_count,
          total(max(0, grand_total - paid_total)) AS outstanding_total,
          round(coalesce(avg(grand_total), 0), 2) AS average_order,
          total(tax_total) AS tax_total,
          total(fee_total) AS fee_total,
          total(tip_total) AS tip_total,
          net_sales, cogs_total, net_sales - cogs_total AS gross_profit,
          iif(net_sales > 0, round((net_sales - cogs_total) / net_sales * 1000) / 10, 0) AS gross_margin_percent
        FROM (SELECT total(subtotal - discount_total - coalesce(included_tax_total, 0)) AS net_sales,
            total(cogs_total) AS cogs_total FROM (${SOLD}) WHERE ${PAID}) AS earned
          LEFT JOIN (SELECT id, status, grand_total, paid_total, tax_total, fee_total, tip_total FROM (${SOLD})) ON true
          LEFT JOIN (${COLLECTED}) ON order_id = id`,
    },
    trend: `WITH RECURSIVE
        sums AS (SELECT ${BUCKET} AS bucket, total(grand_total) AS sales, total(amount) AS collected
          FROM (${SOLD}) LEFT JOIN (${COLLECTED}) ON order_id = id GROUP BY bucket),
        buckets AS (SELECT min(bucket) AS bucket FROM sums
          UNION ALL SELECT bucket + 1 FROM buckets WHERE bucket < (SELECT max(bucket) FROM sums))
      SELECT iif(@period = 'monthly', bucket + 1, printf('%02d:00', bucket)) AS label,
        coalesce(sales, 0) AS sales, coalesce(collected, 0) AS collected
      FROM buckets LEFT JOIN sums USING (bucket) WHERE bucket IS NOT NULL ORDER BY bucket`,
    top_items: `SELECT item_name AS name, sum(quantity) AS quantity,
        sum(line_total - coalesce(discount_amount, 0)) AS sales
      FROM sold_lines
      WHERE store_id = @store AND create_time BETWEEN @from AND @to AND status != 'cancelled'
      GROUP BY item_name ORDER BY sales DESC LIMIT 50`,
    channels: `SELECT channel, count(*) AS orders, total(grand_total) AS sales
      FROM (${SOLD}) GROUP BY channel ORDER BY sales DESC`,
    orders: `SELECT id, order_number, channel, create_time, table_name, member_name, staff_name, status,
        coalesce(methods, '') AS payment_methods, grand_total, max(0, grand_total - paid_total) AS outstanding, paid_total
      FROM (${SOLD}) LEFT JOIN (${COLLECTED}) ON order_id = id ORDER BY create_time DESC`,
  },
});
