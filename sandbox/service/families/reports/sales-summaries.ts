/*
 * Describes the summary tables of an outlet's sales, gifts, returns and members, each as columns,
 * filters, totals and one SQL query. The queries share fragments for the period, for paid bills,
 * for sums and for margins, and builder functions make the tables that differ only in their
 * grouping or condition. Most read sold or returned lines joined with their categories; the
 * calendar and tax tables read whole orders. Each table goes through `summary`, which sets its
 * path and merges the extra data it gives beside its rows. Column keys, totals and SQL aliases
 * have to agree by name, as nothing here checks that they do.
 */
import type { TableReport } from '../../rows/reports';
import type { Fields } from '../../store/records';
import { found, has, IN_PERIOD, PAID } from './sale-views';

type Columns = TableReport['columns'];

/** Another screen searches all names with one text. */
const FOUND = found('name');

/**
 * The third entry 'cogs' stands on the columns that tell a cost or follow from one; the Cost
 * columns of gifts and returns carry it too.
 */
const profitColumns: Columns = {
  cogs: ['COGS', 'money', 'cogs'],
  gross_profit: ['Gross profit', 'money', 'cogs'],
  margin: ['Gross margin', 'percent', 'cogs'],
};
/**
 * Belongs outside the grouped query, where net_sales and cogs are already sums, so that it is the
 * margin of the whole and not a mean of margins. Net sales of 90,000 with a cost of 20,000 give
 * 777.8, rounded to 778, so 77.8. Without net sales it is NULL, where the sales report has 0.
 */
const MARGIN = `iif(net_sales > 0, round((net_sales - cogs) * 1000.0 / net_sales) / 10, NULL) AS margin`;

/**
 * Each table picks the notes that tell how its own query counts. Whoever changes a condition or
 * the time a query goes by has to look at its notes as well.
 */
const NOTES = {
  paid: 'Sales count paid bills. Unpaid orders are not revenue.',
  day: 'Calendar summaries go by the business date of the outlet.',
  dates: 'Filters with dates alone go by the business date.',
  times: 'Filters with times go by the time of the order.',
  later:
    'Bills count as they stand now, on the day of the order. The dashboard takes a refund off the day on which it was given, and the finance statement counts a bill on the day on which it was paid.',
  net: 'Net item sales are the sales amount less discounts and the tax included in prices.',
  cost: 'COGS is the cost recorded when each item was sold.',
  combo: 'Combo summaries count the packages in which an item was sold.',
  topping: 'Topping amounts are already included in item and combo sales.',
  gift: 'Gifts are listed with their recorded cost.',
  returned: 'Returns are listed by the time of the cancellation.',
  members: 'Consumption counts the paid bills of a member.',
};

/**
 * Takes all of a report but its path, which follows from the kind.
 */
const summary = (kind: string, report: Omit<TableReport, 'path'>): TableReport => ({
  path: `/api/reports/summaries/${kind}`,
  ...report,
  // Stands after the spread of the report, so that it replaces the report's own `beside` and can
  // call it. What that one returns wins over the empty categories; a report without one adds
  // nothing. The merge is shallow: a report that returns `filters` replaces them whole.
  beside: (ask, rows) => ({ filters: { categories: [] }, ...report.beside?.(ask, rows) }),
});

