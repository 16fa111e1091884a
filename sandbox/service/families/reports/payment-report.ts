/*
 * Builds the payment report of an outlet from a set of named queries, the figures. The shared SQL
 * pieces nest: the filtered payment events are the base, the receipts are those events without the
 * amounts on account, and totals and lists are laid over one or the other. After the queries,
 * reply() derives the recap from their rows and folds the helper figures away, and file() turns a
 * part of that result into a printable document.
 */
import type { PaymentRecap, PaymentReport } from '../../../../src/shared/records';
import type { ReportColumn } from '../../../../src/shared/reports/report-reply';
import type { FigureReport, Figures } from '../../rows/reports';
import { found, IN_TIME } from './sale-views';
import { topupFigures } from './topup-figures';

/**
 * Stored amounts carry no sign, so net adds one: 100 paid and 30 refunded sum to 70. An empty
 * method or 'all' keeps every method. The search covers the people, numbers and references of a
 * payment.
 */
const PAYMENTS = `SELECT *, iif(event_type = 'paid', amount, -amount) AS net FROM payment_events
  WHERE ${IN_TIME} AND (@method IN ('', 'all') OR method_key = @method)
    AND ${found('order_number', 'payment_number', 'member_name', 'staff_name', 'reference', 'card_last6')}`;

/** What was put on account brings nothing yet. */
const RECEIPTS = `SELECT * FROM (${PAYMENTS}) WHERE NOT excluded`;

/**
 * Refunds stay positive here because they have their own columns; only net carries the minus.
 * total() gives 0 where sum() would give NULL, so an empty period still has figures.
 */
const TOTALS = `count(*) FILTER (WHERE event_type = 'paid') AS payment_qty,
  total(amount) FILTER (WHERE event_type = 'paid') AS payment_amount,
  count(*) FILTER (WHERE event_type = 'refunded') AS refund_qty,
  total(amount) FILTER (WHERE event_type = 'refunded') AS refund_amount`;

/** A payment that went back is listed at both times. */
const LISTED = `SELECT payment_number, order_number, time AS paid_time, time AS create_time, method_name AS payment_method_name,
    payment_type AS method, member_name AS customer_name, staff_name AS cashier_name, card_last6, reference, net AS amount,
    event_type AS status
  FROM (${PAYMENTS})`;

/**
 * Adds up the charges of one order, so two taxes of 5 and 10 make a single row of 15. The argument
 * is SQL with its operator, pasted in after fee_type. The payment method filter plays no part
 * here, so choosing a method leaves taxes and fees as they are.
 */
const charges = (types: string) => `SELECT order_number, time, total(amount) AS amount FROM paid_charges
  WHERE ${IN_TIME} AND fee_type ${types} AND ${found('order_number')} GROUP BY order_id ORDER BY time DESC`;

/**
 * Paid bills by closing time, the base for the order total and the tips. Like the charges, they
 * follow the search by order number but not the method.
 */
const BILLS = `SELECT order_number, closed_time AS time, grand_total, tip_total FROM sold_orders
  WHERE store_id = @store AND closed_time BETWEEN @from AND @to AND status IN ('paid', 'completed')
    AND ${found('order_number')}`;

/**
 * Row values are untyped, hence Number(). An empty list gives 0.
 */
const sum = (rows: Record<string, unknown>[]) => rows.reduce((total, { amount }) => total + Number(amount), 0);

const column = (key: string, label: string, type = 'text'): ReportColumn => ({ key, label, type });
/**
 * The labels for the printed total section, in printing order. It is partial on purpose of the
 * type: recap keys without a label here, such as topup_received, stay in the reply but are not
 * printed.
 */
const RECAP: Partial<Record<PaymentRecap, string>> = {
  receipts: 'Receipts',
  refunds: 'Refunds',
  net_collected: 'Net collected',
  order_total: 'Order total',
  tax: 'Taxes',
  fees: 'Extra Fee',
  tips: 'Tip',
  topups: 'Net top-up received',
  external_collections_including_topups: 'External collections incl. top-ups',
};

