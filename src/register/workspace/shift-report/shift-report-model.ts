/*
 * Works out what a shift report says, as groups of labelled figures that screen and paper put into
 * words later. `model` turns away an unavailable summary, settles the expected cash once, and
 * passes it to the cash group so that both agree. Lists from the summary's details go through
 * `listGroup`, which keeps "never stored" apart from "empty". Rows made by `amount` and `counted`
 * turn a missing figure into 0, whereas payment rows keep null, because there an unknown amount
 * decides whether the list is complete.
 */
import { money, sum } from '../../../shared/money/money';
import type { RegisterShift, ShiftDetails, ShiftSummary } from '../../../shared/records';
import { BILLED } from './report-texts';

/** The sections of a shift report, in the order in which they are printed. */
export const sections = [
  ['sales', 'Sales totals'],
  ['sales_details', 'Sales details'],
  ['payments', 'Payment summary'],
  ['cashbox', 'Cashbox confirmation'],
  ['items', 'Item sales'],
  ['categories', 'Category sales'],
  ['cash', 'Cash reconciliation'],
  ['toppings', 'Topping sales'],
  ['topups', 'Member top-ups & corrections'],
  ['bookkeeping', 'Bookkeeping'],
  ['open_orders', 'Unfinished orders'],
  ['profit', 'Profit and loss'],
] as const;

export type SectionKey = (typeof sections)[number][0];

/** What most people want on paper. */
export const defaultSections: readonly SectionKey[] = ['sales', 'payments', 'cashbox', 'categories'];

/**
 * The label is English and gets translated only when the row is shown, so a changed label also
 * needs its translations changed.
 */
export interface ReportRow {
  label: string;
  /**
   * Null means unknown, which is not the same as 0.
   */
  value: number | string | null;
  /** "money" when missing. */
  type?: 'money' | 'count' | 'text';
  /** Closes its group. */
  total?: boolean;
  /** How many payments; null when that isn't known. */
  count?: number | null;
  /** A payment method, which has its own name. */
  method?: boolean;
}

export interface ReportEntry {
  /** Somebody's own word for it: no language changes it. */
  name: string;
  rows: ReportRow[];
}

export interface ReportGroup {
  title: string;
  rows: ReportRow[];
  /**
   * Only groups made from a list have entries; their `rows` then hold totals, if there are any.
   */
  entries?: ReportEntry[];
  /** The list behind it was never stored. */
  unavailable?: boolean;
  message?: string;
}

/** The groups that stand on their own; two of those on paper are parts of them. */
export type GroupKey = Exclude<SectionKey, 'sales_details' | 'cashbox'>;

/**
 * Holds the very record and summary that were passed in, not copies.
 */
export interface ReportModel {
  record: RegisterShift;
  summary: ShiftSummary;
  /** What should be in the drawer. */
  expected: number;
  groups: Record<GroupKey, ReportGroup>;
}

/** Stands in for a summary that could not be had. */
export type AnySummary = ShiftSummary | { unavailable: true; error?: string };

/**
 * Null, undefined and an object marked unavailable all fail; after a true answer the compiler
 * treats the summary as real figures.
 */
export function isAvailable(summary: AnySummary | null | undefined): summary is ShiftSummary {
  return !!summary && !('unavailable' in summary && summary.unavailable);
}

/** What isn't a number counts as 0, and so does minus zero. */
function figure(value: unknown): number {
  // "12.5" gives 12.5; null, undefined and "abc" give 0. Negating a figure of 0 makes minus zero,
  // which `amount` clears by coming through here again.
  return Number(value) || 0;
}

/**
 * Whole cents can be compared exactly: 1.1 + 2.2 is not quite 3.3 in floating point, but 110 + 220
 * is 330.
 */
export function cents(value: unknown): number {
  return Math.round(figure(value) * 100);
}

/** What should be in the drawer: as the close saved it, else as it adds up. */
export function expectedCash(record: RegisterShift, summary: Partial<ShiftSummary>): number {
  // A saved 0 is an answer too, hence the test for null and not for falsy.
  if (record.expected_cash != null) return figure(record.expected_cash);
  const { cash_revenue, cash_topups, cash_other_income, cash_other_expenses } = summary;
  // With 100 at the opening, 50.1 from sales, 20.2 from top-ups, 5 of other income and 7 of
  // expenses, 168.3 should be there.
  const into = [record.opening_cash, cash_revenue, cash_topups, cash_other_income].map(figure);
  return money(sum(into) - figure(cash_other_expenses));
}

