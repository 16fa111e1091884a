import type { Epoch, Order, Payment } from '../records';

/** Money that somebody took for a bill, or gave back. */
export interface MoneyMovement {
  payment: Payment;
  /** Who took it, or gave it back. */
  staff: number;
  time: Epoch;
  /** 1 for money taken, -1 for money given back. */
  sign: 1 | -1;
}

type Staffed = Pick<Order, 'assigned_staff_id' | 'operator_id'> & { created_by?: number | null };

/** Whose order it is; `otherwise` when it doesn't say. */
export function staffOf({ assigned_staff_id, created_by, operator_id }: Staffed, otherwise = 0): number {
  return Number(assigned_staff_id ?? created_by ?? operator_id ?? otherwise);
}

/** A refund is a movement of its own: it belongs to whoever pays it out, not to the one who sold. */
export function moneyMovements(order: Order, otherwise = 0): MoneyMovement[] {
  return (order.payments ?? []).flatMap(payment => {
    const { status = 'paid', amount, delete_time } = payment;
    if (delete_time || !['paid', 'refunded'].includes(status) || !(amount != null && amount >= 0)) return [];
    const staff = Number(payment.created_by || payment.operator_id || staffOf(order, otherwise));
    const paid = Number(payment.paid_time || payment.create_time || order.create_time);
    const taken: MoneyMovement = { payment, staff, time: paid, sign: 1 };
    if (status === 'paid') return [taken];
    const refunded = payment.refund_event_time || payment.refunded_time || payment.update_time || paid;
    const refunder = Number(payment.refund_operator_id || payment.updated_by || staff);
    return [taken, { payment, staff: refunder, time: Number(refunded), sign: -1 }];
  });
}

/** "cash", "card" … as the outlet has set the method up. */
export function paymentTypeOf({ payment_method_type, method, method_key, payment_method_key }: Payment): string {
  return String(payment_method_type || method || payment_method_key || method_key || 'other').toLowerCase();
}

export function methodKeyOf({ payment_method_key, method_key, method }: Payment): string {
  return payment_method_key || method_key || method || 'other';
}
