/*
 * Works out what an order's lines cost after the member's benefit, the cashier's discounts,
 * promotions, vouchers and coupons. The lines are first copied into working rows, and each step
 * reads what is left on them and writes back what it took, so the order of the steps decides the
 * amounts. Arrays of amounts have one entry per order line, in the same order, while eligible
 * indexes point into that list. If an order has coupons, the whole calculation may run a second
 * time without them to see which result takes off more.
 */
import { promotionOnCharges } from '../../src/offline/quote/order-discounts';
import type { QuotedDiscount } from '../../src/offline/quote/quoted-order';
import { money, readAmount, spread, sum } from '../../src/shared/money/money';
import { applyPromotions, type PromotionDiscount } from '../../src/shared/prices/applied-promotions';
import { lineAmount } from '../../src/shared/prices/line-amount';
import { benefitApplies } from '../../src/shared/prices/member-benefit';
import { runningPromotions } from '../../src/shared/prices/running-promotions';
import { unitsOf } from '../../src/shared/quantity';
import type { Combo, Item, ItemDiscount, OrderLine, Promotion, Store } from '../../src/shared/records';
import { DEFAULT_TIME_ZONE } from '../../src/shared/time/wall-clock';
import type { Voucher } from './bill-adjustments';
import { couponShares, type RedeemedCoupon } from './coupon-discount';
import type { Row } from './demo/demo-business';
import type { PricedOrder } from './order-prices';
import { benefitOn } from './outlet-members';
import { boughtEarlierToday } from './purchase-history';
import type { Service } from './service';

/** Amounts may still grow, where discounts also cover charges. */
export interface DiscountedOrder {
  /**
   * Copies of the ordered lines, with their discounts and totals filled in.
   */
  lines: OrderLine[];
  /** All that is taken off, in the order in which it was. */
  discounts: QuotedDiscount[];
  /**
   * These are also among the discounts, here with the promotion they came from.
   */
  promotions: (QuotedDiscount & Pick<PromotionDiscount, 'promotion'>)[];
  /**
   * A coupon that lost to the bill without it is still listed here, with amount 0, but is not
   * among the discounts.
   */
  coupons: (QuotedDiscount & { coupon: RedeemedCoupon })[];
  /** What the cashier took off the whole bill. */
  whole: QuotedDiscount | null;
}

/** A line while discounts are taken off it. */
interface Discounted extends Omit<OrderLine, 'is_non_discounted'> {
  /**
   * Read from the item or combo, not from the ordered line.
   */
  is_non_discounted: boolean;
  /**
   * The line's price before this calculation takes anything off. It stays unchanged throughout.
   */
  base: number;
  /**
   * Grows with each step except promotions, which are kept apart in promo.
   */
  discount: number;
  promo: number;
}

/** What an order's lines cost less. A coupon never costs more than it brings: it then waits for another bill. */
export function discountOrder(service: Service, order: PricedOrder, ordered: OrderLine[], at: number): DiscountedOrder {
  // A coupon can shut promotions out. If it brings 5,000 but keeps away 8,000 of promotions, the
  // result without it wins and the coupon's amount becomes 0. When both take off the same, the
  // coupon is used.
  const given = takeAllOff(service, order, ordered, at);
  if (!given.coupons.length) return given;
  const without = takeAllOff(service, { ...order, coupons: [] }, ordered, at);
  if (amountOf(without) <= amountOf(given)) return given;
  return { ...without, coupons: given.coupons.map(coupon => ({ ...coupon, amount: 0 })) };
}

function amountOf({ discounts }: DiscountedOrder): number {
  return money(sum(discounts.map(({ amount }) => amount)));
}

/**
 * Takes off what an order's lines cost less. Each discount counts on what those before it left: the member's card,
 * single items, promotions, the whole bill, a code.
 */
