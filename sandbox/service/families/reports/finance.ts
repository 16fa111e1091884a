import { money, sum } from '../../../../src/shared/money/money';
import { pointValue } from '../../../../src/shared/money/points';
import type { FinancePosition, FinanceReport, FinanceStatement, PointRules } from '../../../../src/shared/records';
import type { FigureReport, Figures } from '../../rows/reports';
import type { Fields } from '../../store/records';
import { financeFile, financeSheets, RECOGNISED } from './finance-file';
import { IN_OUTLETS, inSpan, PAID } from './sale-views';
import { topupFigures } from './topup-figures';

/**
 * Bills as they stand now, on the day of their first sale, as everywhere: one whose payment went back is open again, and in
 * no statement.
 */
const EARNED = `SELECT *, net_sales + fee_total AS operating_revenue,
    net_sales + fee_total - cogs_total AS operating_contribution
  FROM ${RECOGNISED} WHERE ${PAID} AND ${inSpan('recognition_time')}`;

/** Books go by the calendar: the rent of the first of January is none of December's, however late the outlet closes. */
const BOOKED = `SELECT * FROM booked_money WHERE ${inSpan('occurred_at', 'store_id', 'day_')}`;

/** What was paid for bills, and what customers repaid of what they owed; what went back counts on the day when it did. */
const COLLECTED = `SELECT store_id, order_number, payment_number, time AS paid_time,
    method_name AS payment_method_name, payment_type AS method, method_key, event_type,
    iif(event_type = 'paid', points_used, -points_used) AS points_used, iif(event_type = 'paid', amount, -amount) AS amount
  FROM payment_events WHERE NOT excluded AND ${inSpan('time')}`;

/** When that time ends in the outlet of a row. */
const END = `(SELECT value ->> 'to' FROM json_each(@spans) WHERE value ->> 'store' = store_id)`;

/** Bills of that time or before which weren't paid in full at its end. */
const OWED = `SELECT * FROM (SELECT store_id, order_number, create_time, table_name, member_name, grand_total,
      grand_total - (SELECT total(amount + coalesce(points_amount, 0)) FROM order_payments
        WHERE order_id = sold_orders.id AND paid_time <= ${END}
          AND (coalesce(status, 'paid') != 'refunded' OR refunded_time > ${END})) AS outstanding
    FROM sold_orders WHERE ${IN_OUTLETS} AND status != 'cancelled' AND create_time <= ${END}
      AND (closed_time IS NULL OR closed_time > ${END}))
  WHERE outstanding > 0.009`;

/** What customers who pay later owe at its end: their bills are closed, and brought no money yet. */
const ON_ACCOUNT = `SELECT store_id, max(0, total(
      iif(body ->> 'transaction_type' IN ('charge', 'adjustment_debit'), 1, -1) * (body ->> 'amount'))) AS amount
  FROM receivable_entries WHERE delete_time IS NULL AND ${IN_OUTLETS} AND body ->> 'occurred_at' <= ${END}
  GROUP BY store_id, body ->> 'account_id'`;

const STOCK = `SELECT *, quantity * cost AS value FROM stocked_materials WHERE ${IN_OUTLETS} AND quantity != 0`;

const MARGIN = `iif(operating_revenue > 0, round(operating_contribution * 1000.0 / operating_revenue) / 10, 0)
  AS contribution_margin_percent`;

/** What is added up of an outlet's bills, and what the statement calls it. */
const EARNINGS = {
  gross_item_sales: 'subtotal',
  sales_discounts: 'discount_total',
  included_tax: 'included_tax_total',
  net_item_sales: 'net_sales',
  service_fees: 'fee_total',
  operating_revenue: 'operating_revenue',
  cogs: 'cogs_total',
  operating_contribution: 'operating_contribution',
  tax_collected: 'tax_total',
  tips_collected: 'tip_total',
  customer_billings: 'grand_total',
  promotion_discounts: 'promotion_total',
} satisfies Partial<Record<keyof FinanceStatement, string>>;
const BOOKS = { other_income: 'income', operating_expenses: 'expenditure' } satisfies Partial<
  Record<keyof FinanceStatement, string>
>;
const POSITION: (keyof FinancePosition)[] = ['collections', 'receivables', 'inventory_value'];

const totals = (names: Record<string, string>, amount: (name: string) => string) =>
  Object.entries(names).map(([name, of]) => `${amount(of)} AS ${name}`);
const ofOutlet = (figure: string, from: string) =>
  `(SELECT ${figure} FROM (${from}) AS own WHERE own.store_id = stores.id)`;

