import { clientIdOf, isOpenBill } from '../../shared/bills';
import { covers } from '../../shared/money/money';
import { tablesOf } from '../../shared/order-tables';
import type { Channel, Order, OrderLine, PosData } from '../../shared/records';
import { offline } from '../../subsystems';

/** Whether the guests of an order still have to pay. A bill of nothing stays open until somebody closes it. */
export function cashierUnpaidOrder(order: Order | null | undefined): order is Order {
  if (!order || !isOpenBill(order)) return false;
  const total = Number(order.grand_total);
  return total === 0 || !covers(Number(order.paid_total), total);
}

/** The unpaid orders that a channel's board shows. At the tables, guests may also pay for what they take away. */
export function cashierBoardUnpaidOrders(data: Pick<PosData, 'orders'>, channel?: Channel | ''): Order[] {
  const everyChannel = !channel || channel === 'dine_in';
  return data.orders.filter(order => cashierUnpaidOrder(order) && (everyChannel || order.channel === channel));
}

/** The bill of a table: of several, the newest. */
export function tableOpenOrder(data: Pick<PosData, 'orders'>, tableId: number | string): Order | null {
  const id = Number(tableId);
  const bills = data.orders.filter(
    order => order.channel === 'dine_in' && tablesOf(order).includes(id) && cashierUnpaidOrder(order),
  );
  return bills.reduce<Order | null>(
    (newest, bill) => (newest && newest.create_time >= bill.create_time ? newest : bill),
    null,
  );
}

/** Whether a bill may be paid on this register. One that the service doesn't know must be found again later. */
export function cashierCheckoutBill(order: Order | null | undefined): order is Order {
  if (!cashierUnpaidOrder(order) || !Number.isSafeInteger(order.id) || order.id === 0) return false;
  return order.id > 0 || offline.localFirstEnabled() || offline.isSavedOrderUuid(clientIdOf(order));
}

/** For a bill that the service doesn't know yet and that can't be paid here until then. */
export const PAY_BEFORE_SYNC =
  'If the guest pays now, take the money and print the bill. Press Pay once the bill is synchronized.';

/** Whether a bill has enough on it for two, and nobody has paid yet. */
export function canSplitPlacedOrder(order: Order): boolean {
  if (Number(order.paid_total) > 0) return false;
  const lines = order.lines.filter(line => line.quantity > 0);
  return lines.length > 1 || lines.some(line => line.quantity > smallestPart(line));
}

function smallestPart(line: OrderLine): number {
  return globalThis.NalvoCheckoutSplit?.quantityStep(line) ?? 1;
}

/** A bill that has taken money is cancelled with more care. */
export function cancellationHasPayment(order: Order): boolean {
  if (Number(order.paid_total) > 0) return true;
  return !!order.payments?.some(({ status, delete_time }) => status === 'paid' && !delete_time);
}
