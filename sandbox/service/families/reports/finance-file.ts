/*
 * Lays out the finance report as tables for a file. One builder gives the statement with the
 * figures that the report already has; the other gives the details behind it and runs two more
 * queries, for order lines and stock movements. Both go through the same helper, which pairs rows
 * with the columns to show. The lists of labels decide which figures appear and in what order, so
 * their keys have to match the names in the report. The query text for the time at which a bill is
 * recognised is exported, so that statement and order lines share one rule.
 */
import { values } from '../../../../src/backoffice/reports/finance/pnl-calculations';
import { copies } from '../../../../src/backoffice/reports/finance/pnl-calculations-texts';
import type { FigureReport, ReportSheet } from '../../rows/reports';
import type { Fields } from '../../store/records';
import { inSpan } from './sale-views';

/**
 * Without a type, a column holds text.
 */
type Column = [key: string, label: string, type?: 'text' | 'money' | 'number' | 'percent' | 'date' | 'enum'];

function table(title: string, rows: Fields[], columns: Column[]): ReportSheet {
  // Rows pass through untouched. A field that has no column here simply isn't shown, so queries
  // may return more than a table needs.
  return { type: 'table', title, rows, columns: columns.map(([key, label, type = 'text']) => ({ key, label, type })) };
}

/**
 * Columns come out in the order in which the names are written.
 */
const amounts = (names: Record<string, string>): Column[] =>
  Object.entries(names).map(([key, label]) => [key, label, 'money']);

/**
 * Keys are those of the statement, and their order is that of the rows in the file. A key that the
 * statement lacks would leave a row without an amount.
 */
const STATEMENT = {
  gross_item_sales: 'Gross item sales',
  sales_discounts: 'Sales discounts',
  included_tax: 'Tax already included in item prices',
  net_item_sales: 'Net item sales',
  service_fees: 'Service & other fees',
  operating_revenue: 'POS operating revenue',
  cogs: 'COGS',
  operating_contribution: 'POS operating contribution',
  other_income: 'Other income',
  operating_expenses: 'Operating expenses',
  net_operating_result: 'Net operating result',
  tax_collected: 'Tax collected',
  tips_collected: 'Tips collected',
  customer_billings: 'Gross customer billings',
};
/**
 * Only these four are printed, though the position also holds collections including top-ups.
 */
const POSITION = {
  collections: 'Period collections',
  receivables: 'Period-end receivables',
  inventory_value: 'Inventory value',
  loyalty_liability: 'Loyalty point liability',
};
/**
 * Read from the row of each outlet, where the same figures stand side by side as columns.
 */
const EARNED = {
  operating_revenue: 'Operating revenue',
  cogs: 'COGS',
  operating_contribution: 'Operating contribution',
  other_income: 'Other income',
  operating_expenses: 'Operating expenditure',
  net_operating_result: 'Net operating result',
};

/**
 * Turns one record into a row per figure: cogs of 30_000 becomes a row named COGS with the amount
 * 30_000.
 */
const named = (labels: Record<string, string>, figures: Fields) =>
  Object.entries(labels).map(([key, name]) => ({ name, amount: figures[key] }));
const NAMED: Column[] = [
  ['name', 'Name', 'enum'],
  ['amount', 'Amount', 'money'],
];
/**
 * Queries have to return the outlet's name as store_name for this column to be filled.
 */
const PLACE: Column = ['store_name', 'Outlet'];
const ORDER: Column = ['order_number', 'Order'];

/** The statement as the screen shows it. */
export const financeFile: FigureReport['file'] = ({ statement, position, store_performance, ...figures }) => ({
  title: 'Finance statements',
  notes: [],
  sections: [
    table('Profit & Loss', named(STATEMENT, statement!), NAMED),
    table('Period-end position', named(POSITION, position!), NAMED),
    table('Store performance', store_performance!, [
      ['name', 'Outlet'],
      ['order_count', 'Orders', 'number'],
      ...amounts(EARNED),
    ]),
    table('Included bookkeeping records', figures.bookkeeping_entries!, [
      ['occurred_at', 'Time', 'date'],
      PLACE,
      ['entry_type', 'Type', 'enum'],
      ['category_name', 'Category'],
      ['expense_name', 'Account'],
      ['memo', 'Memo'],
      ['amount', 'Amount', 'money'],
    ]),
  ],
});

/** A correction moves no sale to another month. */
export const RECOGNISED = `(SELECT sold_orders.*, coalesce(first.time, closed_time, create_time) AS recognition_time
  FROM sold_orders LEFT JOIN first_sales AS first ON first.order_id = sold_orders.id)`;