export type PaymentFigures = Pick<ShiftSummary, 'payments' | 'payment_summary_incomplete'> & {
  collected_total?: number | null;
};

/** What came in by each method. A list that doesn't come to the collected total is never shown as complete. */
export function paymentGroup({ payments, payment_summary_incomplete, collected_total }: PaymentFigures): ReportGroup {
  // Missing and null become one case, "unknown"; a collected total of 0 stays known.
  const collected = collected_total ?? null;
  // Without a name the method's key serves, with spaces for underscores: "member_card" becomes
  // "member card". Without either it is "Payment".
  const methods: ReportRow[] = (Array.isArray(payments) ? payments : []).map(({ name, method, count, amount }) => ({
    label: name || (method || 'Payment').replaceAll('_', ' '),
    value: amount ?? null,
    count: count ?? null,
    method: true,
  }));
  // A single unknown count or amount is enough to fail, even where the sum would fit. Amounts of
  // 1.1 and 2.2 match a collected 3.3, but not 3.31, which is 331 cents against 330. An empty list
  // matches a collected total of 0.
  const isComplete =
    !payment_summary_incomplete &&
    collected !== null &&
    methods.every(({ count, value }) => count !== null && value !== null) &&
    sum(methods.map(({ value }) => cents(value))) === cents(collected);
  // A count of a partial list would look like the full number, so it stays unknown.
  const count = isComplete ? sum(methods.map(row => figure(row.count))) : null;
  // False when the list is complete and has payments; the group then gets no message at all.
  const message = isComplete
    ? !methods.length && 'No payments in this shift'
    : 'Payment details unavailable for this shift.';
  return {
    title: 'Payment summary',
    rows: [...methods, { label: 'Collected total', value: collected, total: true, count }],
    ...(message && { message }),
  };
}

/** The whole report, for screen and paper. */
export function model(record: RegisterShift, summary: AnySummary | null | undefined): ReportModel {
  if (!isAvailable(summary)) throw new Error('Shift totals unavailable.');
  const expected = expectedCash(record, summary);
  // Without details each list below is undefined, and its group comes out as unavailable instead
  // of failing.
  const { details = {} } = summary;
  return {
    record,
    summary,
    expected,
    groups: {
      sales: salesGroup(summary),
      payments: paymentGroup(summary),
      cash: cashGroup(record, summary, expected),
      profit: profitGroup(summary),
      open_orders: openOrders(summary),
      items: soldGroup('Item sales', details.items),
      categories: soldGroup('Category sales', details.categories),
      toppings: soldGroup('Topping sales', details.toppings),
      topups: listGroup('Member top-ups & corrections', details.topups, row => ({
        name: row.tender_method || '—',
        rows: [
          counted('Entries', row.count),
          amount('Paid / returned (net)', row.paid_amount),
          amount('Wallet credit (net)', row.credit_amount),
        ],
      })),
      bookkeeping: listGroup('Bookkeeping', details.bookkeeping, row => ({
        name: `${row.entry_type || '—'} / ${row.payment_method_key || '—'}`,
        rows: [counted('Entries', row.count), amount('Amount', row.amount)],
      })),
    },
  };
}

/**
 * Leaves the type out, which makes the row money.
 */
const amount = (label: string, value: unknown): ReportRow => ({ label, value: figure(value) });

const counted = (label: string, value: unknown): ReportRow => ({ label, value: figure(value), type: 'count' });

/** What is taken off shows so. */
const taken = (label: string, value: unknown): ReportRow => amount(label, -figure(value));

const inTotal = (row: ReportRow): ReportRow => ({ ...row, total: true });

/**
 * Discounts are negated, so 5 shows as -5. The billed amount follows the total as the last row,
 * and its label is shared with the module that words the rows.
 */
function salesGroup(summary: ShiftSummary): ReportGroup {
  return {
    title: 'Sales totals',
    rows: [
      counted('Closed orders', summary.closed_order_count),
      counted('Cancelled orders', summary.cancelled_order_count),
      counted('Cancelled quantity', summary.cancelled_quantity),
      amount('Subtotal', summary.subtotal),
      taken('Cashier discounts', summary.discount_total),
      amount('Delivery fee', summary.delivery_fee),
      amount('Tax', summary.tax_total),
      amount('Service fees', summary.fee_total),
      amount('Rounding / adjustment', summary.rounding_adjustment),
      amount('Tip', summary.tip_total),
      inTotal(amount('Total', summary.closed_total)),
      amount(BILLED, summary.receivable),
    ],
  };
}