/** Bills by month or by day. */
const calendar = (kind: string, period: 'year' | 'month'): TableReport => {
  // The first seven characters of a business date are its year and month. Either key sorts as text
  // in the order of time.
  const key = period === 'year' ? 'substr(business_date, 1, 7)' : 'business_date';
  // The query lets in paid and cancelled orders, but the amounts are filtered to paid ones. Three
  // paid bills of 10,000 and a cancelled one of 5,000 give 3 orders, 1 cancelled and a total of
  // 30,000. A day with nothing but cancelled orders still has a row, with amounts of 0, as total()
  // doesn't return NULL. The margin is left out of the totals, since percentages can't be added
  // up.
  return summary(kind, {
    period,
    columns: {
      period: [period === 'year' ? 'Month' : 'Date', 'text'],
      orders: ['Order Qty', 'number'],
      cancelled: ['Canceled Qty', 'number'],
      guests: ['Pax', 'number'],
      subtotal: ['Subtotal', 'money'],
      discount: ['Discount', 'money'],
      net_sales: ['Net item sales', 'money'],
      fees: ['Extra Fee', 'money'],
      taxes: ['Taxes', 'money'],
      tips: ['Tip', 'money'],
      rounding: ['Rounding', 'money'],
      total: ['Total', 'money'],
      ...profitColumns,
    },
    totals: [
      ...['orders', 'cancelled', 'guests', 'subtotal', 'discount', 'net_sales', 'fees', 'taxes', 'tips'],
      ...['rounding', 'total', 'cogs', 'gross_profit'],
    ],
    sort: 'period',
    notes: [NOTES.paid, NOTES.day, NOTES.later, NOTES.net, NOTES.cost],
    sql: `SELECT *, net_sales - cogs AS gross_profit, ${MARGIN} FROM (SELECT ${key} AS period,
        count(*) FILTER (WHERE ${PAID}) AS orders, count(*) FILTER (WHERE status = 'cancelled') AS cancelled,
        ${Object.entries({
          guests: 'guest_count',
          subtotal: 'subtotal',
          discount: 'discount_total',
          net_sales: 'net_sales',
          fees: 'fee_total',
          taxes: 'tax_total',
          tips: 'tip_total',
          rounding: 'rounding',
          total: 'grand_total',
          cogs: 'cogs_total',
        })
          .map(([name, amount]) => `total(${amount}) FILTER (WHERE ${PAID}) AS ${name}`)
          .join(', ')}
      FROM sold_orders WHERE ${IN_PERIOD} AND (${PAID} OR status = 'cancelled') GROUP BY 1)`,
  });
};

/**
 * Filters to paid bills before grouping, so a day with only cancelled orders has no row here,
 * though it has one in the daily sales.
 */
const dailyTax = summary('daily-tax', {
  period: 'month',
  columns: {
    period: ['Date', 'text'],
    orders: ['Order Qty', 'number'],
    net_sales: ['Net item sales', 'money'],
    taxes: ['Taxes', 'money'],
    total: ['Total', 'money'],
  },
  totals: ['orders', 'net_sales', 'taxes', 'total'],
  sort: 'period',
  notes: [NOTES.paid, NOTES.day, NOTES.later],
  sql: `SELECT business_date AS period, count(*) AS orders, total(tax_total) AS taxes, total(grand_total) AS total,
      total(net_sales) AS net_sales
    FROM sold_orders WHERE ${IN_PERIOD} AND ${PAID} GROUP BY business_date`,
});

/** Lines with their category as it is called today, and those above it. */
const withCategory = (lines: string) => `SELECT ${lines}.*, own.body ->> 'name' AS category, path, top_id,
    top.body ->> 'name' AS top_category, part.body ->> 'name' AS part_category
  FROM ${lines} LEFT JOIN category_paths ON category_paths.id = category_id
    LEFT JOIN categories AS own ON own.id = category_id LEFT JOIN categories AS top ON top.id = top_id
    LEFT JOIN categories AS part ON part.id = part_id`;
/**
 * The argument must be the name of a table or view, because it is also used as the prefix of `.*`.
 * The left joins keep lines without a category, with NULL for its names.
 */
const LINES = withCategory('sold_lines');
/**
 * Has the same added columns as LINES, so the builders below can take either one.
 */
const RETURNED_LINES = withCategory('returned_lines');

/** Of the chosen category, or of one below it. */
const within = (filter: string) => `(@${filter} = '' OR instr(path, '/' || @${filter} || '/'))`;

