import type { Order } from '../../src/shared/records';
import type { Fields } from './store/records';

/** What the list of cancelled orders finds them by stands beside their story. */
export function cancellationFields(
  { paid_total }: Pick<Order, 'paid_total'>,
  story: NonNullable<Order['cancellation']>,
): Fields {
  const kind = paid_total > 0 ? 'after_payment' : 'before_payment';
  const { cancelled_time } = story;
  return { cancelled_time, cancellation_type: kind, cancellation: { ...story, kind, paid_before: paid_total } };
}
