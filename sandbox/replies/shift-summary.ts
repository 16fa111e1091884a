/*
 * Adds up the orders and payments of one operator between two times. An order is counted by when
 * it was created, a sale by when it was closed and money by when it was paid, so one order can add
 * to different shifts. The sales totals come from closed orders and the collected amounts from
 * payments, and the two needn't agree.
 */
import type { Order, Payment } from '../../src/shared/records';

interface Shift {
  start: number;
  end: number;
  operatorId: number;
}

const SETTLED = new Set(['paid', 'completed']);

/** The money of one shift, from its orders; bookkeeping and top-ups are added by who knows them. */
export function shiftSummary(orders: Order[], { start, end, operatorId }: Shift) {
  // The end is excluded, so a time on the border of two adjoining shifts counts once. An undefined
  // time becomes NaN and is never within.
  const within = (time: number | null | undefined) => Number(time) >= start && Number(time) < end;
  // The assigned person goes before the operator; an order that names neither counts as this
  // operator's.
  const own = orders.filter(order => Number(order.assigned_staff_id ?? order.operator_id ?? operatorId) === operatorId);
  const created = own.filter(({ create_time }) => within(create_time));
  const closed = own.filter(order => SETTLED.has(order.status) && within(order.closed_time ?? order.update_time));
  const cancelled = created.filter(({ status }) => status === 'cancelled');
  const open = created.filter(({ status }) => !SETTLED.has(status) && status !== 'cancelled');
  // Taken from all own orders, also those created before the shift. Of a payment of 10 and a
  // refunded one of 5, only the 10 counts.
  const payments = own
    .flatMap(order => order.payments)
    .filter(payment => payment.status !== 'refunded' && within(payment.paid_time ?? payment.create_time));
  const cash = payments.filter(isCash);
  const sum = <Row>(rows: Row[], amount: (row: Row) => number | undefined) =>
    rows.reduce((total, row) => total + (amount(row) ?? 0), 0);

  return {
    summary_version: 2,
    payment_summary_version: 1,
    start_time: start,
    end_time: end,
    generated_time: Date.now(),
    order_count: created.length,
    closed_order_count: closed.length,
    cancelled_order_count: cancelled.length,
    cancelled_quantity: sum(
      cancelled.flatMap(({ lines }) => lines),
      line => line.quantity,
    ),
    subtotal: sum(closed, order => order.subtotal),
    discount_total: sum(closed, order => order.discount_total),
    tax_total: sum(closed, order => order.tax_total),
    fee_total: sum(closed, order => order.fee_total),
    tip_total: sum(closed, order => order.tip_total),
    rounding_adjustment: sum(closed, order => order.rounding_adjustment),
    closed_total: sum(closed, order => order.grand_total),
    collected_total: sum(payments, payment => payment.amount),
    payments: byMethod(payments),
    cash_revenue: sum(cash, payment => payment.amount),
    cash_topups: 0,
    other_income: 0,
    other_expenses: 0,
    cash_other_income: 0,
    cash_other_expenses: 0,
    open_order_count: open.length,
    open_order_total: sum(open, order => order.grand_total),
    open_cash_collected: sum(open.flatMap(order => order.payments).filter(isCash), payment => payment.amount),
  };
}

function isCash({ method, method_key, payment_method_type }: Payment): boolean {
  return [method_key, payment_method_type, method].includes('cash');
}

function byMethod(payments: Payment[]) {
  const methods = new Map<
    string,
    { name: string; method: string; payment_type: string; count: number; amount: number }
  >();
  // The defaults build on each other: without a key the method serves as key, and without a name
  // the key serves as name.
  for (const { method, method_key = method, payment_method_name = method_key, amount } of payments) {
    const row = methods.get(method_key) ?? {
      name: payment_method_name,
      method: method_key,
      payment_type: method,
      count: 0,
      amount: 0,
    };
    // Payments of 10 and 20 under one key end as count 2 and amount 30, with the name of the
    // first.
    methods.set(method_key, { ...row, count: row.count + 1, amount: row.amount + amount });
  }
  return [...methods.values()];
}
