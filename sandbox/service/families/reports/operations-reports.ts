import type { TableReport } from '../../rows/reports';
import { OF_MULTI_MENU, OF_SALES_TYPE, orderChoices } from './order-conditions';
import { found, has, IN_TIME, NOT_MERGED } from './sale-views';

/**
 * A calculation that is NULL or unknown also reads 'Fixed', because iif takes its second branch
 * for whatever is not true.
 */
const PERCENTAGE = "iif(calculation = 'percentage', 'Percentage', 'Fixed')";

/**
 * A misspelt group such as 'orders/history' does not compile. The part after the slash stays open,
 * since charge() puts its own kind there.
 */
type Path = `${'order' | 'transaction'}/${string}`;

/**
 * 'order/history' becomes '/api/reports/operations/order/history'. The path is omitted from the
 * rest by type, because the spread comes last and a second path in it would win over the one built
 * here.
 */
const report = (path: Path, rest: Omit<TableReport, 'path'>): TableReport => ({
  path: `/api/reports/operations/${path}`,
  ...rest,
});

/**
 * The history goes by the time an order was placed and leaves out cancelled ones; the second
 * report takes just those, by the time of cancellation or, without one, the closing time. An
 * unpaid order of 100 with 30 paid shows 70 outstanding and 'Partially paid'; an overpaid one
 * shows 0, never a negative amount. Any status filter other than 'paid' or 'all' gives the orders
 * not fully settled, partial ones included. Cancelled orders are read from their JSON in an inner
 * SELECT, so that the outer conditions can use names like time and cancellation.
 */
const orders: TableReport[] = [
  report('order/history', {
    right: 'orders',
    columns: {
      order_number: ['Order Code', 'text'],
      create_time: ['Placed at', 'date'],
      closed_time: ['Checkout', 'date'],
      sales_type: ['Sales Type', 'text'],
      table_name: ['Tables', 'text'],
      guest_count: ['Pax', 'number'],
      status: ['Status', 'enum'],
      subtotal: ['Subtotal', 'money'],
      discount_total: ['Discount', 'money'],
      fee_total: ['Extra Fee', 'money'],
      tax_total: ['Taxes', 'money'],
      tip_total: ['Tip', 'money'],
      rounding: ['Rounding', 'money'],
      grand_total: ['Total', 'money'],
      paid_total: ['Paid', 'money'],
      outstanding: ['Outstanding', 'money'],
      staff_name: ['Cashier', 'text'],
    },
    totals: [
      ...['guest_count', 'subtotal', 'discount_total', 'fee_total', 'tax_total'],
      ...['tip_total', 'rounding', 'grand_total', 'paid_total', 'outstanding'],
    ],
    sort: '-create_time',
    filters: ['status', 'sales_type', 'multi_menu', 'search'],
    notes: [
      'Order history shows paid orders first. Choose another status to see unpaid ones.',
      'Filters with times go by the time of the order.',
    ],
    // These are the values for the sales_type and multi_menu filters: the query compares the
    // chosen id with sales_type_id, so lists and conditions have to keep the same meaning of an
    // id.
    beside: ask => ({ filters: orderChoices(ask) }),
    sql: `SELECT id AS order_id, order_number, create_time, closed_time, sales_type_name AS sales_type, table_name,
        guest_count, subtotal, discount_total, fee_total, tax_total, tip_total, rounding, grand_total, paid_total, staff_name,
        max(0, grand_total - paid_total) AS outstanding,
        CASE WHEN status IN ('paid', 'completed') THEN 'Paid' WHEN paid_total > 0 THEN 'Partially paid'
          ELSE 'Unpaid' END AS status
      FROM sold_orders
      WHERE store_id = @store AND create_time BETWEEN @from AND @to AND status != 'cancelled'
        AND (@status IN ('', 'all') OR (@status = 'paid') = (status IN ('paid', 'completed')))
        AND ${OF_SALES_TYPE} AND ${OF_MULTI_MENU} AND ${found('order_number', 'local_order_number')}`,
  }),
  report('order/cancelled', {
    right: 'orders',
    columns: {
      order_number: ['Order Code', 'text'],
      time: ['Cancelled at', 'date'],
      sales_type: ['Sales Type', 'text'],
      table_name: ['Tables', 'text'],
      kind: ['Cancellation type', 'enum'],
      reason: ['Written reason', 'text'],
      cashier: ['Cancelled by', 'text'],
      approver: ['Approved by', 'text'],
      grand_total: ['Total', 'money'],
      reversed: ['Reversed settlement', 'money'],
    },
    totals: ['grand_total', 'reversed'],
    sort: '-time',
    filters: ['cancellation_type', 'sales_type', 'multi_menu', 'search'],
    notes: [
      'Cancelled orders show the amounts that their bills had.',
      'They are listed by the time of the cancellation. The reversed settlement is what had been paid before.',
    ],
    // The same choices as in the history, since this query pastes in the same two conditions. Its
    // inner SELECT must therefore keep sales_type_id, although no column shows it.
    beside: ask => ({ filters: orderChoices(ask) }),
    sql: `SELECT * FROM (SELECT id AS order_id, store_id, body ->> 'order_number' AS order_number,
          body ->> 'local_order_number' AS local_order_number,
          coalesce(body ->> 'cancelled_time', body ->> 'closed_time') AS time,
          body ->> 'sales_type_id' AS sales_type_id, body ->> 'sales_type_name' AS sales_type,
          body ->> 'table_name' AS table_name, coalesce(body ->> 'cancellation_type', 'legacy') AS cancellation,
          CASE body ->> 'cancellation_type' WHEN 'before_payment' THEN 'Before payment'
            WHEN 'after_payment' THEN 'After payment' ELSE 'Legacy / linked bill' END AS kind,
          body ->> '$.cancellation.reason' AS reason, body ->> '$.cancellation.cashier_name' AS cashier,
          body ->> '$.cancellation.admin_name' AS approver, body ->> 'grand_total' AS grand_total,
          coalesce(body ->> '$.cancellation.paid_before', 0) AS reversed
        FROM orders WHERE delete_time IS NULL AND body ->> 'status' = 'cancelled' AND ${NOT_MERGED})
      WHERE ${IN_TIME} AND (@cancellation_type IN ('', 'all') OR cancellation = @cancellation_type)
        AND ${OF_SALES_TYPE} AND ${OF_MULTI_MENU}
        AND ${found('order_number', 'local_order_number', 'reason', 'approver')}`,
  }),
];

