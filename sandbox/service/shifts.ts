/*
 * Gathers the records that bear on a cashier's shift and hands them to the shared shiftSummary,
 * which does the reckoning. The queries set only a lower bound, the start of the window; the
 * window itself goes along with the facts. Nothing is stored here, so asking again reckons afresh
 * from the present records.
 */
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

export type ShiftRow = RegisterShift & Row;

/**
 * The time a top-up took place, where that is known apart from when its record was made.
 */
type TopupRow = WalletTransaction & Row & { occurred_at?: number };

/** What a cashier took, gave back and spent at an outlet in that time. */
export function summaryOf({ records, now }: Service, store: number, window: ShiftWindow): ShiftSummary {
  const since = { from: window.start };
  const changed = records.list<OrderRow>('orders', { store, where: { update_time: since } });
  // Orders untouched since the shift began but not yet closed, which the list above leaves out.
  const open = records.list<OrderRow>('orders', {
    store,
    where: { closed_time: null, update_time: { below: window.start } },
  });
  const topups = records
    .list<TopupRow>('wallet-transactions', { store, where: { create_time: since } })
    .map(row => ({ ...row, create_time: row.occurred_at ?? row.create_time }));
  const entries = records.list<BookkeepingEntry & Row>('bookkeeping-entries', { store, where: { create_time: since } });
  const categories = records.list<Category & Row>('categories', { store });
  const { methods } = records.get<PaymentMethods & Row>('payment-methods', store) ?? {};
  const repayments = records
    .list<EntryRow>('receivable-entries', { store, where: { occurred_at: since } })
    .flatMap(entry => {
      const { reversed_transaction_id: reversed } = entry;
      // A reversal is judged together with the entry it takes back, an ordinary entry by itself.
      // Entries that are no repayment give nothing and drop out.
      return repaymentOf(entry, reversed ? records.get<EntryRow>('receivable-entries', reversed) : entry) ?? [];
    });
  // An order merged into another is left out; the one that took it in stands for both.
  const orders = [...changed, ...open].filter(order => !order.merged_into_order_id);
  const facts = { orders, topups, entries, repayments, categories, ...(methods && { methods }) };
  return {
    ...shiftSummary(facts, window),
    generated_time: now(),
  };
}
