/*
 * Folds one open, unpaid bill into another of the same store and closes the one that was emptied.
 * The handler checks both bills first, builds the merged row in memory with the source's lines
 * under new ids, and then writes both rows inside one records.together call. The helpers at the
 * end settle which codes and discounts of the source come along; where both bills have one, the
 * target's own stands.
 */
import { withNotes } from '../../../../src/shared/order-notes';
import { tablesOf } from '../../../../src/shared/order-tables';
import type { OrderLine } from '../../../../src/shared/records';
import { linesForMember, type OrderRow, totalsOf } from '../../bills';
import { mergedProgress } from '../../kitchen-progress';
import { followDishes } from '../../live/guest-dishes';
import { redeemerOf, requireCombining } from '../../redeemed-codes';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { joinedBill } from '../customer/orders/next-bill';
import { openBill } from './orders';

/** Two tables that want one bill. */
export const billMerges: Family = service =>
  newRoutes().post('/api/orders/:id{-?\\d+}/merge', async c => {
    const { records } = service;
    const body = await bodyFields(c);
    const target = openBill(service, c, { expected_update_time: body.expected_target_update_time });
    const source = records.get<OrderRow>('orders', Number(body.source_order_id));
    if (!source || source.store_id !== target.store_id || source.id === target.id) throw notFound('The other bill');
    // Both bills are held to the update time the register last saw, this one here and the target
    // in openBill. Without it, lines added elsewhere in between would be merged unseen.
    if (source.update_time !== body.expected_source_update_time || source.closed_time)
      throw new ServiceError(409, 'ORDER_CHANGED', 'The other bill changed on another register.');
    if (source.paid_total > 0 || target.paid_total > 0)
      throw new ServiceError(409, 'ORDER_PAID', 'Merge bills before they take a payment.');
    const joined = joinedBill(service, target, Number(source.member_id));
    const first = Math.max(target.id * 1000, ...target.lines.map(({ id }) => id)) + 1;
    const added = linesForMember(service, source, joined.member_id).map((line, index) => ({
      create_time: source.create_time,
      ...line,
      ...discountOf(source, target, line),
      id: first + index,
    }));
    // Later entries override what joinedBill returned, so their order matters. Tables are joined
    // without duplicates, and a bill with no guest count counts as one guest: none and 3 make 4.
    const merged: OrderRow = {
      ...joined,
      ...codesOf(source, target),
      checkout_adjustments: {
        ...target.checkout_adjustments,
        ...(!hasWholeDiscount(target) && fixedDiscountOf(source)),
      },
      ...mergedProgress(target, source, added),
      lines: [...target.lines, ...added],
      table_ids: [...new Set([...tablesOf(target), ...tablesOf(source)])],
      table_names: [...new Set([...(target.table_names ?? []), ...(source.table_names ?? [])])],
      guest_count: Number(target.guest_count ?? 1) + Number(source.guest_count ?? 1),
      notes: withNotes(target.notes, source.notes),
      manual_fee_total: Number(target.manual_fee_total ?? 0) + Number(source.manual_fee_total ?? 0),
      manual_tip_total: Number(target.manual_tip_total ?? 0) + Number(source.manual_tip_total ?? 0),
    };
    requireCombining(service, merged);
    // The source row stays, cancelled and with nothing outstanding, and points to the bill that
    // took its lines. Totals are worked out last, from the bill that followDishes returns.
    const data = records.together(() => {
      const bill = followDishes(service, merged, source);
      records.change('orders', source, {
        status: 'cancelled',
        merged_into_order_id: target.id,
        closed_time: service.now(),
        outstanding: 0,
      });
      return { target: records.change('orders', bill, totalsOf(service, bill)) };
    });
    return { data };
  });

/** The other guests' codes go along where this bill has none. Their coupons stay theirs. */
function codesOf(source: OrderRow, { vouchers, coupons }: OrderRow): Partial<OrderRow> {
  const theirs = (source.coupons ?? []).map(coupon => ({
    ...coupon,
    member_id: redeemerOf(source, coupon.coupon_id ?? 0) || null,
  }));
  // Coupons and vouchers are decided apart: a target with a coupon but no voucher keeps its coupon
  // and still takes the source's vouchers.
  return {
    ...(!coupons?.length && { coupons: theirs }),
    ...(!vouchers?.length && { vouchers: source.vouchers ?? [] }),
  };
}

/** What was taken off their whole bill is taken off their dishes, unless this bill has a discount for all that is on it. */
function discountOf(source: OrderRow, target: OrderRow, line: OrderLine): Partial<OrderLine> {
  const percent = Number(source.manual_discount_percent ?? 0);
  // With 10 percent off the source, a line without a percentage gets 10 and one that has 5 keeps
  // 5. If the target has a whole discount, percentage or fixed, the 10 is dropped.
  const isLeft = !percent || hasWholeDiscount(target) || line.manual_discount_percent;
  return isLeft ? {} : { manual_discount_percent: percent };
}

/**
 * An amount of zero or none gives an empty object, so spreading it leaves the target's adjustments
 * as they are.
 */
function fixedDiscountOf({ checkout_adjustments }: OrderRow): OrderRow['checkout_adjustments'] {
  const { whole_discount_fixed, whole_discount_name } = checkout_adjustments ?? {};
  return whole_discount_fixed ? { whole_discount_fixed, ...(whole_discount_name && { whole_discount_name }) } : {};
}

function hasWholeDiscount({ manual_discount_percent, checkout_adjustments }: OrderRow): boolean {
  return Number(manual_discount_percent ?? 0) > 0 || Number(checkout_adjustments?.whole_discount_fixed ?? 0) > 0;
}
