import type { PointRules } from '../records';

/** What one point pays: nothing while half of the ratio is missing. */
export function pointValue(rules: Partial<PointRules> | null | undefined): number {
  const { redeem_amount, point_value, redeem_points } = rules ?? {};
  if (!redeem_amount && point_value) return Number(point_value);
  const points = Number(redeem_points);
  return points > 0 ? Math.max(0, Number(redeem_amount) || 0) / points : 0;
}
