import { isMeasured } from '../../../shared/prices/sale-units';
import { quantity } from '../../../shared/quantity';
import type { OrderLine } from '../../../shared/records';

/** The least of a line that can be moved: whole pieces, or a thousandth of what is measured. */
export function quantityStep(line: OrderLine): number {
  const { quantity_step, quantity: whole, timed_session } = line;
  // Both bills would pay for the whole session.
  if (timed_session) return quantity(Number(whole));
  const own = Number(quantity_step);
  if (own > 0 && Number.isFinite(own)) return own;
  if (!isMeasured(line) && Number.isInteger(Number(whole))) return 1;
  const [, decimals = ''] = String(quantity(Number(whole))).split('.');
  return Math.min(0.001, Number(`1e-${decimals.length}`));
}