/**
 * Both payment reports carry these notes, and both filter by the time of the event itself. A
 * payment in March that is refunded in April thus adds to March and lowers April.
 */
const PAYMENT_NOTES = [
  'Payments count when they were made, and refunds when they were given.',
  'What customers repay is received money; what is put on account is not yet.',
];

/**
 * The two queries read sources with different signs. In settlements a refund is already negative,
 * so the summary flips it for its own column and simply adds up the net: 100 paid and 30 refunded
 * give 100, 30 and 70. In payment_events amounts are unsigned, so the detail negates refunds
 * itself, and its total is 70 too. The summary groups by method and by exclusion, so one method
 * can fill two rows. The LEFT JOIN keeps payments without a member, and the table name before the
 * time condition qualifies the first column of that condition.
 */
const payments: TableReport[] = [
  report('transaction/summary', {
    columns: {
      method_name: ['Payment Method', 'text'],
      receipt_type: ['Payment Type', 'enum'],
      payment_quantity: ['Payment Qty', 'number'],
      payment_amount: ['Amount Paid', 'money'],
      refund_quantity: ['Refund Quantity', 'number'],
      refund_amount: ['Refunded Amount', 'money'],
      net_amount: ['Net Amount', 'money'],
    },
    totals: ['payment_quantity', 'payment_amount', 'refund_quantity', 'refund_amount', 'net_amount'],
    sort: '-payment_amount',
    filters: ['method_name', 'receipt_type'],
    notes: PAYMENT_NOTES,
    sql: `SELECT method_name, iif(is_excluded, 'Excluded receipts', 'Receipts') AS receipt_type,
        count(*) FILTER (WHERE event_type = 'paid') AS payment_quantity,
        total(amount) FILTER (WHERE event_type = 'paid') AS payment_amount,
        count(*) FILTER (WHERE event_type = 'refunded') AS refund_quantity,
        -total(amount) FILTER (WHERE event_type = 'refunded') AS refund_amount, total(amount) AS net_amount
      FROM (SELECT label AS method_name, event_type, excluded != 0 AS is_excluded, received + excluded AS amount
        FROM settlements WHERE ${IN_TIME})
      WHERE ${has('method_name', 'method_name')}
        AND (@receipt_type IN ('', 'all') OR (@receipt_type = 'excluded') = is_excluded)
      GROUP BY method_name, is_excluded`,
  }),
  report('transaction/detail', {
    columns: {
      order_number: ['Order ID', 'text'],
      time: ['Time', 'date'],
      type: ['Type', 'enum'],
      payment_number: ['Payment No.', 'text'],
      method_name: ['Payment Method', 'text'],
      amount: ['Payment Amount', 'money'],
      points_amount: ['Points value', 'money'],
      payer: ['Payer', 'text'],
      phone: ['Phone Number', 'text', 'members'],
      email: ['Email', 'text', 'members'],
      reference: ['Reference', 'text'],
      staff_name: ['Cashier', 'text'],
    },
    totals: ['amount', 'points_amount'],
    sort: '-time',
    filters: ['event_type', 'phone', 'email', 'order_number'],
    notes: PAYMENT_NOTES,
    sql: `SELECT order_id, order_number, time, iif(event_type = 'paid', 'Payments', 'Refunds') AS type, payment_number,
        method_name, iif(event_type = 'paid', amount, -amount) AS amount,
        iif(event_type = 'paid', points_amount, -points_amount) AS points_amount,
        member_name AS payer, members.body ->> 'phone' AS phone, members.body ->> 'email' AS email, reference, staff_name
      FROM payment_events LEFT JOIN members ON members.id = member_id
      WHERE payment_events.${IN_TIME} AND (@event_type IN ('', 'all') OR event_type = @event_type)
        AND ${has('phone', 'phone')} AND ${has('email', 'email')} AND ${has('order_number', 'order_number')}`,
  }),
];

