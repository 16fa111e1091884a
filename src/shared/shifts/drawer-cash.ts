/*
 * Works out the cash that should be in the drawer from the opening amount and the shift's summary,
 * and the gap to what was counted.
 */
import { money } from '../money/money';
import type { RegisterShift, ShiftSummary } from '../records';

/** How far the count misses what should be in the drawer. */
export function cashOf(
  { opening_cash }: Pick<RegisterShift, 'opening_cash'>,
  summary: ShiftSummary,
  counted_cash: number,
): { expected_cash: number; cash_variance: number } {
  const { cash_revenue, cash_topups = 0, cash_other_income, cash_other_expenses } = summary;
  const expected_cash = money(opening_cash + cash_revenue + cash_topups + cash_other_income - cash_other_expenses);
  // Below 0 when cash is missing: 95 counted against 100 expected gives -5.
  return { expected_cash, cash_variance: money(counted_cash - expected_cash) };
}
