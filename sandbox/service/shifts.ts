import type {
  BookkeepingEntry,
  Category,
  PaymentMethods,
  RegisterShift,
  ShiftSummary,
  WalletTransaction,
} from '../../src/shared/records';
import { repaymentOf, type ShiftWindow, shiftSummary } from '../../src/shared/shifts/shift-summary';
import type { OrderRow } from './bills';
import type { Row } from './demo/demo-business';
import type { EntryRow } from './receivable-book';
import type { Service } from './service';
import type { Records } from './store/records';

export type ShiftRow = RegisterShift & Row;

type TopupRow = WalletTransaction & Row & { occurred_at?: number; corrects?: number };

/** What a cashier took, gave back and spent at an outlet in that time. */
export function summaryOf({ records, now }: Service, store: number, window: ShiftWindow): ShiftSummary {
  const operatorName = records.get<Row & { name?: string }>('users', window.operatorId)?.name;
  const since = { from: window.start };
  const changed = records.list<OrderRow>('orders', { store, where: { update_time: since } });
  const open = records.list<OrderRow>('orders', {
    store,
    where: { closed_time: null, update_time: { below: window.start } },
  });
  const topups = records
    .list<TopupRow>('wallet-transactions', { store, where: { create_time: since } })
    .map(row => ({ ...row, create_time: bookedAt(row), created_by: drawerOf(records, row) }));
  const entries = records.list<BookkeepingEntry & Row>('bookkeeping-entries', { store, where: { create_time: since } });
  const categories = records.list<Category & Row>('categories', { store });
  const { methods } = records.get<PaymentMethods & Row>('payment-methods', store) ?? {};
  const repayments = records
    .list<EntryRow>('receivable-entries', { store, where: { occurred_at: since } })
    .flatMap(entry => {
      const { reversed_transaction_id: reversed } = entry;
      return repaymentOf(entry, reversed ? records.get<EntryRow>('receivable-entries', reversed) : entry) ?? [];
    });
  const orders = [...changed, ...open].filter(order => !order.merged_into_order_id);
  const facts = { orders, topups, entries, repayments, categories, ...(methods && { methods }) };
  return {
    ...shiftSummary(facts, { ...window, operatorName }),
    generated_time: now(),
  };
}

const bookedAt = ({ occurred_at, create_time }: TopupRow): number => occurred_at ?? create_time;

/** Putting a wrong top-up right moves no money: that lies with whoever took it, as long as their shift is open. */
function drawerOf(records: Records, row: TopupRow): number | null | undefined {
  const wrong = row.corrects && records.get<TopupRow>('wallet-transactions', row.corrects);
  if (!wrong) return row.created_by;
  const taken = bookedAt(wrong);
  const shifts = records.list<ShiftRow>('register-shifts', { where: { operator_id: wrong.created_by ?? 0 } });
  const isOpen = ({ start_time, end_time }: ShiftRow) => start_time <= taken && !(end_time && end_time < bookedAt(row));
  return shifts.some(isOpen) ? wrong.created_by : row.created_by;
}