/**
 * Taxes and fees share one shape and differ in path, labels and condition. The types argument is a
 * piece of SQL with its operator, such as "= 'tax'", and is pasted in directly after fee_type; it
 * has to be text written in the code, not a value from a request. The rate is shown for
 * percentages alone: a fixed charge gets NULL there, so its figure cannot be read as a percentage.
 * A charge without a name is still listed, under a fallback text.
 */
const charge = (kind: string, name: string, amount: string, types: string): TableReport =>
  report(`transaction/${kind}`, {
    columns: {
      order_number: ['Order ID', 'text'],
      time: ['Time', 'date'],
      name: [name, 'text'],
      calculation: ['Calculation', 'enum'],
      rate: [kind === 'taxes' ? 'Tax Rate' : 'Rate', 'percent'],
      amount: [amount, 'money'],
    },
    totals: ['amount'],
    sort: '-time',
    filters: ['name'],
    notes: ['Each charge counts once for each paid bill.'],
    sql: `SELECT order_id, order_number, time, coalesce(name, 'Historical charge — name unavailable') AS name,
        ${PERCENTAGE} AS calculation, iif(calculation = 'percentage', rate, NULL) AS rate, amount
      FROM paid_charges WHERE ${IN_TIME} AND fee_type ${types} AND ${has('name', 'name')}`,
  });

/**
 * Tips come from the order's own tip_total and not from paid_charges, which is why the fees report
 * leaves out the type 'tip': otherwise a tip could appear in both. Rows are dated by the closing
 * time, and unpaid orders or those without a tip are left out. The name is the same constant in
 * each row, so the name filter is tested against the literal 'Tip' and keeps either all rows or
 * none.
 */
const tips = report('transaction/tips', {
  columns: {
    order_number: ['Order ID', 'text'],
    time: ['Time', 'date'],
    name: ['Tip Name', 'text'],
    amount: ['Tip Amount', 'money'],
    staff_name: ['Cashier', 'text'],
  },
  totals: ['amount'],
  sort: '-time',
  filters: ['name'],
  notes: ['Each charge counts once for each paid bill.'],
  sql: `SELECT id AS order_id, order_number, closed_time AS time, 'Tip' AS name, tip_total AS amount, staff_name
    FROM sold_orders
    WHERE store_id = @store AND closed_time BETWEEN @from AND @to AND status IN ('paid', 'completed') AND tip_total > 0
      AND ${has("'Tip'", 'name')}`,
});

/**
 * Both reports read card_movements, but their transaction types do not overlap: money put on a
 * card stands in the first, money spent from it in the second. That keeps a deposit from being
 * counted again when it is spent. The second report turns the sign round, so a movement of -25 for
 * a payment shows as 25 and a refund to the card shows as -25. The first one's event filter knows
 * 'paid' for top-ups and takes other values as refunds, while card_type must be a transaction type
 * itself, 'payment' or 'refund'.
 */
