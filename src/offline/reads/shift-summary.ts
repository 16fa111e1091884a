import { money, sum } from '../../shared/money';
import type { BookkeepingEntry, PosData, RegisterShift, ShiftSummary } from '../../shared/records';
import { state } from '../../shell/state';
import { offlineData } from '../offline-data';

/** The money of a shift, from the saved orders and books; of no shift, nothing but zeros. */
export function offlineShiftSummary(
  shift: RegisterShift | undefined,
  data: PosData | undefined = offlineData(),
): ShiftSummary {
  const user = Number(state.boot?.user.id);
  const operator = Number(shift?.operator_id || user);
  const start = Number(shift?.start_time || 0);
  const end = Number(shift?.end_time || Date.now());
  const isOwn = (staff: unknown, time: unknown) =>
    !!shift && Number(staff || user) === operator && Number(time) >= start && Number(time) <= end;

  const orders = (data?.orders ?? []).filter(order =>
    isOwn(order.assigned_staff_id || order.operator_id, order.create_time),
  );
  const entries = (data?.offlineViews?.bookkeeping?.entries ?? []).filter(entry =>
    isOwn(entry.staff_id || entry.created_by, entry.occurred_at || entry.create_time),
  );
  const cash = orders
    .flatMap(order => order.payments ?? [])
    .filter(payment => payment.status === 'paid' && isCash(payment.method_key || payment.payment_method_type));
  return {
    summary_version: 2,
    start_time: start,
    end_time: end,
    ordered_total: total(orders, order => order.grand_total),
    collected_total: total(orders, order => order.paid_total),
    cash_revenue: total(cash, payment => payment.amount),
    cash_other_income: total(entries.filter(inCash('income')), entry => entry.amount),
    cash_other_expenses: total(entries.filter(inCash('expenditure')), entry => entry.amount),
    order_count: orders.length,
  };
}

function inCash(type: BookkeepingEntry['entry_type']): (entry: BookkeepingEntry) => boolean {
  return ({ entry_type, payment_method_type, payment_method }) =>
    entry_type === type && isCash(payment_method_type || payment_method || 'cash');
}

function isCash(method: string | undefined): boolean {
  return method?.toLowerCase() === 'cash';
}

/** The sum of a field that some rows may lack. */
export function total<Row>(rows: readonly Row[], amountOf: (row: Row) => number | null | undefined): number {
  return money(sum(rows.map(row => Number(amountOf(row) || 0))));
}