/** The money that an outlet took in a day or a month, for when the reports of its own parts are missing. */
export const paymentReport: FigureReport = {
  path: '/api/reports/payments',
  filters: ['method', 'search'],
  figures: {
    available_methods: `SELECT value ->> 'key' AS key, value ->> 'name' AS name
      FROM payment_methods, json_each(body, '$.methods') WHERE payment_methods.id = @store AND value ->> 'enabled'`,
    summary: { one: `SELECT ${TOTALS}, total(net) AS net_collected FROM (${RECEIPTS})` },
    methods: `SELECT method_name AS label, payment_type AS type, method_key AS method, ${TOTALS}
      FROM (${RECEIPTS}) GROUP BY method_name ORDER BY payment_amount DESC`,
    payments: `${LISTED} ORDER BY paid_time DESC`,
    cards: `${LISTED} WHERE payment_type = 'card' ORDER BY paid_time DESC`,
    taxes: charges("= 'tax'"),
    fees: charges("NOT IN ('tax', 'tip')"),
    tips: `SELECT order_number, time, tip_total AS amount FROM (${BILLS}) WHERE tip_total > 0 ORDER BY time DESC`,
    other_income_expenses: `SELECT occurred_at AS time, entry_type AS type, coalesce(nullif(memo, ''), expense_name) AS description,
        iif(entry_type = 'income', amount, -amount) AS amount
      FROM booked_money WHERE store_id = @store AND occurred_at BETWEEN @day_from AND @day_to
        AND ${found('memo', 'expense_name', 'staff_name')} ORDER BY occurred_at DESC`,
    totals: {
      one: `SELECT total(grand_total) AS order_total, (SELECT total(net) FROM (${RECEIPTS})
        WHERE coalesce(payment_type, '') != 'member_card') AS from_outside FROM (${BILLS})`,
    },
    topups: `SELECT coalesce(own.body ->> 'public_id', 'REV-' || own.id) AS public_id, own.body ->> 'reverses' AS original_reference,
        member_name, card_name, card_number, member_topup_plans.body ->> 'name' AS plan_name, moved.time,
        method_name AS payment_method_name, users.body ->> 'name' AS cashier_name, abs(moved.paid_amount) AS amount,
        moved.amount AS stored_value, moved.balance_after, coalesce(bonus_points, 0) AS points,
        iif(transaction_type = 'topup', 'paid', 'refunded') AS status, own.body ->> 'reversal_id' IS NOT NULL AS reversed,
        moved.reference
      FROM card_movements AS moved JOIN wallet_transactions AS own USING (id)
        LEFT JOIN member_topup_plans ON member_topup_plans.id = own.body ->> 'plan_id'
        LEFT JOIN users ON users.id = own.body ->> 'created_by'
      WHERE moved.${IN_TIME} AND transaction_type IN ('topup', 'topup_refund')
        AND ${found('member_name', 'card_number', "users.body ->> 'name'", 'moved.reference')} ORDER BY moved.time DESC`,
    ...topupFigures,
  } satisfies Record<Exclude<keyof PaymentReport, 'store' | 'range' | 'recap'> | 'totals' | 'topup_methods', unknown>,
  // Runs on the finished rows of the queries. Taking totals and topup_methods out of the rest
  // keeps these two helpers from appearing as figures of their own in the reply.
  reply({ totals, topup_methods, ...figures }) {
    const { summary, topup_summary, taxes, fees, tips } = figures as Figures;
    const { received, refunded, net_received, net_wallet_credit } = topup_summary!;
    // Taxes, fees and tips are summed from the listed rows, so recap and lists agree under the
    // same search. The last entry leaves out what member cards paid, since that money came in
    // earlier as a top-up and would count twice: with 100 in cash, 40 by member card and a net
    // top-up of 50, net_collected is 140 and the external collections are 150. The satisfies
    // clause makes a forgotten recap key a type error.
    const recap = {
      receipts: summary!.payment_amount,
      refunds: summary!.refund_amount,
      net_collected: summary!.net_collected,
      order_total: totals!.order_total,
      tax: sum(taxes!),
      fees: sum(fees!),
      tips: sum(tips!),
      topup_received: received,
      topup_refunded: refunded,
      topups: net_received,
      topup_wallet_credit: net_wallet_credit,
      external_collections_including_topups: Number(totals!.from_outside) + Number(net_received),
    } satisfies Record<PaymentRecap, unknown>;
    // The top-up methods move into topup_summary as by_method, where the reply's readers find
    // them.
    return { ...figures, recap, topup_summary: { ...topup_summary, by_method: topup_methods } };
  },
  // Needs the recap, so it works on what reply() returns and not on the bare figures. The payments
  // table also lists amounts put on account, which the totals and the summary by method leave out,
  // so its sum can be higher than the net collected. Refunds stand in it as negative amounts.
  file: ({ recap, methods, payments }) => ({
    title: 'Payment reports',
    notes: [],
    sections: [
      {
        title: 'Total',
        type: 'fields',
        rows: Object.entries(RECAP).map(([key, label]) => ({ label, type: 'money', value: recap![key] })),
      },
      {
        title: 'Payment Summary',
        type: 'table',
        rows: methods!,
        columns: [
          column('label', 'Payment Method'),
          column('payment_qty', 'Payment Qty', 'number'),
          column('payment_amount', 'Payment Amount', 'money'),
          column('refund_qty', 'Refund Quantity', 'number'),
          column('refund_amount', 'Refunded Amount', 'money'),
        ],
      },
      {
        title: 'Payments',
        type: 'table',
        rows: payments!,
        columns: [
          column('payment_number', 'Payment No.'),
          column('order_number', 'Order'),
          column('paid_time', 'Time', 'date'),
          column('payment_method_name', 'Payment Method'),
          column('customer_name', 'Customer'),
          column('cashier_name', 'Cashier'),
          column('reference', 'Reference'),
          column('amount', 'Amount', 'money'),
        ],
      },
    ],
  }),
};
