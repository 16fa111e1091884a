import { money } from '../../src/shared/money';
import type {
  BookkeepingEntry,
  Category,
  Order,
  PaymentMethods,
  RegisterShift,
  ShiftSummary,
  WalletTransaction,
} from '../../src/shared/records';
import { type ShiftWindow, shiftSummary } from '../../src/shared/shifts/shift-summary';
import type { Row } from './demo/demo-business';
import type { Service } from './service';

export type ShiftRow = RegisterShift & Row;

type TopupRow = WalletTransaction & Row & { occurred_at?: number };

/** What a cashier took, gave back and spent at an outlet in that time. */
export function summaryOf({ records, now }: Service, store: number, window: ShiftWindow): ShiftSummary {
  const since = { from: window.start };
  const changed = records.list<Order & Row>('orders', { store, where: { update_time: since } });
  const open = records.list<Order & Row>('orders', {
    store,
    where: { closed_time: null, update_time: { below: window.start } },
  });
  const topups = records
    .list<TopupRow>('wallet-transactions', { store, where: { create_time: since } })
    .map(row => ({ ...row, create_time: row.occurred_at ?? row.create_time }));
  const entries = records.list<BookkeepingEntry & Row>('bookkeeping-entries', { store, where: { create_time: since } });
  const categories = records.list<Category & Row>('categories', { store });
  const { methods } = records.get<PaymentMethods & Row>('payment-methods', store) ?? {};
  const facts = { orders: [...changed, ...open], topups, entries, categories, ...(methods && { methods }) };
  return {
    ...shiftSummary(facts, window),
    generated_time: now(),
  };
}

/** How far the count misses what should be in the drawer. */
export function cashOf(
  { opening_cash }: Pick<RegisterShift, 'opening_cash'>,
  summary: ShiftSummary,
  counted_cash: number,
): { expected_cash: number; cash_variance: number } {
  const { cash_revenue, cash_topups = 0, cash_other_income, cash_other_expenses } = summary;
  const expected_cash = money(opening_cash + cash_revenue + cash_topups + cash_other_income - cash_other_expenses);
  return { expected_cash, cash_variance: money(counted_cash - expected_cash) };
}
