import type { TableReport } from '../../rows/reports';
import { OF_MULTI_MENU, OF_SALES_TYPE, orderChoices } from './order-conditions';
import { found, has, IN_OUTLETS, inSpan, PAID } from './sale-views';

/**
 * Tests whether an id stands in a comma-separated filter. The added commas make whole ids match:
 * `1,12` becomes `,1,12,`, which holds `,12,` but not `,2,`. A list with spaces after its commas
 * would miss ids. SQLite gives `||` and `->>` the same precedence and reads them from the left, so
 * an `id` that uses `->>` must come in its own brackets.
 */
const listed = (id: string, filter: string) =>
  `(@${filter} = '' OR instr(',' || @${filter} || ',', ',' || ${id} || ','))`;
/**
 * Looks up one field of the store that a row belongs to. `sold` must be the table name or alias
 * that the surrounding query uses; a store that isn't found gives NULL and the row stays. Both
 * arguments become part of the SQL text, so they must be constants from the code, not input.
 */
const outlet = (field: string, sold: string) => `(SELECT body ->> '${field}' FROM stores WHERE id = ${sold}.store_id)`;
/**
 * Fits only queries that read from `sold_orders` under that name; the daily report both shows it
 * and searches by it.
 */
const OUTLET = outlet('name', 'sold_orders');

/**
 * The column has no table in front, so it belongs where just one `create_time` is in reach. The
 * items report therefore uses it in an inner query on `sold_lines`, before other tables are
 * joined.
 */
const IN_SPANS = inSpan('create_time');

/**
 * A path outside these three groups fails the type check; what follows the slash is free.
 */
type Path = `${'multi-outlet' | 'materials' | 'handover'}/${string}`;

/**
 * Adds the common address prefix, and its type keeps `path` out of `rest`, so an entry can't name
 * its path twice.
 */
const report = (path: Path, rest: Omit<TableReport, 'path'>): TableReport => ({
  path: `/api/reports/workspace/${path}`,
  ...rest,
});

/**
 * Choices come from the current store alone, even when the report covers several. The chosen id is
 * therefore turned into its names before comparing, which lets it find categories of other outlets
 * that have different ids. An id without a path gives NULL and so no rows.
 */
const CATEGORIES = `SELECT id, body ->> 'name' AS name, body ->> 'parent_category_id' AS parent_category_id
  FROM categories WHERE store_id = @store AND delete_time IS NULL ORDER BY body ->> 'sort_order'`;

/** Outlets have categories of their own; those of the same name belong together. */
const within = (filter: string) =>
  `(@${filter} = '' OR instr(names, (SELECT names FROM category_paths WHERE id = CAST(@${filter} AS INTEGER))) = 1)`;

/**
 * The daily query lets in paid and cancelled orders together and separates them in each aggregate.
 * With one paid order of 90,000 and one cancelled order of 30,000 on a day, it gives an order
 * quantity of 1, a cancelled quantity of 1 and a total of 90,000. A day with nothing but
 * cancellations still has its row, since `count` and `total` give 0, not NULL, when no row passes
 * their filter. A new money column needs the same paid filter, or cancelled bills would slip into
 * it. Grouping by store as well as date keeps outlets apart.
 */