function takeAllOff(service: Service, order: PricedOrder, ordered: OrderLine[], at: number): DiscountedOrder {
  // New working rows for each run, so the comparison without coupons starts from undiscounted
  // lines.
  const lines = readLines(service, ordered);
  const subtotal = money(sum(lines.map(({ base }) => base)));
  // Positions in the order, not ids, so two lines of the same item stay apart.
  const eligible = [...lines.keys()].filter(index => !lines[index]!.is_non_discounted);
  const member = memberDiscount(service, order, lines);
  const partial = partialDiscounts(lines, eligible);
  // Must come after the member's and partial discounts, which promotionsFor reads from the lines,
  // and before the whole bill, which may only count on what the promotions leave.
  const promotions = promotionsFor(service, order, lines, at).map(given => {
    given.shares.forEach((share, index) => {
      lines[index]!.promo = money(lines[index]!.promo + share);
    });
    const { promotion, amount } = given;
    const { name, discount_type: calculation, value } = promotion;
    const onCharges = promotionOnCharges(given, subtotal);
    return { kind: 'promotion' as const, name, calculation, value, amount, promotion, onCharges };
  });

  // A fixed amount goes before a percentage if both are set. With neither there is no such
  // discount, and whole is null.
  const { whole_discount_fixed: fixed = 0, whole_discount_name } = order.checkout_adjustments ?? {};
  const percent = Number(order.manual_discount_percent ?? 0);
  const ofAll = { lines, eligible };
  const whole =
    fixed || percent ? ofWhole(ofAll, 'whole', whole_discount_name || 'Discount all', { fixed, percent }) : null;
  // Vouchers are taken one after another, each on what the last one left. The quantity multiplies
  // the value: two of 10 percent make 20 percent, not 10 percent twice.
  const vouchers = ((order.vouchers ?? []) as unknown as Voucher[]).map(voucher => {
    const worth = voucher.value * (voucher.quantity ?? 1);
    const isPercentage = voucher.discount_type === 'percentage';
    return ofWhole(ofAll, 'voucher', voucher.name, isPercentage ? { percent: worth } : { fixed: worth });
  });
  const coupons = couponsOf(order).map(coupon => {
    // Has to be read before takeOff, as it tells what was left when the coupon came.
    const base = total(lines);
    const amounts = sharesOfCoupon(coupon, lines);
    takeOff(lines, amounts);
    return { ...ofCoupon(coupon, money(sum(amounts)), base, eligible), coupon };
  });
  // The same order as above. The bill shows the discounts in it.
  const all = [member, ...partial, ...promotions, whole, ...vouchers, ...coupons];
  return {
    lines: ordered.map((line, index) => {
      // The promotion's part is not in line_total. A line of 100 with 10 off and a promotion of 20
      // gets a total of 90 and a promotion amount of 20.
      const { base, discount, promo } = lines[index]!;
      return {
        ...line,
        discount_amount: discount,
        promotion_discount_amount: promo,
        line_total: money(base - discount),
      };
    }),
    discounts: all.filter(discount => discount !== null),
    promotions,
    coupons,
    whole,
  };
}

/**
 * What a discount on the whole bill works with. It holds the same working rows, so each use sees
 * what earlier discounts took.
 */
interface Covered {
  lines: Discounted[];
  eligible: number[];
}

/** Takes an amount or a percentage off all that is left. */
function ofWhole(
  { lines, eligible }: Covered,
  source: 'whole' | 'voucher',
  name: string,
  { fixed = 0, percent = 0 }: { fixed?: number; percent?: number },
): QuotedDiscount {
  // With 80,000 left, 10 percent takes 8,000. A fixed 100,000 takes only 80,000: amount then tells
  // what was really taken, and requested_value what was asked for.
  const base = money(total(lines));
  const amounts = share(lines, fixed || (base * percent) / 100);
  takeOff(lines, amounts);
  const common = { source, item_base: base, eligible_indexes: eligible };
  return {
    kind: source === 'whole' ? 'whole' : 'code',
    name,
    calculation: fixed ? 'fixed' : 'percentage',
    value: fixed || percent,
    amount: money(sum(amounts)),
    onCharges: fixed ? { ...common, percent: 0, calculation: 'fixed', requested_value: fixed } : { ...common, percent },
  };
}

