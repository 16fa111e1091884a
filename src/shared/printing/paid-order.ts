import { isSettledBill } from '../bills';
import type { Order } from '../records';

/** What the paid test reads; a stored order may lack any of it. */
export type PayableOrder = { [Field in 'grand_total' | 'paid_total' | 'closed_time']?: Order[Field] | null } & {
  status?: string;
};

/** Less than a cent is missing. */
const TOLERANCE = 0.009;

/** Whether an order may have its receipt. One that costs nothing must be closed, since no payment tells. */
export function isPaidOrder(order: PayableOrder | null | undefined): boolean {
  if (!order || order.status === 'cancelled') return false;
  const total = Number(order.grand_total ?? Number.NaN);
  const paid = Number(order.paid_total ?? 0);
  if (!Number.isFinite(total) || !Number.isFinite(paid) || total < 0 || paid < 0) return false;
  if (paid + TOLERANCE < total) return false;
  return total > TOLERANCE || isSettledBill(order) || !!order.closed_time;
}
