import type { ExpectedTotals, Order } from '../shared/records';
import { localFirstEnabled } from './device-support';
import { offlineData } from './offline-data';

/** What its guests were told, where the device could tell: a copy of the outlet without its offers can't. */
export function chargedTotals(bill: Partial<Order> | null | undefined): ExpectedTotals | undefined {
  const isPriced = bill?.lines?.length && (localFirstEnabled() || offlineData()?.offlineViews?.promotions);
  return (isPriced && globalThis.KuvoLocalPos?.totals(bill as Order)) || undefined;
}