/** A coupon of single items leaves the charges as they are. */
function ofCoupon(coupon: RedeemedCoupon, amount: number, base: number, eligible: number[]): QuotedDiscount {
  const { name, scope, value, coupon_id, max_discount = null } = coupon;
  // Every type other than fixed counts as a percentage.
  const calculation = coupon.discount_type === 'fixed' ? 'fixed' : 'percentage';
  const common = { source: `coupon:${coupon_id}`, item_base: base, max_discount, eligible_indexes: eligible };
  const asked: ItemDiscount =
    calculation === 'fixed' ? { percent: 0, calculation, requested_value: value } : { percent: value };
  // Null marks that nothing is to be taken off charges. Other scopes pass on the rate or the fixed
  // amount, with the coupon's maximum.
  const onCharges = scope === 'item' ? null : { ...common, ...asked };
  return { kind: 'code', name, calculation, value, amount, onCharges };
}

function readLines({ records }: Service, ordered: OrderLine[]): Discounted[] {
  // Lines without an item id add nothing to the list, and the same goes for combos below.
  const items = records.list<Item & Row>('items', { ids: ordered.flatMap(line => line.item_id ?? []) });
  const combos = records.list<Combo & Row>('combos', { ids: ordered.flatMap(line => line.combo_id ?? []) });
  return ordered.map(line => {
    // The combo comes first if a line has both ids. A line whose product isn't found can be
    // discounted.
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
function memberDiscount(service: Service, order: PricedOrder, lines: Discounted[]): QuotedDiscount | null {
  // Other kinds of benefit give no discount here.
  const benefit = benefitOn(service, order);
  if (benefit.discount_type !== 'percentage') return null;
  const percent = Number(benefit.discount_percent ?? 0);
  const covered = [...lines.keys()].filter(index => {
    const { is_non_discounted, item_id, combo_id } = lines[index]!;
    return !is_non_discounted && benefitApplies(benefit, item_id, combo_id);
  });
  // Toppings are priced per unit. Two drinks for 50,000 in all, each with a topping of 5,000,
  // leave 40,000 to count on, so 10 percent is 4,000. Lines not covered stay in the array as 0 to
  // keep the positions.
  const bases = lines.map(({ toppings = [], base, quantity }, index) => {
    const extras = sum(toppings.map(topping => (topping.price ?? 0) * (topping.quantity ?? 1)));
    // A gift costs nothing, its toppings included.
    return covered.includes(index) ? money(Math.max(0, base - extras * quantity)) : 0;
  });
  const amounts = bases.map(base => percentOf(base, percent));
  takeOff(lines, amounts);
  const amount = money(sum(amounts));
  // A discount of nothing is left off the bill.
  if (!amount) return null;
  const onCharges = { source: 'member', percent, item_base: money(sum(bases)), eligible_indexes: covered };
  return { kind: 'member', name: 'Member discount', calculation: 'percentage', value: percent, amount, onCharges };
}

/** What the cashier took off single lines: one discount for each percentage. */
function partialDiscounts(lines: Discounted[], eligible: number[]): QuotedDiscount[] {
  // Lines of 10, 10 and 20 percent make two discounts. A missing percentage becomes 0 and is
  // dropped below.
  const percents = new Set(eligible.map(index => lines[index]!.manual_discount_percent || 0));
  return [...percents].filter(Boolean).map(percent => {
    const covered = eligible.filter(index => lines[index]!.manual_discount_percent === percent);
    // A line has one percentage and so belongs to one group: no group lowers what another counts
    // on.
    const before = lines.map((line, index) => (covered.includes(index) ? remaining(line) : 0));
    const amounts = before.map(left => percentOf(left, percent));
    takeOff(lines, amounts);
    const base = money(sum(before));
    return {
      kind: 'partial',
      name: 'Partial discount',
      calculation: 'percentage',
      value: percent,
      amount: money(sum(amounts)),
      onCharges: { source: `partial:${percent}`, percent, item_base: base, eligible_indexes: covered },
    };
  });
}

/** What the outlet's promotions take off, as far as this customer has earned them. */
function promotionsFor(service: Service, order: PricedOrder, lines: Discounted[], at: number): PromotionDiscount[] {
  if (order.promotion_disabled) return [];
  const coupons = couponsOf(order);
  const { id: store, company_id: company, timezone } = service.records.get<Store & Row>('stores', order.store_id)!;
  const made = service.records.list<Promotion & Row>('promotions', { company, store });
  // Without coupons every promotion passes. With several, a single coupon that refuses a promotion
  // is enough to drop it.
  const promotions = made
    .filter(({ cashier_only }) => !(cashier_only && order.begun_by_guest))
    .filter(promotion => coupons.every(coupon => combinesWith(coupon, promotion)));
  const subtotal = money(sum(lines.map(({ base }) => base)));
  // At this point it holds only the member's and partial discounts, since promotions are added to
  // the lines after this returns.
  const discounted = money(sum(lines.map(({ discount }) => discount)));
  // Member prices count as another discount too, although they are already in the line's price and
  // not in discounted.
  const hasOtherDiscounts = discounted > 0 || lines.some(line => readAmount(line.member_price_savings) > 0);
  const moment = { channel: order.channel, subtotal, at, timeZone: timezone || DEFAULT_TIME_ZONE };
  return applyPromotions(
    runningPromotions(promotions, moment),
    { lines, subtotal, discounted, hasOtherDiscounts },
    promotion => boughtEarlierToday(service, promotion, order, at),
  );
}

function couponsOf({ coupons = [] }: PricedOrder): RedeemedCoupon[] {
  return coupons as unknown as RedeemedCoupon[];
}

/** With a coupon that doesn't combine with them, the bill does without such promotions. */
function combinesWith(coupon: RedeemedCoupon, { scope }: Promotion): boolean {
  // Shuts out all promotions, whatever the two settings below say. Those tell order promotions
  // from the rest.
  if (coupon.exclude_other_promotions) return false;
  return Boolean(scope === 'order' ? coupon.combine_promotions : coupon.combine_category_promotions);
}

function sharesOfCoupon(coupon: RedeemedCoupon, lines: Discounted[]): number[] {
  // Some coupons also cover products that are otherwise never discounted. The flag is lifted on a
  // copy, so for later discounts the line stays as it was.
  const open = lines.map(line => {
    const left = remaining({ ...line, is_non_discounted: line.is_non_discounted && !coupon.discount_non_discounted });
    return { item_id: line.item_id, quantity: unitsOf(line), left };
  });
  // The coupon gets the subtotal before any discount, next to what is left of each line.
  return couponShares(coupon, open, money(sum(lines.map(({ base }) => base))));
}

/** What may still be taken off a line. */
function remaining({ base, discount, promo, is_non_discounted }: Discounted): number {
  // Both kinds of discount count, and it never falls below 0: 20,000 less 2,000 and a promotion of
  // 5,000 leaves 13,000.
  return is_non_discounted ? 0 : money(Math.max(0, base - discount - promo));
}

function total(lines: Discounted[]): number {
  return sum(lines.map(remaining));
}

/** Spreads an amount over what the lines still cost. */
function share(lines: Discounted[], amount: number): number[] {
  // Held to what is left, so a fixed 50,000 on a bill with 30,000 left takes 30,000. Lines that
  // can't be discounted weigh 0.
  return spread(Math.min(money(amount), total(lines)), lines.map(remaining));
}

/**
 * Changes the working rows in place, which is how the next discount sees a smaller rest. It needs
 * an amount for each line, 0 where nothing is taken.
 */
function takeOff(lines: Discounted[], amounts: number[]): void {
  lines.forEach((line, index) => {
    line.discount = money(line.discount + amounts[index]!);
  });
}

function percentOf(amount: number, percent = 0): number {
  return money((amount * percent) / 100);
}
