/*
 * Rebuilds a shift's payments from the saved orders and accepts them just when they agree with the
 * summary. Orders are reduced to their newest copies, those placed in the shift are counted, and
 * the money movements of all of them are added up by method. If the count or the total differs,
 * the summary goes back marked as incomplete, without the list.
 */
import { clientIdOf, isNewerBill, serviceIdOf } from '../../../shared/bills';
import { sum } from '../../../shared/money/money';
import type { Order, PosData, ShiftPayment, ShiftSummary } from '../../../shared/records';
import { methodKeyOf, moneyMovements, paymentTypeOf, staffOf } from '../../../shared/shifts/money-movements';
import { cents } from './shift-report-model';

/**
 * Lists the payments by method for a summary of an older device, which only has their total. Unless all of it fits the
 * saved orders, the list counts as incomplete.
 */
export function legacyPaymentSummary(
  summary: ShiftSummary,
  copy: Pick<PosData, 'orders' | 'paymentMethods'> | undefined,
  storeId: number,
  operatorId: number,
): ShiftSummary {
  const incomplete = { ...summary, payment_summary_incomplete: true };
  const { start_time: start, end_time: end, order_count } = summary;
  // Written as a negation so that a missing end fails too.
  if (!start || !(end > start) || !Number.isSafeInteger(order_count)) return incomplete;
  // The end is excluded, so a payment at that very moment isn't counted in this shift.
  const isInside = (time: number) => time >= start && time < end;

  const orders = newestOfEach((copy?.orders ?? []).filter(order => order.store_id === storeId && !order.delete_time));
  const placed = orders.filter(order => isInside(order.create_time) && staffOf(order) === operatorId);
  if (placed.length !== order_count) return incomplete;

  const creditKeys = (copy?.paymentMethods?.methods ?? [])
    .filter(({ type }) => type === 'credit')
    .map(({ key }) => key);
  const rows = new Map<string, Required<ShiftPayment> & { cents: number }>();
  // Goes through all orders, not just the placed ones: a payment taken in this shift may belong to
  // an earlier bill.
  for (const { payment, staff, time, sign } of orders.flatMap(order => moneyMovements(order))) {
    const method = methodKeyOf(payment);
    const payment_type = paymentTypeOf(payment);
    // What is still owed brought in no money, so it has no part in the collected total.
    const isOwed =
      payment_type === 'credit' || creditKeys.includes(method) || Number(payment.receivable_account_id) > 0;
    if (isOwed || staff !== operatorId || !isInside(time)) continue;
    const name = payment.payment_method_name || method;
    // As JSON the three parts can't run together, and methods that differ just in name keep
    // separate rows.
    const key = JSON.stringify([method, payment_type, name]);
    const row = rows.get(key) ?? { method, payment_type, name, count: 0, amount: 0, cents: 0 };
    row.count = Number(row.count) + sign;
    // Whole cents add up without rounding errors, which the exact comparison below needs. Taking
    // 50,000 and giving back 20,000 leaves 3,000,000 cents, an amount of 30,000.
    row.cents += sign * cents(payment.amount);
    rows.set(key, row);
  }
  const all = [...rows.values()];
  if (sum(all.map(row => row.cents)) !== cents(summary.collected_total)) return incomplete;
  const payments = all
    .sort((one, other) => other.cents - one.cents)
    .map(({ cents: total, ...row }) => ({ ...row, amount: total / 100 }));
  return { ...summary, payments };
}

/** A copy may hold an order twice: as the device made it, and as the service answered. */
function newestOfEach(orders: Order[]): Order[] {
  const newest = new Map<string | number, Order>();
  for (const order of orders) {
    // The device's id comes first because both copies of an order can share it; the other ids
    // serve orders without one.
    const key = clientIdOf(order) || (serviceIdOf(order) ?? order.id);
    const known = newest.get(key);
    if (!known || isNewerBill(order, known)) newest.set(key, order);
  }
  return [...newest.values()];
}