const outlets: TableReport[] = [
  report('multi-outlet/daily', {
    period: 'month',
    columns: {
      day: ['Date', 'local-date'],
      outlet_name: ['Outlet Name', 'text'],
      order_quantity: ['Order Qty', 'number'],
      cancelled_quantity: ['Canceled Qty', 'number'],
      guests: ['Pax', 'number'],
      subtotal: ['Subtotal', 'money'],
      discount: ['Discount', 'money'],
      fees: ['Extra Fee', 'money'],
      taxes: ['Tax', 'money'],
      tips: ['Tip', 'money'],
      rounding: ['Rounding', 'money'],
      total: ['Total', 'money'],
    },
    totals: [
      'order_quantity',
      'cancelled_quantity',
      'guests',
      'subtotal',
      'discount',
      'fees',
      'taxes',
      'tips',
      'rounding',
      'total',
    ],
    sort: '-day',
    filters: ['store_ids', 'search'],
    notes: [
      'Sales count paid bills, and cancellations, on their trading day.',
      'Each outlet goes by its own time zone and closing time.',
    ],
    sql: `SELECT business_date AS day, ${OUTLET} AS outlet_name,
        count(*) FILTER (WHERE ${PAID}) AS order_quantity,
        count(*) FILTER (WHERE status = 'cancelled') AS cancelled_quantity,
        total(guest_count) FILTER (WHERE ${PAID}) AS guests, total(subtotal) FILTER (WHERE ${PAID}) AS subtotal,
        total(discount_total) FILTER (WHERE ${PAID}) AS discount, total(fee_total) FILTER (WHERE ${PAID}) AS fees,
        total(tax_total) FILTER (WHERE ${PAID}) AS taxes, total(tip_total) FILTER (WHERE ${PAID}) AS tips,
        total(rounding) FILTER (WHERE ${PAID}) AS rounding, total(grand_total) FILTER (WHERE ${PAID}) AS total
      FROM sold_orders
      WHERE ${IN_OUTLETS} AND business_date BETWEEN @first_day AND @last_day AND (${PAID} OR status = 'cancelled')
        AND ${found(OUTLET)}
      GROUP BY business_date, store_id`,
  }),
  report('multi-outlet/orders', {
    right: ['reports', 'orders'],
    columns: {
      order_number: ['Order Code', 'text'],
      outlet_name: ['Outlet Name', 'text'],
      create_time: ['Date', 'date'],
      closed_time: ['Checkout', 'date'],
      sales_type: ['Sales Type', 'text'],
      table_name: ['Tables', 'text'],
      guest_count: ['Pax', 'number'],
      subtotal: ['Subtotal', 'money'],
      discount_total: ['Discount', 'money'],
      fee_total: ['Extra Fee', 'money'],
      tax_total: ['Tax', 'money'],
      tip_total: ['Tip', 'money'],
      rounding: ['Rounding', 'money'],
      grand_total: ['Total', 'money'],
      staff_name: ['Cashier', 'text'],
    },
    totals: [
      'guest_count',
      'subtotal',
      'discount_total',
      'fee_total',
      'tax_total',
      'tip_total',
      'rounding',
      'grand_total',
    ],
    sort: '-create_time',
    filters: ['store_ids', 'search', 'sales_type', 'multi_menu'],
    // The query also gives each row the `timezone` of its outlet, though no column shows it,
    // because one list can mix outlets in different zones. `sales_type_name` is renamed to fit the
    // column key.
    beside: ask => ({ options: orderChoices(ask) }),
    sql: `SELECT *, sales_type_name AS sales_type, ${OUTLET} AS outlet_name, ${outlet('timezone', 'sold_orders')} AS timezone FROM sold_orders
      WHERE ${IN_SPANS} AND ${PAID}
        AND ${OF_SALES_TYPE} AND ${OF_MULTI_MENU} AND ${found('order_number', 'local_order_number', 'staff_name')}`,
  }),
  report('multi-outlet/items', {
    right: ['reports', 'items'],
    columns: {
      item_name: ['Item Name', 'text'],
      outlet_name: ['Outlet Name', 'text'],
      category_name: ['Item Category Name', 'text'],
      code: ['Item Code', 'text'],
      quantity: ['Sales Qty', 'number'],
      sales: ['Sales Amount', 'money'],
      discount: ['Discount', 'money'],
      net_sales: ['Net item sales', 'money'],
    },
    totals: ['quantity', 'sales', 'discount', 'net_sales'],
    sort: '-sales',
    filters: ['store_ids', 'search', 'category', 'subcategory'],
    // Gifts are left out; `coalesce` counts a missing mark as no gift, as `NOT NULL` would
    // otherwise drop the line. Left joins keep sales whose item or category row is gone, with an
    // empty code or category. The same item name sold in two outlets, or under two categories,
    // gives two rows.
    beside: ask => ({ options: { categories: ask(CATEGORIES) } }),
    sql: `SELECT item_name, ${outlet('name', 'sold')} AS outlet_name, categories.body ->> 'name' AS category_name,
        items.body ->> 'sku' AS code, sum(quantity) AS quantity, total(sales) AS sales, total(discount) AS discount,
        total(net_sales) AS net_sales
      FROM (SELECT * FROM sold_lines WHERE ${IN_SPANS} AND ${PAID}
          AND NOT coalesce(is_gift, 0)) AS sold
        LEFT JOIN items ON items.id = item_id LEFT JOIN categories ON categories.id = sold.category_id
        LEFT JOIN category_paths ON category_paths.id = sold.category_id
      WHERE ${within('category')} AND ${within('subcategory')} AND ${found('item_name', "items.body ->> 'sku'")}
      GROUP BY sold.store_id, item_name, sold.category_id`,
  }),
];

