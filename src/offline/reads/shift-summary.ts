import { money, sum } from '../../shared/money/money';
import type { PosData, RegisterShift, ShiftSummary } from '../../shared/records';
import { addSummaries } from '../../shared/shifts/add-summaries';
import { shiftSummary } from '../../shared/shifts/shift-summary';
import { state } from '../../shell/state';
import { bookedHere, missingIn, withBookedTimes } from '../copy/booked-here';
import { offlineData } from '../offline-data';
import { trustedClockNow } from '../trusted-clock';

/**
 * The money of a shift: what the service said of it last, and what happened on this device since. The copy lacks bills
 * that were finished before. Of no shift, nothing but zeros.
 */
export function offlineShiftSummary(
  shift: RegisterShift | undefined,
  data: PosData | undefined = offlineData(),
): ShiftSummary {
  const operatorId = Number(shift?.operator_id || state.boot?.user.id);
  if (!shift) return shiftSummary({ orders: [] }, { operatorId, start: 0, end: 0 });
  const end = shift.end_time ? Number(shift.end_time) + 1 : Math.floor(trustedClockNow()) + 1;
  const saved = withBookedTimes(data?.offlineViews?.bookkeeping?.entries ?? []);
  const facts = {
    orders: data?.orders ?? [],
    topups: bookedHere().topups,
    entries: [...missingIn(saved), ...saved],
    methods: data?.paymentMethods?.methods ?? [],
    categories: data?.categories ?? [],
  };
  const { summary: known } = shift;
  const start = Number(known?.end_time ?? shift.start_time);
  if (known && start >= end) return known;
  const since = shiftSummary(facts, { operatorId, start, end });
  return known ? addSummaries(known, since) : since;
}

/** The sum of a field that some rows may lack. */
export function total<Row>(rows: readonly Row[], amountOf: (row: Row) => number | null | undefined): number {
  return money(sum(rows.map(row => Number(amountOf(row) || 0))));
}