/** An outlet a row. What the company earned is their sum. */
const RESULTS = `SELECT *, operating_contribution + other_income - operating_expenses AS net_operating_result, ${MARGIN}
  FROM (SELECT stores.id, stores.body ->> 'name' AS name, coalesce(order_count, 0) AS order_count,
      ${totals(Object.fromEntries(Object.keys(EARNINGS).map(name => [name, name])), name => `coalesce(${name}, 0)`)},
      ${totals(BOOKS, type => ofOutlet(`total(amount) FILTER (WHERE entry_type = '${type}')`, BOOKED))},
      ${ofOutlet('total(amount)', COLLECTED)} AS collections,
      ${ofOutlet('total(outstanding)', OWED)} + ${ofOutlet('total(amount)', ON_ACCOUNT)} AS receivables,
      ${ofOutlet('total(value)', STOCK)} AS inventory_value
    FROM stores LEFT JOIN (SELECT store_id, count(*) AS order_count, ${totals(EARNINGS, field => `total(${field})`)}
      FROM (${EARNED}) GROUP BY store_id) AS earned ON earned.store_id = stores.id
    WHERE stores.id IN (SELECT value FROM json_each(@outlets)) ORDER BY stores.id)`;

const OUTLET = `(SELECT body ->> 'name' FROM stores WHERE id = own.store_id) AS store_name`;

/** What the queries don't say. */
type Told = 'range' | 'timezone' | 'scope' | 'store' | 'statement' | 'position';

/** What the outlets earned in a day or a month, and where they stand at its end. */
export const finance: FigureReport = {
  path: '/api/reports/finance',
  right: 'finance',
  filters: ['scope'],
  figures: {
    company: { one: `SELECT body ->> 'brand_name' AS brand_name FROM companies WHERE id = @company` },
    store_performance: RESULTS,
    orders: `SELECT id, order_number, status, recognition_time, ${OUTLET}, member_name, staff_name, subtotal,
        discount_total, operating_revenue, cogs_total, operating_contribution, ${MARGIN}, grand_total
      FROM (${EARNED}) AS own ORDER BY recognition_time DESC`,
    bookkeeping_entries: `SELECT *, ${OUTLET} FROM (${BOOKED}) AS own ORDER BY occurred_at DESC`,
    payments: `SELECT payment_number, order_number, paid_time, payment_method_name, amount, ${OUTLET}
      FROM (${COLLECTED}) AS own ORDER BY paid_time DESC`,
    payment_methods: `SELECT coalesce(method_key, method) AS method, count(*) FILTER (WHERE event_type = 'paid') AS count,
        total(points_used) AS points_used, total(amount) AS collected_amount
      FROM (${COLLECTED}) GROUP BY 1 ORDER BY collected_amount DESC`,
    receivables: `SELECT *, ${OUTLET} FROM (${OWED}) AS own ORDER BY create_time`,
    inventory: `SELECT *, ${OUTLET} FROM (${STOCK}) AS own ORDER BY value DESC`,
    card_spending: { one: `SELECT total(amount) AS amount FROM (${COLLECTED}) WHERE method = 'member_card'` },
    points: {
      one: `SELECT total(members.body ->> 'points_balance') AS balance,
          (SELECT body ->> 'rules' FROM member_points_settings WHERE id = @company) AS rules
        FROM members WHERE company_id = @company AND delete_time IS NULL`,
    },
    ...topupFigures,
  } satisfies Record<Exclude<keyof FinanceReport, Told> | 'card_spending' | 'points' | 'topup_methods', unknown>,
  reply({ card_spending, points, topup_methods, ...figures }, { timezone, scope }) {
    const { store_performance: outlets, topup_summary } = figures as Figures;
    const added = (names: string[]) =>
      Object.fromEntries(names.map(name => [name, money(sum(outlets!.map(outlet => Number(outlet[name]))))]));
    const statement = added([...Object.keys(EARNINGS), ...Object.keys(BOOKS), 'net_operating_result']);
    const position = added(POSITION);
    const rules = JSON.parse(String(points!.rules ?? '{}')) as PointRules;
    return {
      ...figures,
      timezone,
      scope: scope || 'store',
      statement: { ...statement, other_discounts: statement.sales_discounts! - statement.promotion_discounts! },
      position: {
        ...position,
        loyalty_liability: money(Number(points!.balance) * pointValue(rules)),
        external_collections_including_topups: money(
          position.collections! - Number(card_spending!.amount) + Number(topup_summary!.net_received),
        ),
      },
      topup_summary: { ...topup_summary, by_method: topup_methods } satisfies Fields,
    };
  },
  file: financeFile,
  sheets: financeSheets,
};
