/*
 * Decides whether a member's earlier paid orders earn a promotion that asks for a purchase on the
 * same business day.
 */
import { PAID } from '../../src/shared/bills';
import { readAmount, sum } from '../../src/shared/money/money';
import type { Order, Promotion, Store } from '../../src/shared/records';
import { businessDate } from '../../src/shared/time/business-date';
import type { Row } from './demo/demo-business';
import type { PricedOrder } from './order-prices';
import type { Service } from './service';

const DAY = 86_400_000;

/** Whether the order's member has paid for what a promotion asks for, at this outlet and earlier that business day. */
export function boughtEarlierToday(
  { records }: Service,
  promotion: Promotion,
  order: PricedOrder,
  at: number,
): boolean {
  const { qualification_type, qualifying_item_ids = [], qualification_min_quantity } = promotion;
  if ((qualification_type || 'none') === 'none') return true;
  // Nobody's purchases can be looked up without a member, so the promotion is refused.
  if (!order.member_id) return false;
  const outlet = records.get<Store & Row>('stores', order.store_id)!;
  // The last 24 hours are a rough first cut that keeps the list short; the business date then
  // drops what belongs to the day before.
  const where = { member_id: Number(order.member_id), status: [...PAID], closed_time: { from: at - DAY, below: at } };
  const today = records
    .list<Order & Row>('orders', { store: order.store_id, where })
    .filter(
      ({ id, closed_time }) => id !== order.id && businessDate(closed_time!, outlet) === businessDate(at, outlet),
    );
  // Gifts don't count, and a line without an item becomes 0 for the lookup.
  const bought = today
    .flatMap(({ lines }) => lines)
    .filter(({ item_id, is_gift }) => !is_gift && qualifying_item_ids.includes(item_id ?? 0));
  // A minimum that is missing or 0 counts as 1, or else buying nothing would be enough.
  return sum(bought.map(({ quantity }) => quantity)) >= (readAmount(qualification_min_quantity) || 1);
}