const cards: TableReport[] = [
  report('transaction/topups', {
    right: ['reports', 'members'],
    columns: {
      member_name: ['Member Name', 'text'],
      time: ['Time', 'date'],
      type: ['Type', 'enum'],
      phone: ['Phone Number', 'text'],
      card_name: ['Card Name', 'text'],
      card_number: ['Card Code', 'text'],
      method_name: ['Payment Method', 'text'],
      paid_amount: ['New money received', 'money'],
      amount: ['Wallet Credit', 'money'],
      bonus_points: ['Bonus points', 'number'],
      balance_after: ['Balance After', 'money'],
      reference: ['Reference', 'text'],
    },
    totals: ['paid_amount', 'amount', 'bonus_points'],
    sort: '-time',
    filters: ['event_type', 'search'],
    notes: ['Top-ups are deposits of members. They become sales when the card pays for an order.'],
    sql: `SELECT *, iif(transaction_type = 'topup', 'Payments', 'Refunds') AS type FROM card_movements
      WHERE ${IN_TIME} AND transaction_type IN ('topup', 'topup_refund')
        AND (@event_type IN ('', 'all') OR (@event_type = 'paid') = (transaction_type = 'topup'))
        AND ${found('member_name', 'card_number', 'reference')}`,
  }),
  report('transaction/cards', {
    right: ['reports', 'members'],
    columns: {
      card_number: ['Card Code', 'text'],
      time: ['Time', 'date'],
      type: ['Type', 'enum'],
      card_name: ['Card Name', 'text'],
      member_name: ['Member Name', 'text'],
      order_code: ['Order ID', 'text'],
      amount: ['Amount', 'money'],
      balance_after: ['Balance After', 'money'],
    },
    totals: ['amount'],
    sort: '-time',
    filters: ['card_type', 'card_number'],
    notes: ['Card consumption shows what member cards paid and what went back to them.'],
    sql: `SELECT card_number, time, iif(transaction_type = 'payment', 'Payments', 'Refunds') AS type, card_name,
        member_name, order_number AS order_code, -amount AS amount, balance_after
      FROM card_movements
      WHERE ${IN_TIME} AND transaction_type IN ('payment', 'refund')
        AND (@card_type IN ('', 'all') OR transaction_type = @card_type) AND ${has('card_number', 'card_number')}`,
  }),
];

/**
 * Each booking fills one of two money columns and leaves the other NULL: an income of 50 gives
 * income 50 and no expenditure, so the two totals stay apart. Whatever is not 'income' counts as
 * expenditure. The inner SELECT gives occurred_at the name time, which the shared time condition
 * outside needs. The expense id arrives as text and is cast to a number, after the empty value has
 * been let through as no filter.
 */
const other = report('transaction/other', {
  right: ['reports', 'finance'],
  columns: {
    expense: ['Expense ID', 'text'],
    time: ['Time', 'date'],
    category_name: ['Category Name', 'text'],
    type: ['Type', 'enum'],
    income: ['Income', 'money'],
    expenditure: ['Expenditure', 'money'],
    method_name: ['Payment Method', 'text'],
    payer: ['Payer', 'text'],
    memo: ['Memo', 'text'],
    staff_name: ['Cashier', 'text'],
  },
  totals: ['income', 'expenditure'],
  sort: '-time',
  filters: ['expense_id', 'category_name', 'entry_type'],
  notes: ['Other income and expenses come from the bookkeeping, not from sales.'],
  // Offers the store's expense types for the expense_id filter, sorted by name. Deleted types are
  // not offered, though the report's own query has no such condition.
  beside: ask => ({
    filters: {
      expenses: ask(`SELECT id, body ->> 'name' AS name FROM expense_types
        WHERE store_id = @store AND delete_time IS NULL ORDER BY name`),
    },
  }),
  sql: `SELECT * FROM (SELECT *, occurred_at AS time, expense_name AS expense,
        iif(entry_type = 'income', 'Income', 'Expenditure') AS type, iif(entry_type = 'income', amount, NULL) AS income,
        iif(entry_type = 'income', NULL, amount) AS expenditure, payment_method_name AS method_name, payer_name AS payer
      FROM booked_money)
    WHERE ${IN_TIME} AND (@expense_id = '' OR expense_id = CAST(@expense_id AS INTEGER))
      AND (@entry_type IN ('', 'all') OR entry_type = @entry_type) AND ${has('category_name', 'category_name')}`,
});

/** An outlet's orders and money, line by line. */
export const operationsReports: TableReport[] = [
  ...orders,
  ...payments,
  charge('taxes', 'Tax Name', 'Amount', "= 'tax'"),
  charge('fees', 'Name', 'Amount', "NOT IN ('tax', 'tip')"),
  tips,
  ...cards,
  other,
];
