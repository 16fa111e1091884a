import type { BookkeepingLedger, OfflineViews, PosData } from '../shared/records';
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
