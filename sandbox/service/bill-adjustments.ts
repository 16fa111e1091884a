/*
 * Turns one change at checkout into the fields of the bill that it alters. `adjustBill` lets
 * `changesOf` choose by action, then checks the bill as it would stand afterwards, so a refused
 * change throws before any fields are returned. Changes of member and removed discounts also go
 * through `linesForMember`, because card prices are part of the lines. `requireReason` stands
 * apart: `adjustBill` doesn't call it, so a caller that wants a reason has to ask for it.
 */
import { money } from '../../src/shared/money/money';
import type { Calculation, CheckoutAdjustment, OperationReason, OrderLine } from '../../src/shared/records';
import { linesForMember, type OrderRow } from './bills';
import type { Row } from './demo/demo-business';
import { redeemCoupons, redeemVoucher, requireCombining, requireCouponsLeft, requireWorth } from './redeemed-codes';
import type { Service } from './service';
import { ServiceError } from './service-error';

export interface Voucher extends Row {
  name: string;
  code: string;
  enabled?: boolean;
  active?: boolean;
  discount_type: Calculation;
  value: number;
  /** How often the bill redeems it. */
  quantity?: number;
}

/** What a change at checkout makes of a bill; prices follow from it. A guest redeems codes of their own. */
export function adjustBill(
  service: Service,
  order: OrderRow,
  change: CheckoutAdjustment,
  guest?: number,
): Partial<OrderRow> {
  const changes = changesOf(service, order, change, guest);
  // The changes are laid over the order because the rule is about the resulting bill, not the
  // present one.
  requireCombining(service, { ...order, ...changes });
  if (change.action === 'member') requireCouponsLeft(service, { ...order, ...changes });
  if (change.action === 'coupon') requireWorth(service, order, changes);
  return changes;
}

/** Where the outlet has reasons for discounts, none is given without one. */
export function requireReason({ records }: Service, { store_id }: OrderRow, change: CheckoutAdjustment): void {
  // Not every action has a reason field, hence the `in` test before it is read.
  if (!givesDiscount(change) || ('operation_reason_id' in change && change.operation_reason_id)) return;
  const reasons = records.list<OperationReason & Row>('operation-reasons', { store: store_id });
  if (reasons.some(({ active, data }) => active && data.applies_to === 'discount'))
    throw new ServiceError(422, 'REASON_REQUIRED', 'Choose a reason for this discount.');
}

function givesDiscount(change: CheckoutAdjustment): boolean {
  if (change.action === 'line_discount') return change.lines.some(({ percent }) => Number(percent) > 0);
  // The percent counts first, and the value only if the percent is 0 or missing: percent 0 with
  // value 5,000 is a discount. Setting a discount to 0 needs no reason.
  return change.action === 'manual_discount' && Number(change.percent || change.value || 0) > 0;
}