/**
 * For grouped queries over lines. The aliases are the keys of `saleColumns`, and also the names of
 * columns of a line, so MARGIN has to be worked out one SELECT further out to see the sums.
 */
const SUMS = `sum(quantity) AS quantity, sum(sales) AS sales, sum(discount) AS discount, sum(net_sales) AS net_sales,
  sum(cogs) AS cogs, sum(net_sales - cogs) AS gross_profit`;

const saleColumns: Columns = {
  quantity: ['Sales Qty', 'number'],
  sales: ['Sales Amount', 'money'],
  discount: ['Discount', 'money'],
  net_sales: ['Net item sales', 'money'],
  ...profitColumns,
};
/**
 * The margin is missing on purpose: two rows of 50 and 20 percent don't make 70.
 */
const saleTotals = ['quantity', 'sales', 'discount', 'net_sales', 'cogs', 'gross_profit'];

/**
 * Groups by the top category's id and then by the name asked for, so that parts can be matched to
 * their top by `key`; lines without a category get an empty key. Gifts are left out, and a line
 * whose is_gift is NULL counts as no gift. The name filter stands outside because it tests the
 * alias `category`. Both arguments become part of the SQL, so they must be expressions, not
 * values.
 */
const byCategory = (
  group: string,
  condition: string,
) => `SELECT *, ${MARGIN} FROM (SELECT coalesce(CAST(top_id AS TEXT), '') AS key,
    coalesce(top_category, 'Uncategorized') AS category, coalesce(${group}, 'Uncategorized') AS name, ${SUMS}
  FROM (${LINES}) WHERE ${condition} AND ${PAID} AND NOT coalesce(is_gift, 0) GROUP BY key, ${group})
  WHERE ${has('category', 'category_name')}`;

/** Categories by what the paid bills that fit the condition sold of them, with their parts. */
export const categorySalesOf = (condition: string): Required<Pick<TableReport, 'sql' | 'beside'>> => ({
  sql: byCategory('top_category', condition),
  // Must use the same condition as `sql`, or the parts wouldn't add up to their category.
  beside(ask, rows) {
    // One query fetches the parts of all categories, already in the order in which they are shown,
    // instead of one query a row.
    const parts = ask(`${byCategory('part_category', condition)} ORDER BY net_sales DESC`);
    // A part with the row's own name is what was sold of the category itself. If Food has the
    // parts Food and Cakes, this finds Cakes and both become children; if it has only Food, there
    // is nothing to unfold and the list stays empty.
    const below = ({ key, name }: Fields) => parts.filter(part => part.key === key && part.name !== name);
    // What was sold of the category itself stands beside its parts.
    const children = (row: Fields) => (below(row).length ? parts.filter(({ key }) => key === row.key) : []);
    return { rows: rows.map(row => ({ ...row, children: children(row) })) };
  },
});

const categorySales = summary('category-sales', {
  filters: ['category_name'],
  columns: { name: ['Category Name', 'text'], ...saleColumns },
  totals: saleTotals,
  sort: '-net_sales',
  notes: [NOTES.paid, NOTES.times, NOTES.later, NOTES.net, NOTES.cost],
  ...categorySalesOf(IN_PERIOD),
});

/**
 * For choosing a filter, so it lists categories whether or not anything of them was sold. The
 * parent's id tells which of them are subcategories.
 */
const CATEGORIES = `SELECT id, body ->> 'name' AS name, body ->> 'parent_category_id' AS parent_category_id
  FROM categories WHERE store_id = @store AND delete_time IS NULL ORDER BY body ->> 'sort_order'`;

/**
 * The price is the average that was charged: two at 10,000 and one at 13,000 give 33,000 / 3 =
 * 11,000, and NULL if the quantities add up to 0. The chosen categories are matched by id before
 * grouping, between slashes, so that 1 doesn't match in a path such as /3/12/. Name and search
 * come after it, as they test aliases.
 */
