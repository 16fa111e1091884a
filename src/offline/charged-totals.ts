import type { ExpectedTotals, Order } from '../shared/records';
import { localFirstEnabled } from './device-support';

/** What its guests were told, where the device could tell: a copy of the outlet without its offers can't. */
export function chargedTotals(bill: Partial<Order> | null | undefined): ExpectedTotals | undefined {
  const isPriced = bill?.lines?.length && (localFirstEnabled() || bill.lines.every(({ offers }) => offers));
  return (isPriced && globalThis.KuvoLocalPos?.totals(bill as Order)) || undefined;
}
