import { money, readAmount, spread, sum } from '../../src/shared/money';
import { applyPromotions, type PromotionDiscount } from '../../src/shared/prices/applied-promotions';
import { lineAmount } from '../../src/shared/prices/line-amount';
import { benefitApplies, benefitOf } from '../../src/shared/prices/member-benefit';
import { runningPromotions } from '../../src/shared/prices/running-promotions';
import type { Combo, DiscountRow, Item, Member, OrderLine, Promotion, Store } from '../../src/shared/records';
import { DEFAULT_TIME_ZONE } from '../../src/shared/wall-clock';
import type { Voucher } from './bill-adjustments';
import { couponShares, type RedeemedCoupon } from './coupon-discount';
import type { Row } from './demo/demo-business';
import type { PricedOrder } from './order-prices';
import { boughtEarlierToday } from './purchase-history';
import type { Service } from './service';

export interface DiscountedOrder {
  lines: OrderLine[];
  promotions: PromotionDiscount[];
  /** With what each takes off. */
  coupons: RedeemedCoupon[];
  /** What the cashier took off the whole bill. */
  whole: number;
  rows: DiscountRow[];
}

/** A line while discounts are taken off it. */
interface Discounted extends Omit<OrderLine, 'is_non_discounted'> {
  is_non_discounted: boolean;
  base: number;
  discount: number;
  promo: number;
}

/**
 * Takes off what an order's lines cost less. Each discount counts on what those before it left: the member's card,
 * single items, promotions, the whole bill, a code.
 */
export function discountOrder(service: Service, order: PricedOrder, ordered: OrderLine[], at: number): DiscountedOrder {
  const lines = readLines(service, ordered);
  takeOff(lines, memberShares(service, order, lines));
  const partial = lines.map(line => percentOf(remaining(line), line.manual_discount_percent));
  takeOff(lines, partial);
  const promotions = promotionsFor(service, order, lines, at);
  lines.forEach((line, index) => {
    line.promo = money(sum(promotions.map(({ shares }) => shares[index]!)));
  });

  const { whole_discount_fixed: fixed = 0, whole_discount_name } = order.checkout_adjustments ?? {};
  const percent = Number(order.manual_discount_percent ?? 0);
  const whole = share(lines, fixed || (total(lines) * percent) / 100);
  takeOff(lines, whole);
  const [voucher] = (order.vouchers ?? []) as unknown as Voucher[];
  const worth = voucher ? voucher.value * (voucher.quantity ?? 1) : 0;
  const isPercentage = voucher?.discount_type === 'percentage';
  const redeemed = share(lines, isPercentage ? (total(lines) * worth) / 100 : worth);
  takeOff(lines, redeemed);
  const coupons = couponsOf(order).map(coupon => {
    const shares = sharesOfCoupon(coupon, lines);
    takeOff(lines, shares);
    return { ...coupon, discount_amount: money(sum(shares)) };
  });

  const rows: DiscountRow[] = [
    ...promotions.map(({ promotion: { name, discount_type: calculation, value }, amount }) => {
      return { kind: 'promotion', name, calculation, value, amount };
    }),
    {
      kind: 'whole',
      name: whole_discount_name || 'Discount all',
      calculation: fixed ? 'fixed' : 'percentage',
      value: fixed || percent,
      amount: money(sum(whole)),
    },
    ...partialRows(lines, partial),
    {
      kind: 'code',
      name: voucher?.name ?? '',
      calculation: isPercentage ? 'percentage' : 'fixed',
      value: worth,
      amount: money(sum(redeemed)),
    },
    ...coupons.map(({ name, discount_type, value, discount_amount: amount }): DiscountRow => {
      return { kind: 'code', name, calculation: discount_type === 'fixed' ? 'fixed' : 'percentage', value, amount };
    }),
  ];
  return {
    lines: ordered.map((line, index) => {
      const { base, discount, promo } = lines[index]!;
      return {
        ...line,
        discount_amount: discount,
        promotion_discount_amount: promo,
        line_total: money(base - discount),
      };
    }),
    promotions,
    coupons,
    whole: money(sum(whole)),
    rows: rows.filter(({ amount }) => amount > 0),
  };
}