/**
 * Shared by the two ingredient reports. These categories are chosen by company, unlike the item
 * categories, which belong to a store.
 */
const INGREDIENT_CHOICES: Pick<TableReport, 'beside'> = {
  beside: ask => ({
    options: {
      ingredient_categories: ask(`SELECT id, body ->> 'name' AS name FROM ingredient_categories
        WHERE company_id = @company AND delete_time IS NULL ORDER BY body ->> 'sort_order'`),
    },
  }),
};

/**
 * Opens the select list of both ingredient queries, which must have `ingredients` in reach under
 * that name. Category and unit are looked up by subquery, so an ingredient that lacks either keeps
 * its row with NULL there.
 */
const INGREDIENT = `ingredients.body ->> 'name' AS name, ingredients.body ->> 'sku' AS code,
  (SELECT body ->> 'name' FROM ingredient_categories WHERE id = ingredients.body ->> 'category_id') AS category_name,
  (SELECT body ->> 'symbol' FROM units WHERE id = ingredients.body ->> 'unit_id') AS unit`;
/**
 * The filter arrives as text while the JSON holds a number, and SQLite doesn't treat a bare 3 and
 * '3' as equal, hence the cast. Deleted ingredients are left out, even if they were used within
 * the period.
 */
const OF_INGREDIENTS = `ingredients.store_id = @store AND ingredients.delete_time IS NULL
  AND (@ingredient_category = '' OR ingredients.body ->> 'category_id' = CAST(@ingredient_category AS INTEGER))
  AND ${found("ingredients.body ->> 'name'", "ingredients.body ->> 'sku'")}`;
/**
 * The keys must match the names that `INGREDIENT` selects. `satisfies` checks the entries yet
 * keeps them as pairs; without it they would widen to plain string arrays and no longer fit
 * `columns`.
 */
const INGREDIENT_COLUMNS = {
  name: ['Name', 'text'],
  code: ['Code', 'text'],
  category_name: ['Ingredient Category', 'text'],
  unit: ['Unit', 'text'],
} satisfies TableReport['columns'];

