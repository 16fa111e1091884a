import { money, sum } from '../../src/shared/money/money';
import { capAllocations } from '../../src/shared/prices/promotion-plans';
import type { AppliedOffer, Coupon, OrderLine } from '../../src/shared/records';

/** A coupon on a bill, with the rules that it had when it was redeemed. */
export interface RedeemedCoupon extends Coupon, Pick<AppliedOffer, 'discount_amount'> {
  coupon_id: number;
  /** The guest who redeemed it; the bill may be somebody else's. */
  member_id?: number;
}

interface OpenLine extends Pick<OrderLine, 'item_id' | 'quantity'> {
  /** What it still costs. */
  left: number;
}

/** What a coupon takes off each line of a bill. */
export function couponShares(coupon: RedeemedCoupon, lines: readonly OpenLine[], subtotal: number): number[] {
  if (subtotal < (coupon.minimum_spend ?? 0)) return lines.map(() => 0);
  const wanted = coupon.scope === 'item' ? unitDiscounts(coupon, lines) : orderDiscounts(coupon, lines);
  return capAllocations(wanted, Math.min(sum(wanted), coupon.max_discount ?? Number.POSITIVE_INFINITY));
}

function orderDiscounts({ discount_type, value }: Coupon, lines: readonly OpenLine[]): number[] {
  const left = lines.map(line => line.left);
  const total = sum(left);
  return capAllocations(left, discount_type === 'percentage' ? money((total * value) / 100) : Math.min(value, total));
}

/** The dearest units first, as many as one redemption covers. */
function unitDiscounts(coupon: Coupon, lines: readonly OpenLine[]): number[] {
  const { discount_type, value, max_usage_per_order = 1 } = coupon;
  const priceOf = ({ left, quantity }: OpenLine) => left / quantity;
  let units = max_usage_per_order;
  const discounts = new Map<OpenLine, number>();
  for (const line of lines.filter(line => covers(coupon, line)).sort((a, b) => priceOf(b) - priceOf(a))) {
    const taken = Math.min(units, line.quantity);
    const price = priceOf(line);
    const off =
      discount_type === 'complimentary' ? price : discount_type === 'percentage' ? (price * value) / 100 : value;
    discounts.set(line, money(Math.min(off, price) * taken));
    units -= taken;
  }
  return lines.map(line => discounts.get(line) ?? 0);
}

export function covers({ item_ids = [] }: Coupon, { item_id }: Pick<OrderLine, 'item_id'>): boolean {
  return !!item_id && item_ids.includes(item_id);
}