function readLines({ records }: Service, ordered: OrderLine[]): Discounted[] {
  const items = records.list<Item & Row>('items', { ids: ordered.flatMap(line => line.item_id ?? []) });
  const combos = records.list<Combo & Row>('combos', { ids: ordered.flatMap(line => line.combo_id ?? []) });
  return ordered.map(line => {
    const product = combos.find(({ id }) => id === line.combo_id) ?? items.find(({ id }) => id === line.item_id);
    return {
      ...line,
      is_non_discounted: Boolean(product?.is_non_discounted),
      base: lineAmount(line),
      discount: 0,
      promo: 0,
    };
  });
}

/** A percentage of all but toppings. Member prices are in the lines already. */
function memberShares({ records }: Service, { member_id }: PricedOrder, lines: Discounted[]): number[] {
  const benefit = benefitOf(records.get<Member & Row>('members', Number(member_id ?? 0)));
  return lines.map(line => {
    const isCovered = benefit.discount_type === 'percentage' && benefitApplies(benefit, line.item_id, line.combo_id);
    if (!isCovered || line.is_non_discounted) return 0;
    const toppings = sum((line.toppings ?? []).map(topping => (topping.price ?? 0) * (topping.quantity ?? 1)));
    return percentOf(line.base - toppings * line.quantity, benefit.discount_percent);
  });
}

/** What the outlet's promotions take off, as far as this customer has earned them. */
function promotionsFor(service: Service, order: PricedOrder, lines: Discounted[], at: number): PromotionDiscount[] {
  if (order.promotion_disabled) return [];
  const { records } = service;
  const coupons = couponsOf(order);
  const outlet = records.get<Store & Row>('stores', order.store_id)!;
  const { company_id: company, timezone } = outlet;
  const promotions = records
    .list<Promotion & Row>('promotions', { company, store: outlet.id })
    .filter(({ cashier_only }) => !(cashier_only && order.qr_request_id))
    .filter(promotion => coupons.every(coupon => combinesWith(coupon, promotion)));
  const timeZone = timezone || DEFAULT_TIME_ZONE;
  const subtotal = money(sum(lines.map(({ base }) => base)));
  const discounted = money(sum(lines.map(({ discount }) => discount)));
  const hasOtherDiscounts = discounted > 0 || lines.some(line => readAmount(line.member_price_savings) > 0);
  return applyPromotions(
    runningPromotions(promotions, { channel: order.channel, subtotal, at, timeZone }),
    { lines, subtotal, discounted, hasOtherDiscounts },
    promotion => boughtEarlierToday(service, promotion, order, at, timeZone),
  );
}

function couponsOf({ coupons = [] }: PricedOrder): RedeemedCoupon[] {
  return coupons as unknown as RedeemedCoupon[];
}

/** With a coupon that doesn't combine with them, the bill does without such promotions. */
function combinesWith(coupon: RedeemedCoupon, { scope }: Promotion): boolean {
  if (coupon.exclude_other_promotions) return false;
  return Boolean(scope === 'order' ? coupon.combine_promotions : coupon.combine_category_promotions);
}

function sharesOfCoupon(coupon: RedeemedCoupon, lines: Discounted[]): number[] {
  const open = lines.map(line => {
    const left = remaining({ ...line, is_non_discounted: line.is_non_discounted && !coupon.discount_non_discounted });
    return { item_id: line.item_id, quantity: line.quantity, left };
  });
  return couponShares(coupon, open, money(sum(lines.map(({ base }) => base))));
}

function partialRows(lines: Discounted[], amounts: number[]): DiscountRow[] {
  const percents = new Set(lines.map(line => line.manual_discount_percent ?? 0));
  return [...percents].map(value => {
    const ofPercent = amounts.filter((_amount, index) => lines[index]!.manual_discount_percent === value);
    const amount = money(sum(ofPercent));
    return { kind: 'partial', name: 'Partial discount', calculation: 'percentage', value, amount };
  });
}

/** What may still be taken off a line. */
function remaining({ base, discount, promo, is_non_discounted }: Discounted): number {
  return is_non_discounted ? 0 : money(Math.max(0, base - discount - promo));
}

function total(lines: Discounted[]): number {
  return sum(lines.map(remaining));
}

/** Spreads an amount over what the lines still cost. */
function share(lines: Discounted[], amount: number): number[] {
  return spread(Math.min(money(amount), total(lines)), lines.map(remaining));
}

function takeOff(lines: Discounted[], amounts: number[]): void {
  lines.forEach((line, index) => {
    line.discount = money(line.discount + amounts[index]!);
  });
}

function percentOf(amount: number, percent = 0): number {
  return money((amount * percent) / 100);
}
