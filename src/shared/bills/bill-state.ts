import type { Epoch, Order } from '../records';

interface BillState {
  status?: string | null;
  closed_time?: Epoch | null;
}

/** Whether it completed by itself or not, an order in these states is paid and over. */
export const PAID: readonly string[] = ['paid', 'completed'];

/** Orders were once "completed" by what is now "paid". */
export function shownStatus(status: string): string {
  return status === 'completed' ? 'paid' : status;
}

export function isSettledBill({ status }: BillState): boolean {
  return PAID.includes(status ?? '');
}

/** Whether a bill still takes items or money. */
export function isOpenBill({ status, closed_time }: BillState): boolean {
  return !closed_time && ![...PAID, 'cancelled', 'refunded', 'void'].includes(status ?? '');
}

/** When a bill was closed. A device notes no time of its own for that. */
export function closedTime(order: Order): Epoch | null {
  return order.closed_time || (isOpenBill(order) ? null : order.update_time);
}

/** Whether what a bill charges may still change: nobody has paid on it, and the stock hasn't moved. */
export function isUnpaidYet(bill: Partial<Order>): boolean {
  return isOpenBill(bill) && !bill.delete_time && !bill.inventory_deducted && !(Number(bill.paid_total) > 0);
}
