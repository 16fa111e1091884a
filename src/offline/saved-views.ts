import { money } from '../shared/money/money';
import type { BookkeepingEntry, BookkeepingLedger, OfflineViews, PosData } from '../shared/records';
import { offlineSnapshotBinding } from './copy/snapshot-binding';

/** The views beside the sale, to write into. New ones are marked as this user's, else the next start would drop them. */
export function savedViews(data: PosData): OfflineViews {
  data.offlineViews ??= { binding: offlineSnapshotBinding() };
  return data.offlineViews;
}

/** The books of an outlet whose own were never downloaded. */
export function emptyLedger({ paymentMethods }: PosData): BookkeepingLedger {
  const payment_methods = paymentMethods?.methods ?? [];
  return { entries: [], categories: [], expenses: [], payment_methods, summary: { income: 0, expenditure: 0, net: 0 } };
}

/** The books with one more entry, the newest. */
export function withEntry(ledger: BookkeepingLedger, entry: BookkeepingEntry): BookkeepingLedger {
  const { entry_type, amount } = entry;
  const total = { ...ledger.summary };
  if (entry_type) total[entry_type] = money(Number(total[entry_type] || 0) + Number(amount || 0));
  const summary = { ...total, net: money((total.income || 0) - (total.expenditure || 0)) };
  return { ...ledger, entries: [entry, ...(ledger.entries ?? [])], summary };
}