const itemSales = summary('item-sales', {
  filters: ['name', 'category', 'subcategory', 'search'],
  columns: {
    name: ['Name', 'text'],
    category: ['Category', 'text'],
    variant: ['Variant', 'text'],
    price: ['Price', 'money'],
    ...saleColumns,
  },
  totals: saleTotals,
  sort: '-net_sales',
  notes: [NOTES.paid, NOTES.dates, NOTES.later, NOTES.net, NOTES.cost],
  // Takes the place of the empty categories that `summary` would give.
  beside: ask => ({ filters: { categories: ask(CATEGORIES) } }),
  sql: `SELECT *, ${MARGIN} FROM (SELECT item_name AS name, category, trim(option_name || ' ' || variant_name) AS variant,
      round(sum(sales) / sum(quantity)) AS price, ${SUMS}
    FROM (${LINES}) WHERE ${IN_PERIOD} AND ${PAID} AND NOT coalesce(is_gift, 0)
      AND ${within('category')} AND ${within('subcategory')}
    GROUP BY item_name, category, variant)
    WHERE ${has('name', 'name')} AND ${FOUND}`,
});

/** Lines of one kind, by their name. */
const lineSummary = (
  kind: string,
  amount: Columns,
  condition: string,
  notes: string[],
  lines: string = LINES,
): TableReport =>
  summary(kind, {
    filters: ['name', 'category_name', 'search'],
    columns: { name: ['Name', 'text'], category: ['Category', 'text'], ...amount },
    totals: Object.keys(amount),
    sort: '-quantity',
    notes,
    sql: `SELECT * FROM (SELECT item_name AS name, category, ${SUMS}
        FROM (${lines}) WHERE ${condition} GROUP BY item_name, category)
      WHERE ${has('name', 'name')} AND ${has('category', 'category_name')} AND ${FOUND}`,
  });

/**
 * Lists the lines that item and category sales leave out. `lineSummary` totals each of the amount
 * columns it is given, so only columns that can be added up belong there.
 */
const itemGifts = lineSummary(
  'item-gifts',
  { quantity: ['Qty', 'number'], cogs: ['Cost', 'money', 'cogs'] },
  `${IN_PERIOD} AND ${PAID} AND is_gift`,
  [NOTES.gift, NOTES.times],
);

/** Only what had been paid comes back; it counts when it does. */
const RETURNED = 'store_id = @store AND closed_time BETWEEN @from AND @to';

/**
 * Goes by the closing time instead of the period of the sale, so a return is listed when the order
 * was closed, whatever day it was sold on.
 */
const itemReturns = lineSummary(
  'item-returns',
  {
    quantity: ['Returns Qty', 'number'],
    net_sales: ['Amount', 'money'],
    cogs: ['Cost', 'money', 'cogs'],
  },
  RETURNED,
  [NOTES.returned],
  RETURNED_LINES,
);

/**
 * json_each makes a row of each part of a package, and lines that aren't combos have none and drop
 * out. Three packages with two teas each count as 3 * 2 = 6 teas. The category is that of the
 * package line, not of the part. `quantity` is only the heading of the column.
 */
const comboParts = (
  kind: string,
  quantity: string,
  condition: string,
  notes: string[],
  lines: string = LINES,
): TableReport =>
  summary(kind, {
    filters: ['name', 'category_name', 'search'],
    columns: {
      name: ['Sub Item Name', 'text'],
      combo: ['Name', 'text'],
      category: ['Category', 'text'],
      quantity: [quantity, 'number'],
    },
    totals: ['quantity'],
    sort: '-quantity',
    notes,
    sql: `SELECT * FROM (SELECT part.value ->> 'item_name' AS name, item_name AS combo, category,
          sum(quantity * (part.value ->> 'quantity')) AS quantity
        FROM (${lines}), json_each(combo_items) AS part WHERE ${condition} GROUP BY 1, 2, 3)
      WHERE ${has('name', 'name')} AND ${has('category', 'category_name')} AND ${FOUND}`,
  });