function cashGroup(record: RegisterShift, summary: ShiftSummary, expected: number): ReportGroup {
  const running = [
    amount('Opening balance', record.opening_cash),
    amount('Order revenue (cash)', summary.cash_revenue),
    amount('Cash top-ups (net)', summary.cash_topups),
    amount('Other cash income', summary.cash_other_income),
    amount('Cash expenses', summary.cash_other_expenses),
    inTotal(amount(record.end_time ? 'Expected cash' : 'Estimated cash', expected)),
  ];
  // The drawer count may be in either field; 0 is a real count, and only null or undefined moves
  // on to the next.
  const inDrawer = record.counted_cash ?? record.closing_cash;
  // A register that closes without the service may not have saved it.
  const missed = inDrawer == null ? 0 : money(figure(inDrawer) - expected);
  // The saved variance goes first under either of its names, then the difference worked out here:
  // 160 counted against 168.3 expected gives -8.3. Inside this function the name `counted` means
  // this list and hides the helper for count rows.
  const counted: ReportRow[] = [
    amount('Counted cash', inDrawer),
    inTotal(amount('Variance', record.cash_variance ?? record.cash_difference ?? missed)),
    { label: 'Closing note', value: record.note || '—', type: 'text' },
  ];
  // A running shift has nothing counted yet, so it stops at the estimate.
  return { title: 'Cash reconciliation', rows: record.end_time ? [...running, ...counted] : running };
}

/**
 * The results are taken from the summary as they are; nothing here adds the rows up to the net
 * result.
 */
function profitGroup(summary: ShiftSummary): ReportGroup {
  return {
    title: 'Profit and loss',
    rows: [
      amount('Rounding / adjustment', summary.rounding_adjustment),
      taken('Cost of goods', summary.cogs_total),
      amount('Gross profit', summary.gross_profit),
      amount('Service fee income', summary.fee_total),
      amount('Other income', summary.other_income),
      taken('Other expenses', summary.other_expenses),
      inTotal(amount('Net operating result', summary.net_operating_result)),
    ],
  };
}

/**
 * An order of 50 with 20 paid leaves 30 unpaid.
 */
function openOrders(summary: ShiftSummary): ReportGroup {
  const group = listGroup('Unfinished orders', summary.details?.open_orders, order => ({
    name: order.order_number || '—',
    rows: [
      counted('Guests', order.guest_count),
      amount('Unpaid', money(figure(order.grand_total) - figure(order.paid_total))),
    ],
  }));
  const rows = [
    counted('Quantity', summary.open_order_count),
    amount('Cash collected', summary.open_cash_collected),
    inTotal(amount('Open order value', summary.open_order_total)),
  ];
  // The totals come from the summary and not from the list, so they are there even when the orders
  // themselves were not stored.
  return { ...group, rows };
}

function soldGroup(title: string, list: ShiftDetails['items']): ReportGroup {
  // The row's `amount` is renamed to `sales` to keep the helper `amount` within reach. A discount
  // of 0 gets no row.
  const group = listGroup(title, list, ({ item_name, name, quantity, amount: sales, discount }) => ({
    name: item_name || name || '—',
    rows: [
      counted('Quantity', quantity),
      amount('Sales', sales),
      ...(figure(discount) ? [amount('Discount', discount)] : []),
    ],
  }));
  // Without a list there is nothing to add up, and totals of 0 would pass for real ones. Testing
  // `list` as well tells the compiler that it is defined below.
  if (group.unavailable || !list) return group;
  const quantity = money(sum(list.map(row => figure(row.quantity))));
  const sales = money(sum(list.map(row => figure(row.amount))));
  // Discounts of -5 and 5 cancel out: both entries show theirs, while the group gets no discount
  // total.
  const discount = money(sum(list.map(row => figure(row.discount))));
  return {
    ...group,
    rows: [
      inTotal(counted('Total quantity', quantity)),
      inTotal(amount('Total sales', sales)),
      // Sales are before discounts, which are among the rows above.
      ...(discount ? [amount('Discount', discount)] : []),
    ],
  };
}

/**
 * An empty list is a valid answer and yields no entries; anything that isn't an array marks the
 * group as unavailable. Callers that want totals replace the empty `rows`.
 */
function listGroup<Row>(title: string, list: Row[] | undefined, entryOf: (row: Row) => ReportEntry): ReportGroup {
  if (!Array.isArray(list)) return { title, rows: [], entries: [], unavailable: true };
  return { title, rows: [], entries: list.map(entryOf) };
}