const materials: TableReport[] = [
  report('materials/ingredients', {
    right: ['reports', 'ingredients'],
    columns: {
      ...INGREDIENT_COLUMNS,
      quantity: ['Quantity', 'number'],
      cost: ['Cost Price', 'money', 'cogs'],
      amount: ['Amount', 'money', 'cogs'],
    },
    totals: ['amount'],
    sort: '-quantity',
    filters: ['search', 'ingredient_category'],
    notes: ['The usage of ingredients is what was sold by the recipes of today.'],
    ...INGREDIENT_CHOICES,
    sql: `SELECT *, quantity * cost AS amount FROM (
      SELECT ${INGREDIENT}, ingredients.body ->> 'cost_per_unit' AS cost,
        round(total(used.quantity), 3) AS quantity
      FROM used_ingredients AS used JOIN ingredients ON ingredients.id = used.ingredient_id
      WHERE used.store_id = @store AND used.create_time BETWEEN @from AND @to AND ${PAID} AND ${OF_INGREDIENTS}
      GROUP BY ingredients.id)`,
  }),
  report('materials/ingredient-stock', {
    right: ['reports', 'ingredients'],
    columns: {
      ...INGREDIENT_COLUMNS,
      opening: ['Opening Stock', 'number'],
      stock_in: ['Stock In', 'number'],
      stock_out: ['Stock Out', 'number'],
      closing: ['Closing Stock', 'number'],
    },
    sort: 'name',
    filters: ['search', 'ingredient_category'],
    notes: [
      'Opening and closing stock are worked out from the movements since.',
      'Quantities with different units are not combined.',
    ],
    ...INGREDIENT_CHOICES,
    sql: `SELECT ${INGREDIENT},
        round(ingredients.body ->> 'stock_quantity' - total(quantity) FILTER (WHERE time >= @from), 3) AS opening,
        round(total(quantity) FILTER (WHERE quantity > 0 AND time BETWEEN @from AND @to), 3) AS stock_in,
        round(-total(quantity) FILTER (WHERE quantity < 0 AND time BETWEEN @from AND @to), 3) AS stock_out,
        round(ingredients.body ->> 'stock_quantity' - total(quantity) FILTER (WHERE time > @to), 3) AS closing
      FROM ingredients LEFT JOIN stock_movements ON stocked = 'ingredients' AND stocked_id = ingredients.id
      WHERE ${OF_INGREDIENTS} GROUP BY ingredients.id`,
  }),
  report('materials/suppliers', {
    right: ['reports', 'inventory'],
    columns: {
      supplier: ['Supplier Name', 'text'],
      code: ['Supplier Code', 'text'],
      stock_type: ['Stock Type', 'enum'],
      in_quantity: ['In Qty', 'number'],
      in_amount: ['In Amount', 'money', 'cogs'],
      out_quantity: ['Out Qty', 'number'],
      out_amount: ['Out Amount', 'money', 'cogs'],
      quantity: ['Total Quantity', 'number'],
      amount: ['Total Amount', 'money', 'cogs'],
    },
    totals: ['in_amount', 'out_amount', 'amount'],
    sort: 'supplier',
    filters: ['search', 'supplier_code'],
    notes: ['Suppliers show their finished stock documents.', 'Quantities with different units are not combined.'],
    sql: `SELECT *, in_quantity - out_quantity AS quantity, in_amount - out_amount AS amount FROM (
      SELECT suppliers.body ->> 'name' AS supplier, suppliers.body ->> 'code' AS code, stock_type,
        total(quantity) FILTER (WHERE movement_type != 'out') AS in_quantity,
        total(amount) FILTER (WHERE movement_type != 'out') AS in_amount,
        total(abs(quantity)) FILTER (WHERE movement_type = 'out') AS out_quantity,
        total(abs(amount)) FILTER (WHERE movement_type = 'out') AS out_amount
      FROM document_lines JOIN suppliers ON suppliers.id = supplier_id
      WHERE document_lines.store_id = @store AND time BETWEEN @from AND @to
        AND ${found("suppliers.body ->> 'name'")}
        AND ${has("suppliers.body ->> 'code'", 'supplier_code')}
      GROUP BY suppliers.id, stock_type)`,
  }),
  report('materials/inventory', {
    right: ['reports', 'inventory', 'items'],
    columns: {
      name: ['Item Name', 'text'],
      other_name: ['Item Other Name', 'text'],
      code: ['Item Code', 'text'],
      category_name: ['Item Category Name', 'text'],
      quantity: ['Stock Quantity', 'number'],
      unit: ['Unit', 'text'],
      cost: ['Cost Price', 'money', 'cogs'],
      value: ['Stock Value', 'money', 'cogs'],
    },
    totals: ['value'],
    sort: 'name',
    filters: ['search'],
    notes: ['Inventory is the stock of now, at the cost of today.'],
    sql: `SELECT *, quantity * cost AS value,
        (SELECT body ->> 'name' FROM categories WHERE id = category_id) AS category_name
      FROM stocked_goods WHERE store_id = @store AND ${found('name', 'code')}`,
  }),
];

const PEOPLE = `SELECT id, body ->> 'name' AS name, body ->> 'employee_number' AS employee_number FROM users
  WHERE company_id = @company AND delete_time IS NULL AND (body ->> 'store_ids' IS NULL
    OR EXISTS (SELECT 1 FROM json_each(body, '$.store_ids') WHERE value = @store)) ORDER BY name`;

