/*
 * Divides an amount by its points: 500 for 10 gives 50, no rules give 1.
 */
import type { PointRules } from './records';

/** What one point pays. */
export function pointValue(rules: Partial<PointRules> | null | undefined): number {
  const { redeem_amount, point_value, redeem_points } = rules ?? {};
  return Number(redeem_amount || point_value || 1) / Number(redeem_points || 1);
}