/**
 * Lines follow the recognition time of their bill and not a time of their own, so they fall in the
 * same period as the bill in the statement. Bills that are open again or cancelled are left out by
 * their status. The amount of a line is what it sold for less its discount.
 */
const LINES = `SELECT order_number, item_name, option_name, variant_name, quantity, unit_price, sales - discount AS line_total, cogs
  FROM sold_lines JOIN ${RECOGNISED} AS bill ON bill.id = order_id
  WHERE bill.status IN ('paid', 'completed') AND ${inSpan('recognition_time', 'bill.store_id')}
  ORDER BY recognition_time DESC`;

/**
 * A movement keeps a kind and an id. The same id can occur in several tables, so each lookup
 * checks the kind first, and at most one of them gives a name. Rows marked as deleted aren't
 * filtered out, so old movements can still be named.
 */
const MOVEMENTS = `SELECT time, quantity, (SELECT body ->> 'name' FROM stores WHERE id = moved.store_id) AS store_name,
    coalesce((SELECT body ->> 'name' FROM ingredients WHERE stocked = 'ingredients' AND id = stocked_id),
      (SELECT body ->> 'name' FROM items WHERE stocked = 'items' AND id = stocked_id),
      (SELECT body ->> 'name' FROM options WHERE stocked = 'options' AND id = stocked_id),
      (SELECT body ->> 'name' FROM variants WHERE stocked = 'variants' AND id = stocked_id)) AS name
  FROM stock_movements AS moved
  WHERE ${inSpan('time')} ORDER BY time DESC`;

/** All that the statement is made of. */
export const financeSheets: FigureReport['sheets'] = ({ orders, payments, inventory, receivables, statement }, ask) => {
  const { net_sales_adjustment } = values({ statement });
  // Added up again from the separate orders, to be held against the statement, which is summed by
  // outlet.
  const revenue = orders!.reduce((sum, order) => sum + Number(order.operating_revenue), 0);
  // The second check is 0 when both ways agree. It is rounded to whole units, so tiny remainders
  // from adding fractions don't look like a difference: 0.3 gives 0, and 1200 stays 1200.
  const checks = [
    { name: 'Per-order rounding / floor adjustment', amount: net_sales_adjustment },
    { name: 'Orders and statement differ by', amount: Math.round(Number(statement!.operating_revenue) - revenue) },
  ];
  // Most tables reuse rows that the report has fetched; ask fetches the two that only the file
  // needs. Single columns are spread from small arrays with a cast, as TypeScript would otherwise
  // read them as plain lists of strings.
  return [
    table('Recognized order detail', orders!, [
      ORDER,
      ['recognition_time', 'Recognition time', 'date'],
      ...[PLACE, ['member_name', 'Customer'] as Column, ['staff_name', 'Cashier'] as Column],
      ...amounts({ subtotal: 'Gross item sales', discount_total: 'Discount', operating_revenue: 'Operating revenue' }),
      ...amounts({ cogs_total: 'COGS', operating_contribution: 'Contribution', grand_total: 'Billings' }),
    ]),
    table('Order lines', ask(LINES), [
      ...[ORDER, ['item_name', 'Item'] as Column, ['option_name', 'Option'] as Column],
      ['variant_name', 'Variant'],
      ['quantity', 'Quantity', 'number'],
      ...amounts({ unit_price: 'Price', line_total: 'Amount', cogs: 'COGS' }),
    ]),
    table('Payments', payments!, [
      ...[['payment_number', 'Payment No.'] as Column, ORDER, PLACE],
      ['paid_time', 'Time', 'date'],
      ['payment_method_name', 'Payment Method'],
      ['amount', 'Amount', 'money'],
    ]),
    table('Inventory', inventory!, [
      ...[PLACE, ['stock_type', 'Type', 'enum'] as Column, ['name', 'Name'] as Column],
      ['quantity', 'Quantity', 'number'],
      ['unit', 'Unit'],
      ...amounts({ cost: 'Cost Price', value: 'Stock Value' }),
    ]),
    table('Stock movements', ask(MOVEMENTS), [
      ['time', 'Time', 'date'],
      PLACE,
      ['name', 'Name'],
      ['quantity', 'Quantity', 'number'],
    ]),
    table('Receivables', receivables!, [
      ORDER,
      ['create_time', 'Time', 'date'],
      PLACE,
      ['member_name', 'Customer'],
      ...amounts({ grand_total: 'Total', outstanding: 'Outstanding' }),
    ]),
    table('Checks', checks, NAMED),
    table(
      'Definitions',
      copies['en']!.rules.map(([name, text]) => ({ name, text })),
      [
        ['name', 'Name', 'enum'],
        ['text', 'Details'],
      ],
    ),
  ];
};