const handovers: TableReport[] = [
  report('handover/shifts', {
    right: ['reports', 'users'],
    columns: {
      operator: ['Cashier', 'text'],
      start_time: ['Shift Start', 'date'],
      end_time: ['Shift End', 'date'],
      status: ['Status', 'enum'],
      order_quantity: ['Order Qty', 'number'],
      order_amount: ['Order Amount', 'money'],
      opening_cash: ['Opening Cash', 'money'],
      expected_cash: ['Expected Cash', 'money'],
      counted_cash: ['Counted Cash', 'money'],
      cash_variance: ['Cash Variance', 'money'],
    },
    sort: '-start_time',
    filters: ['employee_ids', 'search'],
    notes: ['Shift history keeps the drawer counts as they were signed off.'],
    // `handover_details` is matched to `rows` by position, so it must keep their order and length,
    // with null where there is no handover. The query finds a handover by store, start time and
    // operator, and takes the highest id if several fit. A reversed one counts only while the
    // shift is open. `IS NOT` also lets through a handover without a status, which `!=` would
    // drop.
    beside: (ask, rows) => ({
      options: { employees: ask(PEOPLE) },
      handover_details: rows.map(({ handover_id }) => (handover_id as number | null) ?? null),
    }),
    sql: `SELECT shift.body ->> 'operator_name' AS operator, shift.body ->> 'start_time' AS start_time,
        shift.body ->> 'end_time' AS end_time, shift.body ->> 'status' AS status,
        shift.body ->> '$.summary.closed_order_count' AS order_quantity,
        shift.body ->> '$.summary.closed_total' AS order_amount, shift.body ->> 'opening_cash' AS opening_cash,
        shift.body ->> 'expected_cash' AS expected_cash, shift.body ->> 'counted_cash' AS counted_cash,
        shift.body ->> 'cash_variance' AS cash_variance,
        (SELECT max(saved.id) FROM register_handovers AS saved WHERE saved.store_id = shift.store_id
          AND saved.body ->> 'start_time' = shift.body ->> 'start_time'
          AND saved.body ->> 'operator_id' = shift.body ->> 'operator_id'
          AND (saved.body ->> 'status' IS NOT 'reversed' OR shift.body ->> 'end_time' IS NULL)) AS handover_id
      FROM register_shifts AS shift
      WHERE shift.store_id = @store AND shift.delete_time IS NULL AND shift.body ->> 'start_time' <= @to
        AND coalesce(shift.body ->> 'end_time', @to) >= @from
        AND ${listed("(shift.body ->> 'operator_id')", 'employee_ids')} AND ${found("shift.body ->> 'operator_name'")}`,
  }),
  report('handover/attendance', {
    right: ['reports', 'users'],
    columns: {
      employee: ['Employees Name', 'text'],
      role: ['Role', 'enum'],
      check_in: ['Clock-in time', 'date'],
      check_out: ['Clock-out time', 'date'],
      hours: ['Total work (hours)', 'number'],
    },
    sort: '-check_in',
    filters: ['employee_ids', 'search'],
    notes: ['Attendance goes by the recorded clock-in, in the time zone of the outlet.'],
    // Here the clock-in itself must lie in the period, so work begun the evening before belongs to
    // that earlier day. Dividing by 3600000.0 keeps the fraction: 27,000,000 ms gives 7.5 hours,
    // where whole numbers would give 7. Without a clock-out the hours are NULL.
    beside: ask => ({ options: { employees: ask(PEOPLE) } }),
    sql: `SELECT users.body ->> 'name' AS employee, users.body ->> 'role' AS role,
        own.body ->> 'check_in_time' AS check_in, own.body ->> 'check_out_time' AS check_out,
        round((own.body ->> 'check_out_time' - own.body ->> 'check_in_time') / 3600000.0, 2) AS hours
      FROM shifts AS own JOIN users ON users.id = own.body ->> 'user_id'
      WHERE own.store_id = @store AND own.delete_time IS NULL AND own.body ->> 'check_in_time' BETWEEN @from AND @to
        AND ${listed('users.id', 'employee_ids')} AND ${found("users.body ->> 'name'")}`,
  }),
];

/** Several outlets side by side, materials, and the people's shifts. */
export const workspaceReports: TableReport[] = [...outlets, ...materials, ...handovers];