function changesOf(service: Service, order: OrderRow, change: CheckoutAdjustment, guest?: number): Partial<OrderRow> {
  switch (change.action) {
    case 'default_fees':
      return {};
    case 'charges': {
      // Both amounts replace the former ones, and one that is left out counts as 0. A tip of 5,000
      // on a bill with 2,000 of change left makes 7,000.
      const { additional_fee = 0, tip = 0 } = change;
      // Change that guests left is no tip that somebody entered.
      const manual_tip_total = money(Number(tip) + (order.cash_change_tip_total ?? 0));
      return { manual_fee_total: Number(additional_fee), manual_tip_total };
    }
    case 'manual_discount': {
      const { percent, calculation, value = 0, name } = change;
      // Anything but a fixed discount writes 0 here, so that an earlier fixed amount doesn't stay
      // beside the new percent.
      const whole_discount_fixed = calculation === 'fixed' ? value : 0;
      const policy = {
        ...order.checkout_adjustments,
        whole_discount_fixed,
        ...(name && { whole_discount_name: name }),
      };
      return { manual_discount_percent: percent, checkout_adjustments: policy };
    }
    case 'line_discount': {
      // Ids become numbers on this side because a `Map` doesn't find 7 under '7'. Lines that the
      // change doesn't name keep their percent, while an asked 0 clears it, as `??` passes over
      // only null and undefined.
      const percents = new Map(change.lines.map(({ id, percent }) => [Number(id), Number(percent)]));
      const asked = (line: OrderLine) => percents.get(line.id) ?? line.manual_discount_percent ?? 0;
      return { lines: order.lines.map(line => ({ ...line, manual_discount_percent: asked(line) })) };
    }
    case 'remove_discount':
      return withoutDiscounts(service, order, change.kind, change.percent);
    case 'remove_discounts':
      return withoutDiscounts(service, order, 'all');
    case 'fee_selection': {
      const { excluded_fee_ids, custom_fees } = change;
      // The selection brings its own custom fees, so the single manual fee goes back to 0.
      return {
        manual_fee_total: 0,
        checkout_adjustments: { ...order.checkout_adjustments, excluded_fee_ids, custom_fees },
      };
    }
    case 'voucher':
      return { vouchers: redeemVoucher(service, order, change.code, change.quantity ?? 1) };
    case 'coupon':
      return { coupons: redeemCoupons(service, order, change.code, guest) };
    case 'promotions':
      return { promotion_disabled: !change.enabled };
    case 'member':
      return forMember(service, order, change.member_id);
  }
}

function forMember(service: Service, order: OrderRow, id: number | null | undefined): Partial<OrderRow> {
  const member = service.records.get<Row & { name: string }>('members', id ?? 0);
  const member_id = member?.id ?? null;
  // Somebody who is on the bill already may have got their card since.
  const before = member ? { ...order, member_id: null, without_card_of: null } : order;
  // What could not be taken back after a refund was the former member's.
  const earned = order.points_earned && member_id !== order.member_id ? { points_earned: 0 } : {};
  const lines = linesForMember(service, before, member_id);
  return { member_id, member_name: member?.name ?? '', without_card_of: null, lines, ...earned };
}

/** The member goes on collecting points. */
function withoutCard(service: Service, order: OrderRow): Partial<OrderRow> {
  // `member_id` is not among these fields, so it stays on the bill, while the lines get the prices
  // of somebody without a card.
  return { without_card_of: Number(order.member_id) || null, lines: linesForMember(service, order, null) };
}

function withoutDiscounts(
  service: Service,
  order: OrderRow,
  kind: Extract<CheckoutAdjustment, { action: 'remove_discount' }>['kind'] | 'all',
  partialPercent?: number,
): Partial<OrderRow> {
  if (kind === 'promotion') return { promotion_disabled: true };
  if (kind === 'member') return withoutCard(service, order);
  const isAll = kind === 'all';
  // For 'partial' only lines with exactly the given percent are cleared: with 10, a line at 10
  // goes to 0 and one at 20 stays.
  const ofLine = (percent = 0) => (isAll || (kind === 'partial' && percent === partialPercent) ? 0 : percent);
  const others: Partial<OrderRow> = isAll ? { ...withoutCard(service, order), promotion_disabled: true } : {};
  // For 'all' this starts from the lines that `withoutCard` priced; starting from the order's own
  // would bring the card prices back.
  const lines = (others.lines ?? order.lines).map(line => ({
    ...line,
    manual_discount_percent: ofLine(line.manual_discount_percent),
  }));
  const codes = isAll || kind === 'code' ? { vouchers: [], coupons: [] } : {};
  // 'partial' and 'code' end here and leave the discount on the whole bill alone.
  if (!isAll && kind !== 'whole') return { lines, ...codes };
  // Taking the two discount fields out by name keeps the other adjustments, such as the excluded
  // fees.
  const { whole_discount_fixed, whole_discount_name, ...checkout_adjustments } = order.checkout_adjustments ?? {};
  return { ...others, lines, ...codes, manual_discount_percent: 0, checkout_adjustments };
}