/**
 * A topping's quantity is for one dish, and 1 if it has none. Two drinks with three toppings each
 * at 2,000 give a quantity of 6 and an amount of 12,000.
 */
const toppingSales = summary('topping-sales', {
  filters: ['name', 'search'],
  columns: {
    name: ['Topping Name', 'text'],
    quantity: ['Qty', 'number'],
    amount: ['Amount', 'money'],
  },
  totals: ['quantity', 'amount'],
  sort: '-quantity',
  notes: [NOTES.paid, NOTES.times, NOTES.topping],
  sql: `SELECT * FROM (SELECT topping.value ->> 'name' AS name,
        sum(quantity * coalesce(topping.value ->> 'quantity', 1)) AS quantity,
        sum(quantity * coalesce(topping.value ->> 'quantity', 1) * (topping.value ->> 'price')) AS amount
      FROM sold_lines, json_each(toppings) AS topping WHERE ${IN_PERIOD} AND ${PAID} GROUP BY 1)
    WHERE ${has('name', 'name')} AND ${FOUND}`,
});

/**
 * Both member queries must return these aliases.
 */
const person: Columns = {
  name: ['Member Name', 'text'],
  phone: ['Phone No.', 'text'],
  email: ['Email', 'text'],
};

/**
 * The period is applied to the orders before members are joined, so its conditions see order
 * columns only. Orders without a member drop out at the join. The last time is the latest within
 * the period, and the days since then are whole spans of 24 hours: 60 hours are 2.5, cut to 2.
 */
const memberSummary = summary('member-summary', {
  right: ['reports', 'members'],
  filters: ['search'],
  columns: {
    ...person,
    orders: ['Number of Consumption', 'number'],
    amount: ['Amount', 'money'],
    last_time: ['Recent Consumption Time', 'date'],
    days: ['Distance from Last Purchase (Day)', 'number'],
  },
  totals: ['orders', 'amount'],
  sort: '-amount',
  notes: [NOTES.members, NOTES.times],
  sql: `SELECT *, CAST((@now - last_time) / 86400000 AS INTEGER) AS days
    FROM (SELECT members.body ->> 'name' AS name, members.body ->> 'phone' AS phone, members.body ->> 'email' AS email,
        count(*) AS orders, sum(grand_total) AS amount, max(create_time) AS last_time
      FROM (SELECT * FROM sold_orders WHERE ${IN_PERIOD} AND ${PAID}) JOIN members ON members.id = member_id
      GROUP BY member_id) WHERE ${FOUND}`,
});

/**
 * Only the end of the period counts: whoever had registered by then is listed, also members
 * without a registration time, which is taken as 0. It goes by the company, not the outlet, and
 * the points are the balance as it is now, not as it was at that end.
 */
const memberList = summary('member-list', {
  right: ['reports', 'members'],
  period: 'to',
  columns: { ...person, registered: ['Date', 'date'], points: ['Points', 'number'] },
  sort: 'name',
  sql: `SELECT body ->> 'name' AS name, body ->> 'phone' AS phone, body ->> 'email' AS email,
      body ->> 'create_time' AS registered, body ->> 'points_balance' AS points
    FROM members WHERE company_id = @company AND delete_time IS NULL AND coalesce(body ->> 'create_time', 0) <= @to`,
});

/** What an outlet sold, summed up in twelve ways. */
export const salesSummaries: TableReport[] = [
  calendar('monthly-sales', 'year'),
  calendar('daily-sales', 'month'),
  dailyTax,
  categorySales,
  itemSales,
  itemGifts,
  itemReturns,
  comboParts('combo-sales', 'Sales Qty', `${IN_PERIOD} AND ${PAID}`, [NOTES.paid, NOTES.times, NOTES.combo]),
  comboParts('combo-returns', 'Returns Qty', RETURNED, [NOTES.returned, NOTES.combo], RETURNED_LINES),
  toppingSales,
  memberSummary,
  memberList,
];
