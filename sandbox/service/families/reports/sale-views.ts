import { REFUNDED_TIME } from './payment-views';

const fields = (source: string, names: string) =>
  names
    .split(' ')
    .map(name => `${source} ->> '${name}' AS ${name}`)
    .join(', ');

const totals =
  'subtotal discount_total tax_total included_tax_total fee_total tip_total grand_total paid_total outstanding cogs_total';
const people = 'staff_id staff_name member_id member_name';

/** Orders that were taken before business days were written down count on the day of their making. */
const businessDate = `coalesce(body ->> 'business_date', date(body ->> 'create_time' / 1000, 'unixepoch', '+7 hours'))
  AS business_date`;

/** The dishes of a merged bill are on another one. */
export const NOT_MERGED = `body ->> 'merged_into_order_id' IS NULL`;

/** What lines sold for, less what was taken off them and the tax in their price; and what they cost when they were sold. */
const linesIn = (list: string, closed: string) => `SELECT *, sales - discount - included_tax AS net_sales,
    unit_cogs * quantity AS cogs
  FROM (SELECT orders.id AS order_id, store_id, company_id, ${businessDate},
      ${fields('body', 'create_time status')}, ${closed} AS closed_time,
      ${fields('line.value', 'id item_id combo_id item_name category_id category_name option_id option_name variant_name')},
      ${fields('line.value', 'variant_ids')},
      ${fields('line.value', 'quantity unit_price line_total discount_amount is_gift toppings combo_items')},
      coalesce(line.value ->> 'unit_cogs', 0) AS unit_cogs,
      line.value ->> 'line_total' + coalesce(line.value ->> 'discount_amount', 0) AS sales,
      coalesce(line.value ->> 'discount_amount', 0) + coalesce(line.value ->> 'promotion_discount_amount', 0) AS discount,
      coalesce(body ->> 'included_tax_total' * (line.value ->> 'line_total' + coalesce(line.value ->> 'discount_amount', 0))
        / nullif(body ->> 'subtotal', 0), 0) AS included_tax
    FROM orders, json_each(body, '$.${list}') AS line WHERE delete_time IS NULL AND ${NOT_MERGED})`;

/** Orders, their lines and their payments as plain tables. */
export const saleViews: Record<string, string> = {
  sold_orders: `SELECT id, store_id, company_id, ${businessDate},
      ${fields('body', 'order_number local_order_number create_time closed_time status channel')},
      ${fields('body', `sales_type_id sales_type_name table_name guest_count ${people} ${totals}`)},
      body ->> 'subtotal' - body ->> 'discount_total' - coalesce(body ->> 'included_tax_total', 0) AS net_sales,
      (SELECT total(value ->> 'discount_amount') FROM json_each(body, '$.promotions')) AS promotion_total,
      coalesce(body ->> 'rounding_adjustment', 0) AS rounding
    FROM orders WHERE delete_time IS NULL AND ${NOT_MERGED}`,
  sold_lines: linesIn('lines', `body ->> 'closed_time'`),
  /** Of bills that were cancelled after they had been paid, and what was taken off a bill whose payment had been refunded. */
  returned_lines: `SELECT * FROM sold_lines WHERE status = 'cancelled'
      AND order_id IN (SELECT order_id FROM order_payments WHERE status = 'refunded')
    UNION ALL ${linesIn('returned_lines', `line.value ->> 'returned_time'`)}`,
  order_payments: `SELECT orders.id AS order_id, store_id, company_id, ${fields('body', 'order_number staff_name')},
      ${fields('payment.value', 'id payment_number status method method_key payment_method_name')},
      ${fields('payment.value', 'amount points_used points_amount reference paid_time created_by')},
      ${REFUNDED_TIME} AS refunded_time
    FROM orders, json_each(body, '$.payments') AS payment WHERE delete_time IS NULL`,
  /**
   * Categories with the topmost above them, the one below that, and all on the way down: as "/1/5/", and by name.
   * One without a parent is its own top.
   */
  category_paths: `WITH RECURSIVE steps AS (
      SELECT id, id AS top_id, id AS part_id, '/' || id || '/' AS path, '/' || (body ->> 'name') || '/' AS names
        FROM categories
      UNION ALL SELECT steps.id, upper.id, top_id, '/' || upper.id || path, '/' || (upper.body ->> 'name') || names
        FROM steps JOIN categories AS own ON own.id = top_id
          JOIN categories AS upper ON upper.id = own.body ->> 'parent_category_id'
        WHERE upper.delete_time IS NULL AND NOT instr(path, '/' || upper.id || '/'))
    SELECT id, top_id, part_id, path, names, max(length(path)) AS length FROM steps GROUP BY id`,
};

/** Sales of whole business days, or of a time of day. */
export const IN_PERIOD = `store_id = @store AND iif(@first_day = '', create_time BETWEEN @from AND @to,
  business_date BETWEEN @first_day AND @last_day)`;

/** For what has a time of its own. */
export const IN_TIME = 'store_id = @store AND time BETWEEN @from AND @to';

/** What was typed stands in the column, as it was typed: "%" is a percent sign. */
export const has = (column: string, filter: string): string =>
  `instr(lower(coalesce(${column}, '')), lower(@${filter})) > 0`;

/** The same for a search through several columns. */
export const found = (...columns: string[]): string => `(${columns.map(column => has(column, 'search')).join(' OR ')})`;

/** What counts as revenue. */
export const PAID = `status IN ('paid', 'completed')`;

/** Payments that brought money. Points, what is still owed and what was given away are none. */
export const RECEIVED = `coalesce(status, 'paid') != 'refunded' AND method NOT IN ('credit', 'free')`;

/** The outlets that were asked for; the service has made sure that the person works in them. */
export const IN_OUTLETS = 'store_id IN (SELECT value FROM json_each(@outlets))';

/** A day of all outlets is each one's own day: they close at other hours, and have clocks of their own. */
export const inSpan = (time: string, outlet = 'store_id', day = ''): string => `EXISTS (SELECT 1 FROM json_each(@spans)
  WHERE value ->> 'store' = ${outlet} AND ${time} BETWEEN value ->> '${day}from' AND value ->> '${day}to')`;
